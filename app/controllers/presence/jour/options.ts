import { readStored, writeStored } from '#bridge/storage';
import type { Entity, StoredOf } from '#domain/entities/index';
import { optionsInitiales } from '#domain/rules/optionsUsager';

/** How a user wants the attendance screen; chosen on the settings page. */
export interface Options {
  /** Which of the names comes first. */
  readonly nomPrenomFirst: 'nom' | 'prenom';
  /** Cards with pictures, or lists of names. */
  readonly showPhoto: boolean;
  readonly absentALaFin: boolean;
  /** Hides the children whom no agreement expects today. */
  readonly showOnlyPersonneContract: boolean;
  /** One tap records an arrival, without asking for a code. */
  readonly simpleClickPresence: boolean;
  /** One tap records a departure, without asking. */
  readonly simpleClickDepart: boolean;
  /** Children can be moved to another group for the rest of the day. */
  readonly presenceDeplacement: boolean;
  /** Pictures have a frame in the person's colour. */
  readonly showCadreCouleur: boolean;
  /** Schools: asks at opening for which period attendance is taken. */
  readonly askService: boolean;
}

export function optionsOf(row: Entity<'user_option'> | null | undefined): Options {
  const options: Partial<StoredOf<'user_option'>> = row ?? optionsInitiales;
  return {
    nomPrenomFirst: options.presence_affichage_nom === 'NOM_PRENOM' ? 'nom' : 'prenom',
    showPhoto: options.presence_type_affichage === 'photos',
    absentALaFin: options.presence_absent_a_la_fin === 1,
    showOnlyPersonneContract: options.presence_show_personne_no_contract === 0,
    simpleClickPresence: options.presence_click_simple === 1,
    simpleClickDepart: options.depart_click_simple === 1,
    presenceDeplacement: options.presence_deplacement === 1,
    showCadreCouleur: options.presence_cadre_couleur === 1,
    askService: options.presence_ask_service === 1,
  };
}

/** Whether a child's installation is that of its file or that of its badge. */
export const instSrcOf = (row: Entity<'user_option'> | null | undefined): 'dossier' | 'puce' =>
  !row || row.presence_dossier_puce === 0 ? 'dossier' : 'puce';

/** What this device remembers of the screen, whoever uses it. */
export interface OptionsAff {
  /** Place of the statistic that stands beside the counters. */
  readonly occupationStatSelected: number;
}

export function readOptions(): OptionsAff {
  const options: OptionsAff = { occupationStatSelected: 0 };
  try {
    return { ...options, ...(JSON.parse(readStored('optionsPresenceAff') ?? '{}') as Partial<OptionsAff>) };
  } catch {
    return options;
  }
}

export const saveOptions = (options: OptionsAff): void =>
  writeStored('optionsPresenceAff', JSON.stringify(options));

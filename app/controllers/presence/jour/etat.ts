import { statutPresence, typePersonne } from '#domain/entities/codes';
import type { Entity } from '#domain/entities/index';
import { sejoursOf } from '#domain/rules/sejours';
import { color } from '../../../common/texts.ts';

export type Personne = Entity<'personne'>;
export type Horairecode = Entity<'horairecode'>;

/** What the states of all persons share. */
export interface Contexte {
  /** Midnight, and the next one. The cache may hold rows of other days too. */
  readonly jour: Date;
  readonly demain: Date;
  readonly isSchool: boolean;
  /** Period of the day; empty: the whole day. */
  readonly serviceId: number | null;
  /** The installation in which the user works. */
  readonly installationId: number | null;
  /** The codes that every client has. */
  readonly codes: readonly Horairecode[];
  /** Today's agreements, by child. */
  readonly contrats: ReadonlyMap<string | null, readonly Entity<'C_current_contrat_service'>[]>;
  readonly contratDetails: ReadonlyMap<string | null, readonly Entity<'C_current_contrat_detail_service'>[]>;
}

/** A stay of today, from punches or from the day's records. */
export interface Sejour {
  readonly start_time: Date | null;
  readonly end_time: Date | null;
  /** 0 there, 2 absence or another day code. */
  readonly statut: number | null;
  readonly horairecode_id: number | null;
}

export interface PresenceCourrante extends Sejour {
  /** The day's record behind it. */
  readonly presenceHisto: Entity<'presence_histo'> | null;
  readonly horairecode: string;
  readonly horairecodedescription: string;
  readonly backgroundColor: string;
  readonly fontColor: string;
}

export interface Pointage {
  readonly typePresence: 'Debut' | 'Fin';
  readonly dateHeure: Date | null;
  readonly punch: Entity<'presence_debuts'> | Entity<'presence_fins'>;
}

/**
 * What cards, counters and taps need to know of a person now. It follows from the day's rows in the cache, and is kept
 * nowhere. None of the first four: the person has left, or is in another installation.
 */
export interface Etat {
  readonly present: boolean;
  readonly absent: boolean;
  /** Not there yet. */
  readonly attente: boolean;
  /** Nothing says that the person comes today. */
  readonly sansHoraire: boolean;
  readonly presenceCourrante: PresenceCourrante;
  /** Stays of the current period, in order. */
  readonly calculatedPresenceHistos: readonly Sejour[];
  /** Punches of the current period, in order. */
  readonly presenceDebutsFins: readonly Pointage[];
  readonly isRemplacement: boolean;
  /** A parent has confirmed that the child comes. */
  readonly isPresenceConfirmer: boolean;
  /** Expected in the current period. */
  readonly visible: boolean;
  /** What the day's schedule says beside its times: the daycare's note and the parents'. */
  readonly noteCPE: string;
  readonly noteParent: string;
  readonly hasHoraireNote: boolean;
  /** False while the person is still there in another installation, whose name follows. */
  readonly canEditPresence: boolean;
  readonly currentPresenceInstallation: string;
  /** The day's record of her stay there. */
  readonly presenceAilleurs: Entity<'presence_histo'> | null;
}

export const getHoraireCodeByCode = (codes: readonly Horairecode[], code: string): Horairecode | undefined =>
  codes.find((row) => row.code === code && row.bc_id === -1);
export const getHoraireCodeById = (
  codes: readonly Horairecode[],
  id: number | null,
): Horairecode | undefined => codes.find((row) => row.id === id && row.bc_id === -1);

/** Outside schools every row is of every period. */
export const isThisCurrentService =
  ({ isSchool, serviceId }: Pick<Contexte, 'isSchool' | 'serviceId'>) =>
  ({ service_id }: { readonly service_id: number | null }): boolean =>
    !isSchool || service_id === serviceId;

const isOfDayOf =
  ({ jour, demain }: Contexte) =>
  (time: Date | null): boolean =>
    !!time && time >= jour && time < demain;

const isHereOf =
  ({ installationId }: Contexte) =>
  (row: { readonly installation_id: number | null }): boolean =>
    !!row.installation_id && row.installation_id === installationId;

/** Records of the current period of the day. */
function countsOf(contexte: Contexte) {
  const isOfService = isThisCurrentService(contexte);
  const isOfDay = isOfDayOf(contexte);
  return (row: { service_id: number | null; start_time: Date | null; supprimer: boolean }): boolean =>
    isOfService(row) && isOfDay(row.start_time) && !row.supprimer;
}

/** The day's record of the person in the user's installation. */
export const presenceIci = (
  { presence_histo }: Personne,
  contexte: Contexte,
): Entity<'presence_histo'> | null =>
  presence_histo.filter(countsOf(contexte)).findLast(isHereOf(contexte)) ?? null;

/** What the cache has of the person's period: plans and records of the whole house, but punches of here alone. */
function lignesDe(personne: Personne, contexte: Contexte) {
  const isOfService = isThisCurrentService(contexte);
  const isHere = isHereOf(contexte);
  const isOfDay = isOfDayOf(contexte);
  const counts = countsOf(contexte);
  const isPunchHere = (row: Entity<'presence_debuts'> | Entity<'presence_fins'>) =>
    isOfService(row) && isHere(row) && isOfDay(row.date);
  const presences = personne.presence_histo.filter(counts);
  return {
    ententes: (contexte.contrats.get(personne.id) ?? []).filter(isOfService),
    details: (contexte.contratDetails.get(personne.id) ?? []).filter(isOfService),
    horaires: personne.horaire.filter(counts),
    presences,
    /** Her stays in other installations of the house. */
    ailleurs: presences.filter(
      (row) => row.statut === statutPresence.sejour && !!row.installation_id && !isHere(row),
    ),
    debuts: personne.presence_debuts.filter(isPunchHere),
    fins: personne.presence_fins.filter(isPunchHere),
  };
}
type Lignes = ReturnType<typeof lignesDe>;

/** Punches tell the stays of here before the server has made its records of them. */
function sejoursIci({ debuts, fins, presences }: Lignes, contexte: Contexte): readonly Sejour[] {
  if (!debuts.length) return presences.filter(isHereOf(contexte));
  const horairecode_id = getHoraireCodeByCode(contexte.codes, 'P')?.id ?? null;
  return sejoursOf(debuts, fins).map(({ arrivee, depart }) => ({
    start_time: arrivee.debut,
    end_time: depart?.fin ?? null,
    statut: statutPresence.sejour,
    horairecode_id,
  }));
}

/**
 * Whoever spends the day in another installation of the house is not awaited in her own. Employees work in both, and a
 * child who has two agreements today comes here once she has left the other one.
 */
function isElsewhere({ personne_type_id }: Personne, { ententes, ailleurs }: Lignes): boolean {
  const comesLater = personne_type_id === typePersonne.employe || ententes.length > 1;
  return ailleurs.some(({ end_time }) => !(end_time && comesLater));
}

/** Whether she is still there: a departure that this device has recorded for her stands in no record yet. */
const isThere =
  ({ presence_fins }: Personne) =>
  ({ installation_id, start_time, end_time }: Entity<'presence_histo'>): boolean =>
    !end_time &&
    !presence_fins.some(
      (depart) => depart.installation_id === installation_id && (depart.fin ?? 0) > (start_time ?? 0),
    );

export function etatPersonne(personne: Personne, contexte: Contexte): Etat {
  const { codes } = contexte;
  const isHere = isHereOf(contexte);
  const lignes = lignesDe(personne, contexte);
  const { details, horaires, presences, ailleurs, debuts, fins } = lignes;
  const isPlanned = (code: string) => {
    const id = horaires.length ? getHoraireCodeByCode(codes, code)?.id : undefined;
    return id !== undefined && horaires.some(({ horairecode_id }) => horairecode_id === id);
  };

  const calculatedPresenceHistos = sejoursIci(lignes, contexte);
  const sejour = calculatedPresenceHistos.at(-1);
  const { statut = null, end_time = null, horairecode_id = null } = sejour ?? {};
  const absent = statut === statutPresence.codeJour;
  const start_time = absent ? null : (sejour?.start_time ?? null);
  const isAilleurs = isElsewhere(personne, lignes);
  const attente = statut !== statutPresence.sejour && !absent && !start_time && !isAilleurs;

  const isRemplacement = isPlanned('R') || details[0]?.type_presence === 1;
  const presenceHisto = presences.findLast(isHere) ?? null;
  const shown =
    !absent && !attente
      ? getHoraireCodeByCode(codes, isRemplacement ? 'R' : 'P')
      : horairecode_id
        ? getHoraireCodeById(codes, horairecode_id)
        : presenceHisto?.horairecode;
  // A day code is a planned day too: the one that a parent wrote on keeps its word.
  const note = horaires.findLast(({ description, note_employe }) => description || note_employe);

  const present = statut === statutPresence.sejour && !end_time;
  // Who is there in both can leave each of them.
  const presenceAilleurs = present ? null : (ailleurs.findLast(isThere(personne)) ?? null);

  return {
    present,
    absent,
    attente,
    // Whom the office has just planned for today comes with the agreements only at the next load.
    sansHoraire:
      !debuts.length &&
      !presences.length &&
      !isPlanned('R') &&
      !isPlanned('C') &&
      !isExpected(personne, contexte),
    presenceCourrante: {
      start_time,
      end_time,
      statut,
      horairecode_id,
      presenceHisto,
      ...(shown ? display(shown) : unknownCode),
    },
    calculatedPresenceHistos,
    presenceDebutsFins: pointages(debuts, fins),
    isRemplacement,
    isPresenceConfirmer: sejour
      ? !!horairecode_id && getHoraireCodeById(codes, horairecode_id)?.code === 'C'
      : isPlanned('C') && !isAilleurs,
    visible: !contexte.serviceId || personne.personne_type_id === typePersonne.employe || details.length > 0,
    noteCPE: note?.description ?? '',
    noteParent: note?.note_employe ?? '',
    hasHoraireNote: !!note,
    canEditPresence: !presenceAilleurs,
    currentPresenceInstallation: presenceAilleurs?.installation?.nom ?? '',
    presenceAilleurs,
  };
}

/** An agreement expects the child, and no record says otherwise. A record without a period holds for all of them. */
function isExpected(personne: Personne, contexte: Contexte): boolean {
  const isOfService = isThisCurrentService(contexte);
  const isOfDay = isOfDayOf(contexte);
  const wholeDay = personne.presence_histo.some(
    ({ service_id, start_time, supprimer }) => !service_id && !supprimer && isOfDay(start_time),
  );
  return !wholeDay && (contexte.contrats.get(personne.id) ?? []).some(isOfService);
}

function pointages(
  debuts: readonly Entity<'presence_debuts'>[],
  fins: readonly Entity<'presence_fins'>[],
): Pointage[] {
  return [
    ...debuts.map((punch) => ({ typePresence: 'Debut' as const, dateHeure: punch.debut, punch })),
    ...fins.map((punch) => ({ typePresence: 'Fin' as const, dateHeure: punch.fin, punch })),
  ].sort((a, b) => Number(a.dateHeure) - Number(b.dateHeure));
}

/** How a code is shown. */
export const display = ({ code, description, color: background, font_color }: Horairecode) => ({
  horairecode: code ?? '',
  horairecodedescription: description ?? '',
  backgroundColor: color(background ?? '#FFFFFFFF'),
  fontColor: color(font_color),
});
const unknownCode = {
  horairecode: 'E',
  horairecodedescription: 'Erreur',
  backgroundColor: '#FF0000',
  fontColor: '#FFFFFF',
};

import { codeJour, exportation, statutPresence } from '#domain/entities/codes';
import type { StoredOf } from '#domain/entities/index';
import { estApresFermeture, type Fermetures, fermetureLe } from '#domain/rules/heuresOuverture';
import { minutesSejour } from '#domain/rules/sejours';
import { type JourSemaine, longueJournee } from '#domain/rules/semaineEnfant';
import { toTime, writeDate, writeDateTime } from '#kit/fields/write';

type Champs = 'id' | 'start_time' | 'end_time' | 'statut' | 'horairecode_id' | 'installation_id' | 'mf_id';
/** One record of attendance. */
export type Ligne = Pick<StoredOf<'presence_histo'>, Champs> & {
  readonly horairecode?: { readonly code: string | null } | null;
};

/** What a child's records are held against. */
export interface Reperes {
  readonly ententes: readonly JourSemaine[];
  readonly installations: ReadonlyMap<number | null, { readonly nom: string | null } & Partial<Fermetures>>;
  /** Names of the groups that are active today. */
  readonly groupes: ReadonlyMap<string, string>;
  /** When a board saw the child's badge last. */
  readonly puceVue: Date | null;
  /** `YYYY-MM-DD` */
  readonly aujourdhui: string;
}

export interface Examen {
  /** They keep the record from being saved. */
  readonly errors: readonly string[];
  readonly warnings: readonly string[];
}

export const jourDe = ({ start_time }: Pick<Ligne, 'start_time'>): string =>
  start_time ? writeDate(start_time) : '';

/** Codes of presence and replacement; every other one says that the child stays away. */
export const estPresence = (code: string | null | undefined): boolean => code === 'P' || code === 'R';
export const estAbsente = ({ statut, horairecode }: Ligne): boolean =>
  statut === statutPresence.codeJour || (!!horairecode?.code && !estPresence(horairecode.code));

export const dureeDe = ({ start_time, end_time }: Pick<Ligne, 'start_time' | 'end_time'>): number =>
  start_time && end_time ? minutesSejour(start_time, end_time) : 0;

/** Holds a record against the agreement of its day, the badge and the opening hours. */
export function examiner(ligne: Ligne, reperes: Reperes): Examen {
  const isPresent = !estAbsente(ligne);
  const { start_time, end_time, installation_id } = ligne;
  const errors = [
    !start_time && 'Une date doit être sélectionnée.',
    isPresent && !end_time && 'Une heure de départ doit être sélectionnée.',
    isPresent &&
      start_time &&
      end_time &&
      start_time > end_time &&
      "L'heure d'arrivée doit être plus petite que l'heure de départ.",
  ];
  const installation = reperes.installations.get(installation_id);
  const warnings = [
    ...avisEntente(ligne, reperes),
    avisPuce(ligne, reperes),
    isPresent &&
      end_time &&
      estApresFermeture(installation, end_time) &&
      `L'heure de départ se situe après l'heure de fermeture: ${toTime(fermetureLe(installation, end_time))}`,
  ];
  return { errors: errors.filter((text) => !!text), warnings: warnings.filter((text) => !!text) } as Examen;
}

function avisEntente(ligne: Ligne, { ententes, installations, groupes }: Reperes): (string | false)[] {
  const date = jourDe(ligne);
  const entente = ententes.find((jour) => jour.date.slice(0, 10) === date);
  if (!entente) return [];
  const isPresent = !estAbsente(ligne);
  if (!entente.code || (isPresent && !estPresence(entente.code)))
    return ["Aucune présence n'était prévue selon l'entente de service."];
  const installation =
    entente.installation_id !== ligne.installation_id && installations.get(entente.installation_id);
  const groupe = entente.mf_id && entente.mf_id !== ligne.mf_id && groupes.get(entente.mf_id);
  const isRemplacement = ligne.horairecode_id === codeJour.remplacement;
  return [
    !!installation && `L'installation ne correspond pas à l'entente de service: ${installation.nom ?? ''}`,
    !!groupe && `Le groupe ne correspond pas à l'entente de service: ${groupe}`,
    isPresent && !isRemplacement && entente.code === 'R' && 'Un remplacement était prévu pour cette journée.',
    isPresent && isRemplacement && entente.code === 'P' && 'Une présence était prévue pour cette journée.',
  ];
}

function avisPuce(ligne: Ligne, { puceVue, aujourdhui }: Reperes): string | false {
  if (!puceVue) return false;
  const vue = writeDate(puceVue);
  const isMissing = vue < aujourdhui && (!ligne.start_time || jourDe(ligne) >= vue);
  return isMissing && `La puce n'a pas été détectée depuis le ${writeDateTime(puceVue)}`;
}

/** The same, and held against the child's other records of that day. */
export function examinerJournee(ligne: Ligne, reperes: Reperes, lignes: readonly Ligne[]): Examen {
  const { errors, warnings } = examiner(ligne, reperes);
  const journee = lignes.filter((autre) => jourDe(autre) === jourDe(ligne));
  const sejours = journee.filter((autre) => !estAbsente(autre) && autre.start_time && autre.end_time);
  const total = sejours.reduce((somme, autre) => somme + dureeDe(autre), 0);
  const isDouble = journee.some((autre) => autre.id !== ligne.id && seCroisent(ligne, autre));
  return {
    errors: isDouble ? [...errors, 'Une autre transaction a été détectée pour cette journée.'] : errors,
    warnings: [
      ...warnings,
      ...sejours.filter((autre) => !dureeDe(autre)).map(() => 'Présence avec une durée à zéro.'),
      ...(total > longueJournee ? ['Plus de 10h pour cette journée.'] : []),
    ],
  };
}

/** An absence leaves no room beside it. Stays meet also where one ends in the minute in which the other begins. */
function seCroisent(une: Ligne, autre: Ligne): boolean {
  if (estAbsente(une) || estAbsente(autre)) return true;
  const commence = (a: Ligne, b: Ligne) => !!a.start_time && (!b.end_time || a.start_time <= b.end_time);
  return commence(une, autre) && commence(autre, une);
}

/** What stands at the head of a record's line. */
export interface Drapeau {
  readonly code: 'A' | 'E' | 'T' | 'C';
  readonly description: string;
}
export const transfere: Drapeau = { code: 'T', description: 'Transféré' };
export const enTransfert: Drapeau = { code: 'C', description: 'En cours de transfert.' };

export function drapeauDe(imported: number | null, { errors, warnings }: Examen): Drapeau | null {
  if (imported === exportation.faite) return transfere;
  if (imported === exportation.demandee) return enTransfert;
  if (errors.length) return { code: 'E', description: 'Erreur' };
  return warnings.length ? { code: 'A', description: 'Avertissement' } : null;
}

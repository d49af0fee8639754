import { etat, typePersonne } from '../entities/codes.ts';
import { dayNumber, type Moment } from './cycle.ts';

/** What a file says of when somebody is here: a child, or who works here. */
export interface Dossier {
  readonly personne_type_id?: number | null;
  readonly statut?: number | null;
  /** "Arrivée", her first day. */
  readonly date_embauche: Moment | null;
  /** "Départ", her last one. */
  readonly date_depart: Moment | null;
}

/** The file is closed. Whether that ends a stay, `statutMetFin` says. */
export const estFerme = ({ statut }: Pick<Dossier, 'statut'>): boolean =>
  statut === etat.inactif || statut === etat.archive;

/**
 * A file has one arrival and one departure, and people come back: a departure before the arrival ended an earlier stay,
 * and counts until she is back.
 */
function datesDe({ date_embauche, date_depart }: Dossier) {
  const arrivee = date_embauche ? dayNumber(date_embauche) : -Infinity;
  const depart = date_depart ? dayNumber(date_depart) : Infinity;
  return { arrivee, depart, revient: depart < arrivee };
}

/**
 * The status ends the stay by itself, whatever the dates say. Offices close a child's file ahead: she comes until her last
 * day, and only without one nobody awaits her any more.
 */
export function statutMetFin(dossier: Dossier): boolean {
  if (!estFerme(dossier)) return dossier.statut === etat.supprime;
  const { depart, revient } = datesDe(dossier);
  return dossier.personne_type_id !== typePersonne.enfant || depart === Infinity || revient;
}

/**
 * On this day she is gone. A file that was closed before its last day, or without one, counts until `fermeture`, the day on
 * which it was closed; where nobody knows it any more, until yesterday: what was before stays.
 */
export function estPartie(
  dossier: Dossier,
  date: Moment,
  { today, fermeture }: { readonly today: Moment; readonly fermeture?: Moment | null },
): boolean {
  const jour = dayNumber(date);
  const { arrivee, depart, revient } = datesDe(dossier);
  if (jour > depart && !(revient && jour >= arrivee)) return true;
  const now = dayNumber(today);
  // Whose last day is today stays until the evening, also where her file was closed in the morning.
  if (!statutMetFin(dossier) || (jour === depart && jour <= now)) return false;
  return fermeture ? jour > dayNumber(fermeture) : jour >= now;
}

/** The file stands for nobody who is here today: its status has ended that, or her last day is over. */
export const estFini = (dossier: Dossier, today: Moment): boolean =>
  statutMetFin(dossier) || estPartie(dossier, today, { today });

/** On this day she has not come yet, or not come back. */
export function estAVenir(dossier: Dossier, date: Moment): boolean {
  const jour = dayNumber(date);
  const { arrivee, depart, revient } = datesDe(dossier);
  return jour < arrivee && !(revient && jour <= depart);
}

/** She is here, as far as this day knows. */
export const estIci = (dossier: Dossier, date: Moment): boolean =>
  !estAVenir(dossier, date) && !estPartie(dossier, date, { today: date });

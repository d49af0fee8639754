import { alerte, codeJour, statutPresence, typePersonne } from '#domain/entities/codes';
import type { Row } from '#domain/entities/index';
import { fermetureLe, ouvertureLe } from '#domain/rules/heuresOuverture';
import { prenomNom } from '#domain/rules/noms';
import { alerter, isOn } from '../communications/alertes.ts';
import { noterRappel, rappelDe } from '../communications/rappels.ts';
import { sendSms } from '../communications/sms.ts';
import type { Db } from '../db.ts';
import { accepte, byPhone } from '../personnes/destinataires.ts';
import { expectedOn } from '../ententes/ententes.ts';
import { lieuPrevu, secondsOfDay } from '../ententes/semainesEnfants.ts';
import type { Outbox } from '../outbox.ts';
import { parentsOf } from '../personnes/parents.ts';
import { departures } from '../personnes/departs.ts';
import { estPartie } from '../personnes/employes.ts';
import { withdraw } from './joursPlanifies.ts';
import { sql } from '../sql.ts';
import { day, localTime, now, seconds } from '../time.ts';

/** The parents of a child who get SMS. */
export const parentsParSms = (db: Db, enfantId: string): Row<'personne'>[] => [
  ...byPhone(
    parentsOf(db, [enfantId]).filter((one) => !estPartie(one) && accepte('sms_actif')(one)),
  ).values(),
];

/** Asks the parents of a child whether she stays away today: of each child apart, so that a "OUI" means her alone. */
export function demanderAbsence(db: Db, outbox: Outbox, enfant: Row<'personne'>): void {
  alerter({ db, outbox }, alerte.confirmerAbsences, {
    values: { nom: prenomNom(enfant) },
    concernes: parentsParSms(db, enfant.id!),
    question: { enfant: enfant.id! },
  });
  noterRappel(db, alerte.confirmerAbsences, enfant.id!, day());
}

/** The children who are expected today, where, and until when that place is open. */
function prevusDuJour(db: Db) {
  const enfants = new Map(
    db.all('personne', { personne_type_id: typePersonne.enfant }).map((enfant) => [enfant.id, enfant]),
  );
  const installations = new Map(db.all('installation').map((one) => [one.id, one]));
  return expectedOn(db, day()).flatMap((jour) => {
    const enfant = enfants.get(jour.contrat.personne_id);
    if (!enfant) return [];
    const { mf_id, installation_id } = lieuPrevu(jour, enfant);
    const installation = installations.get(installation_id);
    const ouverture = seconds(ouvertureLe(installation, day()) ?? 'PT7H')!;
    const fermeture = seconds(fermetureLe(installation, day()) ?? 'PT18H')!;
    return { enfant, mf_id, ouverture, isOpen: secondsOfDay(now()) < fermeture };
  });
}

/** Those who have come today, or of whom it is known that they stay away. */
const connusDuJour = (db: Db): ReadonlySet<string | null> =>
  new Set(
    db
      .all('presence_histo', sql`start_time >= ${day()} AND start_time < ${day(1)}`)
      .filter(({ horairecode_id }) => horairecode_id !== codeJour.confirme)
      .map(({ personne_id }) => personne_id),
  );

/**
 * Asks once a day the parents of who is still awaited when the delay of the settings is over. It begins with the server at
 * the earliest: without one nobody could note who has come.
 */
export function demanderAttendus(db: Db, outbox: Outbox, start: string): void {
  if (!isOn(db, alerte.confirmerAbsences)) return;
  const delai = secondsOfDay(db.all('liste_rappel_param')[0]?.presence_delai ?? day());
  const begun = start < day() ? 0 : secondsOfDay(start);
  const heures = new Map(
    db.all('enfant').map((fiche) => [fiche.personne_id, seconds(fiche.heure_arrivee_prevue ?? '')]),
  );
  const connus = connusDuJour(db);
  for (const { enfant, ouverture, isOpen } of prevusDuJour(db)) {
    const arrivee = Math.max(heures.get(enfant.id) ?? ouverture, begun);
    const isDue = isOpen && arrivee + delai < secondsOfDay(now()) && !connus.has(enfant.id);
    if (!isDue || rappelDe(db, alerte.confirmerAbsences, enfant.id!, day())) continue;
    if (parentsParSms(db, enfant.id!).length) demanderAbsence(db, outbox, enfant);
  }
}

interface Question {
  readonly message: number;
  readonly rappel_id: number;
  readonly enfant: string;
  /** The child whose place was offered. */
  readonly place: string | null;
  readonly date_sent: string;
  readonly answer: string | null;
}

/** In the order in which they were answered. */
const questionsDuJour = (db: Db): Question[] =>
  db
    .prepare(
      `SELECT q.message, q.rappel_id, q.enfant, q.place, m.date_sent, m.answer FROM _question q
        JOIN message_destinataire m ON m.id = q.message WHERE m.date_sent >= ? ORDER BY m.date_answered`,
    )
    .all(day()) as unknown as Question[];

const estOui = ({ answer }: Question): boolean => /^\W*oui\b/i.test(answer ?? '');

/** The last word of each child's parents about her absence: those who live apart may contradict each other. */
const reponses = (questions: readonly Question[]): ReadonlyMap<string, Question> =>
  new Map(
    questions
      .filter(({ rappel_id, answer }) => rappel_id === alerte.confirmerAbsences && answer)
      .map((question) => [question.enfant, question]),
  );

/** What the parents of a child have said today about her absence. */
export const reponseDuJour = (db: Db, enfant: string): string | null | undefined =>
  reponses(questionsDuJour(db)).get(enfant)?.answer;

/**
 * A child whose parents confirm that she stays away is awaited no longer, as when they say so in her calendar, until one
 * of them says that she comes. Of two families that want one place, the later one reads that it is gone.
 */
export function suivreReponse(
  db: Db,
  outbox: Outbox,
  { id, personne_id }: Row<'message_destinataire'>,
): void {
  const questions = questionsDuJour(db);
  const reponse = questions.find(({ message }) => message === id);
  if (!reponse) return;
  const { rappel_id, enfant, place } = reponse;
  if (rappel_id === alerte.confirmerAbsences) {
    const journee = { personne_id: enfant, start_time: day(), type: 0, mod: 0 };
    const absence = { ...journee, horairecode_id: codeJour.absence };
    if (!estOui(reponse)) withdraw(db, db.all('horaire', absence));
    else if (!connusDuJour(db).has(enfant)) db.save('horaire', absence);
  } else if (
    estOui(reponse) &&
    questions.some((other) => other.place === place && other.enfant !== enfant && estOui(other))
  ) {
    const parent = db.one('personne', { id: personne_id });
    if (parent)
      sendSms({ db, outbox }, parent, 'Merci, mais une autre famille vient de prendre cette place.');
  }
}

/** Minutes after which a family that says nothing loses its turn. */
const patience = 15;

/**
 * Offers the places of the children whose parents have confirmed today that they stay away: each to one family after the
 * other, in the order of the group's list, until one takes it.
 */
export function offrirPlaces(db: Db, outbox: Outbox): void {
  if (!isOn(db, alerte.proposerPlaces)) return;
  const questions = questionsDuJour(db);
  const offres = questions.filter(({ rappel_id }) => rappel_id === alerte.proposerPlaces);
  const absents = [...reponses(questions).values()].filter(estOui).map(({ enfant }) => enfant);
  if (!absents.length) return;

  const since = localTime(new Date(Date.now() - patience * 60_000));
  const isPending = (offre: Question) => (offre.answer ? estOui(offre) : offre.date_sent > since);
  const offerts = new Set(offres.map(({ enfant }) => enfant));
  const venus = new Set(
    db
      .all('presence_histo', sql`start_time >= ${day()} AND statut = ${statutPresence.sejour}`)
      .map(({ personne_id }) => personne_id),
  );
  const prevus = prevusDuJour(db);
  const connus = connusDuJour(db);
  const isGone = departures(db);
  const isFree = (id: string) =>
    !offerts.has(id) && !connus.has(id) && !isGone(id, day()) && parentsParSms(db, id).length > 0;
  for (const absent of absents) {
    const place = prevus.find(({ enfant }) => enfant.id === absent);
    const isOffered = offres.some((offre) => offre.place === absent && isPending(offre));
    if (!place?.isOpen || isOffered || venus.has(absent)) continue;
    const liste = db.all('groupe_remplacement', sql`mf_id = ${place.mf_id} ORDER BY ordre, id`);
    const suivant = liste.find(({ personne_id: id, type_envoi }) => {
      const groupes = prevus.filter(({ enfant }) => enfant.id === id).map(({ mf_id }) => mf_id);
      // "Tous les jours", "Jours d'entente", "Jours sans entente". Who is expected in this group has her place.
      const isWanted = [true, groupes.length > 0, !groupes.length][type_envoi ?? 0];
      return isWanted && !groupes.includes(place.mf_id) && isFree(id!);
    })?.personne_id;
    if (!suivant) continue;
    offerts.add(suivant);
    alerter({ db, outbox }, alerte.proposerPlaces, {
      values: { nom: prenomNom(db.one('personne', { id: suivant })), date: day().slice(0, 10) },
      concernes: parentsParSms(db, suivant),
      question: { enfant: suivant, place: absent },
    });
  }
}

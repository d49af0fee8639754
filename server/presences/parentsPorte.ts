import { statutPresence } from '#domain/entities/codes';
import type { Row } from '#domain/entities/index';
import { prenomNom } from '#domain/rules/noms';
import type { Db } from '../db.ts';
import { departures, enfantInscrit } from '../personnes/departs.ts';
import { sql } from '../sql.ts';
import { day, now } from '../time.ts';
import { accord } from '../french.ts';

/** What parents and badges do at the door, in the words of the page that plays them. */
export const scenes = {
  badge: 'Passe sa puce au tableau',
  arrivee: 'Le parent annonce son arrivée',
  depart: 'Le parent vient chercher son enfant',
  route: 'Le parent est en route',
  reponse: 'Un parent répond OUI au dernier SMS',
} as const;
export type Scene = keyof typeof scenes;

/** The kinds of announcements, as `presence_arrivee_depart_action` numbers them. */
const announced = { arrivee: 3, depart: 4, route: 100 };

type Child = Row<'personne'>;

/** Children who are there now, and those who may still come. */
export function childrenAtDoor(db: Db): { inside: Child[]; outside: Child[] } {
  const isGone = departures(db);
  const children = db
    .all('personne', sql`${enfantInscrit} ORDER BY prenom, nom`)
    .filter(({ id }) => !isGone(id, day()));
  const here = new Set(
    db
      .all(
        'presence_histo',
        sql`start_time >= ${day()} AND statut = ${statutPresence.sejour} AND end_time IS NULL`,
      )
      .map(({ personne_id }) => personne_id),
  );
  return {
    inside: children.filter(({ id }) => here.has(id)),
    outside: children.filter(({ id }) => !here.has(id)),
  };
}

/** Plays one scene, with this child or any that it suits, and tells what happened: every device hears of it too. */
export function play(db: Db, scene: Scene, childId: string | null): string | null {
  if (scene === 'reponse') return answerSms(db);
  const { inside, outside } = childrenAtDoor(db);
  const everybody = [...inside, ...outside];
  const suited = { badge: everybody, arrivee: outside, depart: inside, route: inside }[scene];
  const child = childId
    ? everybody.find(({ id }) => id === childId)
    : suited[Math.floor(Math.random() * suited.length)];
  if (!child) return null;
  const name = prenomNom(child);
  if (scene === 'badge') {
    const isHere = inside.includes(child);
    readBadge(db, child, isHere);
    return isHere ? `${name} est parti${accord(child)}.` : `${name} est arrivé${accord(child)}.`;
  }
  db.save('presence_arrivee_depart', {
    personne_id: child.id,
    bc_id: child.bc_id,
    presence_arrivee_depart_status_id: 1,
    presence_arrivee_depart_action_id: announced[scene],
    date: now(),
    date_status: now(),
  });
  return `${name} : ${scenes[scene].toLowerCase()}.`;
}

function answerSms(db: Db): string | null {
  const [sms] = db.all('message_destinataire', sql`answer IS NULL ORDER BY date_sent DESC LIMIT 1`);
  if (!sms) return null;
  db.save('message_destinataire', { id: sms.id, answer: 'OUI', date_answered: now() });
  return `${sms.to} a répondu OUI.`;
}

function readBadge(db: Db, { id: personne_id, bc_id, installation_id, puce_id }: Child, isHere: boolean) {
  const punch = { personne_id, bc_id, installation_id, puce_id, date: day() };
  if (isHere) db.save('presence_fins', { ...punch, fin: now() });
  else db.save('presence_debuts', { ...punch, debut: now() });
}

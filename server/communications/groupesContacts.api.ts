import type { Row } from '#domain/entities/index';
import { api, check, droit, refuse } from '../api.ts';
import type { Db } from '../db.ts';
import { keepWords, withOthers } from '../entity-service/former.ts';
import { behind } from './courriels.ts';

const member = { nom: 'text', email: 'text', note: 'text?', personneId: 'text?' } as const;

/** The groups of contacts that staff keep for their e-mails. */
export default api((staff) => {
  const app = staff.for(droit.bureau);

  app.get('/api/email/getGroupContacts', ({ db }) => {
    const members = Map.groupBy(db.all('groupe_contact_membre'), (one) => one.groupe_contact_id);
    return db
      .all('groupe_contact')
      .map(({ id, nom }) => ({ id, nom, membersQty: members.get(id)?.length ?? 0 }));
  });

  app.get('/api/email/groupContactMembers', (call) => {
    const { groupId } = check(call.query, { groupId: 'integer' });
    return membersOf(call.db, groupId);
  });

  app.post('/api/email/addGroupContacts', (call) => {
    const { nom, members } = check(call.body, { nom: 'text', members: [member] });
    const { db } = call;
    setMembers(db, db.save('groupe_contact', { nom }).id!, members);
  });

  app.post('/api/email/updateGroupContacts', (call) => {
    const { db, body } = call;
    const group = check(body, { id: 'integer', nom: 'text' });
    keepWords(body, existing(db, group.id));
    db.save('groupe_contact', group);
  });

  app.post('/api/email/updateGroupContactsAndMembers', (call) => {
    const { db, body } = call;
    const { members, ...group } = check(body, { id: 'integer', nom: 'text', members: [member] });
    const stored = membersOf(db, group.id);
    keepWords(body, { ...existing(db, group.id), members: stored });
    setMembers(db, db.save('groupe_contact', group).id!, withOthers(body, 'members', members, stored));
  });

  app.post('/api/email/deleteGroupContacts', (call) => {
    const { id } = check(call.body, { id: 'integer' });
    const { db } = call;
    db.remove('groupe_contact_membre', { groupe_contact_id: id });
    db.remove('groupe_contact', { id });
  });
});

const existing = (db: Db, id: number): Row<'groupe_contact'> =>
  db.one('groupe_contact', { id }) ?? refuse('Ce groupe a été supprimé entre-temps.');

const membersOf = (db: Db, groupe_contact_id: number) =>
  db.all('groupe_contact_membre', { groupe_contact_id }).map((one) => ({
    id: one.id,
    nom: one.nom!,
    email: one.email!,
    note: one.note ?? '',
    personneId: one.personne_id,
  }));

/** The new list is complete: whoever is not in it has left the group. The others keep their keys: drafts name them by these. */
function setMembers(
  db: Db,
  groupe_contact_id: number,
  members: readonly { nom: string; email: string; note: string | null; personneId: string | null }[],
) {
  const before = db.all('groupe_contact_membre', { groupe_contact_id });
  for (const { personneId, ...rest } of members) {
    const at = before.findIndex(({ email }) => email?.toLowerCase() === rest.email.toLowerCase());
    const [known] = at < 0 ? [] : before.splice(at, 1);
    // Whoever comes from another group is known by her place there, which may go.
    const personne_id = behind(db, known?.personne_id ?? personneId) ?? '-1';
    db.save('groupe_contact_membre', {
      ...(known && { id: known.id }),
      ...rest,
      groupe_contact_id,
      personne_id,
    });
  }
  for (const { id } of before) db.remove('groupe_contact_membre', { id });
}

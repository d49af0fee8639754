import { droit } from '#domain/entities/codes';
import type { Row } from '#domain/entities/index';
import { matches } from '#kit/text/fold';
import { api, check, now, refuse, sql, type Call } from '../api.ts';
import { detach, filesOf } from '../files/attachedFiles.ts';
import { attendre, dossier, estAttendu, messageFor, sendDue, statutDestinataire } from './courriels.ts';
import type { Db } from '../db.ts';
import { keepWords, withOthers } from '../entity-service/former.ts';
import type { Sql } from '../sql.ts';

/** The mailbox of the office: drafts, planned and sent e-mails with their recipients. */
export default api((all) => {
  const app = all.for(droit.bureau);

  app.post('/api/email/get', (call) => {
    const db = office(call);
    const { year, everyone, type, text, pagerSize, pageIndex } = check(call.body, {
      year: 'integer',
      everyone: 'boolean',
      type: 'integer',
      text: 'text?',
      pagerSize: 'integer',
      pageIndex: 'integer',
    });
    const own = everyone ? sql`TRUE` : sql`usager_id = ${call.user.personneId}`;
    // What is planned for next January stands in this year's list: no other one offers it.
    const isThisYear = year >= Number(now().slice(0, 4));
    const end = isThisYear ? sql`TRUE` : sql`date < ${`${year + 1}-01-01T00:00:00`}`;
    const folder = sql`statut = ${type} AND ${own} AND date >= ${`${year}-01-01T00:00:00`} AND ${end}`;
    const [first, last] = [pageIndex * pagerSize, (pageIndex + 1) * pagerSize];
    if (!text) return { emails: linesOf(db, folder, first, pagerSize), total: countOf(db, folder) };
    const found = linesOf(db, folder).filter(({ from, to, subject }) =>
      matches([subject, to, from].join(' '), text),
    );
    return { emails: found.slice(first, last), total: found.length };
  });

  app.get('/api/email/getDetails', (call) => {
    const db = office(call);
    const { emailId } = check(call.query, { emailId: 'integer' });
    if (emailId) return detailsOf(db, existing(db, emailId));
    const usager_id = call.user.personneId;
    const draft = { usager_id, repondre_a: call.user.email, sujet: '', message: '', date: now() };
    return detailsOf(db, db.save('email', { ...draft, statut: dossier.brouillon }));
  });

  app.post('/api/email/saveEmail', (call) => {
    const db = office(call);
    const { id, subject, from, message, date } = check(call.body, {
      id: 'integer',
      subject: 'text?',
      from: 'text?',
      message: 'text?',
      date: 'date?',
    });
    const before = existing(db, id);
    // What has left stays what its readers have.
    if (before.statut !== dossier.brouillon) return false;
    keepWords(call.body, {
      subject: before.sujet,
      from: before.repondre_a,
      message: before.message,
      date: before.date?.slice(0, 16).replace('T', ' '),
    });
    db.save('email', { id, sujet: subject, repondre_a: from, message, date: date ?? now() });
    return true;
  });

  app.post('/api/email/saveRecipients', (call) => {
    const db = office(call);
    const { emailId, destinataires } = check(call.body, {
      emailId: 'integer',
      destinataires: [{ name: 'text?', email: 'text', personneId: 'text?' }],
    });
    if (existing(db, emailId).statut !== dossier.brouillon) return refuse('Ce courriel est déjà parti.');
    const all = withOthers(call.body, 'destinataires', destinataires, recipientsOf(db, emailId));
    const keyOf = (address: string | null) => address!.trim().toLowerCase();
    const former = db.all('destinataire', { email_id: emailId });
    const before = new Map(
      former.map((one) => [keyOf(one.courriel), { id: one.personne_id, isExpected: estAttendu(db, one) }]),
    );
    for (const one of former) attendre(db, one, false);
    db.remove('destinataire', { email_id: emailId });
    // One e-mail an address, whoever shares it.
    for (const [address, { name, email, personneId }] of new Map(all.map((one) => [keyOf(one.email), one]))) {
      const known = before.get(address);
      const one = db.save('destinataire', {
        email_id: emailId,
        // Lists of contacts know who has left by her address alone.
        personne_id: (personneId === '-1' && known?.id) || (personneId ?? '-1'),
        nom: name,
        courriel: email,
        statut: statutDestinataire.enCours,
      });
      attendre(db, one, known?.isExpected);
    }
    return { destinataires: recipientsOf(db, emailId) };
  });

  app.get('/api/email/changeStatut', (call) => {
    const db = office(call);
    const { emailId, statut } = check(call.query, { emailId: 'integer', statut: 'integer' });
    const email = existing(db, emailId);
    if (email.statut === statut) return;
    if (email.statut === dossier.envoye && hasLeft(db, emailId)) return refuse('Ce courriel est déjà parti.');
    if (statut === dossier.envoye) {
      const recipients = db.all('destinataire', { email_id: emailId });
      if (!recipients.length) return refuse("Ce courriel n'a aucun destinataire.");
      for (const { id } of recipients) {
        const again = { date: null, date_lecture: null, erreur: null, message: null };
        db.save('destinataire', { id, statut: statutDestinataire.enCours, ...again });
      }
      // Of older drafts it is not known who was there.
      if (!recipients.some((one) => estAttendu(db, one))) for (const one of recipients) attendre(db, one);
    }
    // What is taken back is planned no longer: nobody would see that its old hour still holds.
    const isOver = statut === dossier.envoye ? email.date! < now() : email.statut === dossier.envoye;
    db.save('email', { id: emailId, statut, ...(isOver && { date: now() }) });
    sendDue(db, call.outbox);
  });

  app.get('/api/email/deleteEmail', (call) => {
    const db = office(call);
    const { emailId } = check(call.query, { emailId: 'integer' });
    const email = db.one('email', { id: emailId });
    if (!email) return;
    // A colleague may have taken it back meanwhile, and sent it.
    if (email.statut !== dossier.corbeille) return refuse("Ce courriel n'est plus dans la corbeille.");
    for (const { id } of filesOf(db, 'email', emailId)) detach(db, 'email', id);
    db.remove('destinataire', { email_id: emailId });
    db.remove('email', { id: emailId });
  });

  app.get('/api/email/getDestinataireMessage', (call) => {
    const db = office(call);
    const { destId } = check(call.query, { destId: 'integer' });
    const recipient = db.one('destinataire', { id: destId }) ?? refuse("Ce destinataire n'existe plus.");
    return recipient.message ?? messageFor(db, existing(db, recipient.email_id!), recipient);
  });
});

/** Planned e-mails leave before anybody looks at the mailbox. */
function office({ db, outbox }: Call): Db {
  sendDue(db, outbox);
  return db;
}

interface Line {
  readonly id: number;
  readonly date: string;
  readonly from: string | null;
  readonly to: string | null;
  readonly subject: string | null;
}

/** What the list shows; the texts themselves, which may be long, stay where they are. */
function linesOf(db: Db, folder: Sql, first = 0, count = -1): Line[] {
  const { text, values } = sql`SELECT id, date, repondre_a "from", sujet subject,
      (SELECT group_concat(coalesce(nom, courriel), ', ') FROM destinataire WHERE email_id = email.id) "to"
    FROM email WHERE ${folder} ORDER BY date DESC, id DESC LIMIT ${count} OFFSET ${first}`;
  return db.prepare(text).all(...values) as unknown as Line[];
}

function countOf(db: Db, folder: Sql): number {
  const { text, values } = sql`SELECT count(*) total FROM email WHERE ${folder}`;
  return Number(db.prepare(text).get(...values)!['total']);
}

const existing = (db: Db, id: number): Row<'email'> =>
  db.one('email', { id }) ?? refuse("Ce courriel n'existe plus.");

/** Nobody can take back what its readers have. */
const hasLeft = (db: Db, email_id: number): boolean =>
  db.all('destinataire', { email_id }).some(({ statut }) => statut !== statutDestinataire.enCours);

const recipientsOf = (db: Db, email_id: number) =>
  db.all('destinataire', { email_id }).map((one) => ({
    id: one.id,
    personneId: one.personne_id,
    name: one.nom,
    email: one.courriel,
    status: one.statut,
    date: one.date,
    dateRead: one.date_lecture,
    errorMessage: one.erreur,
  }));

const detailsOf = (db: Db, { id, sujet, repondre_a, message, date }: Row<'email'>) => ({
  id,
  subject: sujet,
  from: repondre_a,
  message,
  date,
  destinataires: recipientsOf(db, id!),
  files: filesOf(db, 'email', id!),
});

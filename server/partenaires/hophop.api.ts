/*
 * Links installations to HopHop, keeps the list of children who use it in `_hophop`, and invites
 * parents by email. The link made by `link` holds the account's address, and `usesHophop` answers
 * from that same link. Changes are written to the database first and then announced through the
 * outbox. Administrators make the changes, while the staff's screens and the children's files can
 * ask about the state.
 */
import { api, check, day, droit, refuse, sql } from '../api.ts';
import type { Db } from '../db.ts';
import { accepte, byAddress } from '../personnes/destinataires.ts';
import { delier, lienAvec, lier } from './liens.ts';
import { parentsOf } from '../personnes/parents.ts';
import { isOwnPassword } from './partnerAccount.ts';
import { departures, enfantInscrit } from '../personnes/departs.ts';
import { isAdministrator } from '../session.ts';

/** The pick-up app, the account of each installation there, and which children use it. */
export default api((app) => {
  const administration = app.for(droit.administration);
  const files = app.for(droit.enfants);
  const screens = app.forHomes(droit.presences, droit.presencesEmployes, droit.enfants);

  administration.get('/api/presence/hophopinstallations', ({ db }) => {
    return db.all('installation').map(({ id }) => {
      const lien = lienAvec(db, 'hophop', id!);
      return { id, active: !!lien, online: !!lien, email: lien?.email ?? '' };
    });
  });
  administration.post('/api/presence/hophopglobalactivate', async ({ db, body, user, common, outbox }) => {
    const given = check(body, { email: 'text', password: 'text', installationId: 'integer' });
    // A wrong password gives an ordinary answer with a message, and leaves before anything is
    // linked or sent.
    if (!(await isOwnPassword(common, user, given.password))) {
      return { active: false, message: 'HopHop ne reconnaît pas cette adresse ou ce mot de passe.' };
    }
    link(db, given);
    outbox.send('partner', 'HopHop', { compte: given.email, active: true });
    return { active: true, message: '' };
  });
  administration.post('/api/presence/hophopcreateaccount', ({ db, body, outbox }) => {
    const given = check(body, { email: 'text', installation: 'text', installationId: 'integer' });
    const name = given.email.trim().toLowerCase();
    // Tested after trimming and lowering: « Erables » passes as `erables`, while « Érables » fails
    // on its accent, a full address on its @, and an empty name on the `+`.
    if (!/^[a-z0-9._-]+$/.test(name)) {
      const message =
        'Le nom du compte ne peut contenir que des lettres sans accent, des chiffres, « . », « - » et « _ ».';
      return { created: false, message };
    }
    const email = `${name}@hophop.example`;
    // Looks through all installations, the asking one included, so that no two share an account
    // and a second request for the same name is turned down too.
    const isTaken = db.all('installation').some(({ id }) => lienAvec(db, 'hophop', id!)?.email === email);
    if (isTaken) return { created: false, message: `Le compte ${email} existe déjà.` };
    // The full address replaces the bare name that was typed, because later comparisons are made
    // with the address in the link.
    link(db, { ...given, email });
    outbox.send('partner', 'HopHop', { compte: email, installation: given.installation });
    return { created: true, message: '' };
  });
  administration.get('/api/presence/hophopglobaldeactivate', ({ db, query, outbox }) => {
    const { installation_id } = installationOf(query);
    delier(db, 'hophop', installation_id);
    outbox.send('partner', 'HopHop', { installation_id, active: false });
    return true;
  });

  screens.get('/api/presence/hophop', ({ db, query }) => usesHophop(db, query));
  screens.get('/api/presence/hophoponline', ({ db, query }) => usesHophop(db, query));
  // The user's right comes first: for anybody but an administrator the answer is false before the
  // query is even read.
  files.get(
    '/api/presence/hophopcanmanage',
    ({ db, query, user }) => isAdministrator(user) && usesHophop(db, query),
  );

  files.get('/api/presence/hophopchildactive', ({ db, query }) => {
    const { personneId } = check(query, { personneId: 'text' });
    return !!db.prepare('SELECT 1 FROM _hophop WHERE personne_id = ?').get(personneId);
  });
  administration.get('/api/presence/hophopactivate', ({ db, query, outbox }) => {
    if (!usesHophop(db, query)) refuse("HopHop n'est pas lié à cette installation.");
    const { personneId } = check(query, { personneId: 'text' });
    // OR IGNORE lets a row that conflicts with an existing one pass without an error; HopHop is
    // told either way.
    db.prepare('INSERT OR IGNORE INTO _hophop (personne_id) VALUES (?)').run(personneId);
    outbox.send('partner', 'HopHop', { personneId, active: true });
    return true;
  });
  // Unlike activation, this asks for no link, so a child can still be taken off the list after the
  // installation was unlinked.
  administration.get('/api/presence/hophopdeactivate', ({ db, query, outbox }) => {
    const { personneId } = check(query, { personneId: 'text' });
    db.prepare('DELETE FROM _hophop WHERE personne_id = ?').run(personneId);
    outbox.send('partner', 'HopHop', { personneId, active: false });
    return true;
  });

  administration.get('/api/presence/hophopsynchro', ({ db, query, outbox }) => {
    const children = db.prepare('SELECT personne_id FROM _hophop').all();
    outbox.send('partner', 'HopHop', { ...installationOf(query), enfants: children.length });
    return true;
  });
  administration.get('/api/presence/hophopinvite', ({ address, db, query, outbox }) => {
    const { installation_id } = installationOf(query);
    const nom = db.one('installation', { id: installation_id })?.nom;
    const isGone = departures(db);
    // Children already in `_hophop` are left out by the query, and those who have left by today by
    // the filter after it. Inviting adds nobody to that list, so a second call writes to the same
    // parents again.
    const enfants = db
      .all(
        'personne',
        sql`${enfantInscrit}
          AND installation_id = ${installation_id} AND id NOT IN (SELECT personne_id FROM _hophop)`,
      )
      .filter(({ id }) => !isGone(id, day()));
    const parents = parentsOf(
      db,
      enfants.map(({ id }) => id!),
    );
    // Parents who do not accept `email_actif` drop out before the addresses are gathered.
    for (const [usager, { prenom }] of byAddress(parents.filter(accepte('email_actif'))))
      outbox.send('email', usager, invitation(prenom, nom, address));
    return true;
  });
});

/**
 * Without a first name the greeting is « Bonjour, », with one « Bonjour Ana, »: the filter drops
 * the null and its space.
 */
const invitation = (prenom: string | null, installation: string | null | undefined, address: string) => ({
  sujet: 'Invitation à HopHop',
  texte: `${['Bonjour', prenom].filter(Boolean).join(' ')},

${installation ?? 'Votre service de garde'} vous invite à utiliser HopHop. Cette application annonce votre arrivée : votre enfant est prêt quand vous venez le chercher. Pour commencer, inscrivez-vous avec cette adresse courriel : ${address}/demo/parents`,
});

/**
 * Renames the parameter to the column's name, so that the result can be spread into a message as
 * it is.
 */
const installationOf = (query: unknown) => ({
  installation_id: check(query, { installationId: 'integer' }).installationId,
});

function link(db: Db, { email, installationId }: { email: string; installationId: number }): void {
  // `refuse` has to end the request here, or a link would be kept for an installation that does
  // not exist.
  if (!db.one('installation', { id: installationId })) refuse("Cette installation n'existe pas.");
  lier(db, 'hophop', { email }, installationId);
}

const usesHophop = (db: Db, query: unknown): boolean =>
  !!lienAvec(db, 'hophop', installationOf(query).installation_id);

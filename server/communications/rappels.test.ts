import assert from 'node:assert/strict';
import { afterEach, mock, test } from 'node:test';
import { etat, typePersonne } from '#domain/entities/codes';
import { backend } from '../testing.ts';
import { at, day } from '../time.ts';
import { textesDe } from './alertes.ts';
import { listesEcheances, sendAlerts } from './rappels.ts';

const { outbox } = backend;
const { bureau: db } = backend.databases;
const [weeks, months] = [197, 195];
db.remove('rappel_personne', {});
for (const type of ['employe_controle', 'suivi_date_rsg', 'suivi_date_personne'] as const)
  db.remove(type, {});

afterEach(() => mock.timers.reset());
/** What leaves on this morning: to whom, and in which words. */
function sentOn(date: string): string[] {
  mock.timers.reset();
  mock.timers.enable({ apis: ['Date'], now: new Date(`${date}T08:00`) });
  const before = outbox.all().length;
  db.atomic(() => sendAlerts(db, outbox, day(-1)));
  return outbox
    .all()
    .slice(before)
    .map(({ recipient, content }) => {
      const text = typeof content === 'string' ? content : (content as { message: string }).message;
      return `${recipient} ${/\d{4}-\d\d-\d\d/.exec(text)?.[0]}`;
    })
    .filter((line) => /^(essai|418000)/.test(line))
    .sort();
}
const employee = (name: string, more: object = {}) =>
  db.save('personne', {
    nom: name,
    usager: `essai-${name}`,
    personne_type_id: typePersonne.employe,
    statut: etat.actif,
    ...more,
  }).id;

test('a first-aid certificate that runs out is told of a month before, and again every two weeks until it is renewed', () => {
  const { suivi_type, sub_type } = db.one('rappel', { id: 3 })!;
  const delay = db.one('suivi', { suivi_type, sub_type })!;
  assert.deepEqual([delay.unite_rappel, delay.frequence_rappel], [1, months]);
  const reminder = { unite_rappel_suivi: 2, frequence_rappel_suivi: weeks };
  db.save('rappel_bc', { rappel_id: 3, statut: 1, send_type: 0, ...reminder });
  const director = db.save('personne', { usager: 'essai-direction', statut: etat.actif }).id;
  db.save('rappel_personne', { rappel_id: 3, personne_id: director, key_value: 'PARAM' });
  const control = { type: 0, echeance: '2031-06-10T00:00:00' };
  const { id } = db.save('employe_controle', { ...control, personne_id: employee('ada') });
  const date_depart = '2031-05-01T00:00:00';
  db.save('employe_controle', { ...control, personne_id: employee('partie', { date_depart }) });

  const both = ['essai-ada 2031-06-10', 'essai-direction 2031-06-10'];
  assert.deepEqual(sentOn('2031-05-09'), []);
  assert.deepEqual(sentOn('2031-05-10'), both);
  assert.deepEqual(sentOn('2031-05-23'), []);
  assert.deepEqual(sentOn('2031-05-24'), both);
  db.save('employe_controle', { id, echeance: '2034-06-10T00:00:00' });
  assert.deepEqual(sentOn('2031-06-12'), []);

  // The file of a home daycare knows better than a list that nobody there keeps.
  const personne_id = employee('rsg');
  db.save('employe_controle', { ...control, personne_id });
  const fiche = db.save('suivi_date_rsg', { personne_id, secourisme_date_reelle: '2034-06-10T00:00:00' });
  assert.deepEqual(sentOn('2031-06-12'), []);
  db.save('suivi_date_rsg', { id: fiche.id, secourisme_date_reelle: '2031-06-11T00:00:00' });
  assert.deepEqual(sentOn('2031-06-12'), ['essai-direction 2031-06-11', 'essai-rsg 2031-06-11']);
  // A helper stays of interest as long as one of her homes is open.
  const [home, other] = [etat.actif, etat.inactif].map((statut) => db.save('milieu_familial', { statut }).id);
  db.save('personne', { id: personne_id, mf_id: other });
  db.save('personne_mf', { personne_id, mf_id: home });
  const warnings = () => listesEcheances(db).flatMap(({ detail }) => detail);
  const isNamed = () => warnings().some(({ destinataire }) => destinataire === 'rsg');
  assert.equal(isNamed(), true);
  db.save('milieu_familial', { id: home, statut: etat.inactif });
  assert.equal(isNamed(), false);
  for (const type of ['employe_controle', 'suivi_date_rsg'] as const) db.remove(type, { personne_id });
});

test('agreements that end on one day are one letter to each who asked: of the children alone who have not left, and whom nothing follows', () => {
  db.save('rappel_bc', {
    rappel_id: 2,
    statut: 2,
    send_type: 0,
    sujet: 'Entente de ?{nom}',
    template2: '<p>?{nom}, ?{date}</p>',
  });
  for (const [name, more] of [
    ['accueil', {}],
    ['decochee', { email_actif: 0 }],
    ['partie-avant', { date_depart: '2031-05-01T00:00:00' }],
  ] as const) {
    const personne_id = employee(name, more);
    db.save('rappel_personne', { rappel_id: 2, personne_id, key_value: 'PARAM' });
  }
  employee('sans-alertes');
  const [end, later] = ['2031-06-10T00:00:00', '2033-08-10T00:00:00'];
  for (const [prenom, statut, ...ends] of [
    ['Ana', etat.actif, end],
    ['Zoé', etat.actif, end],
    ['Reste', etat.actif, end, later],
    ['Partie', etat.archive, end],
  ] as const) {
    const { id: personne_id } = db.save('personne', {
      prenom,
      statut,
      personne_type_id: typePersonne.enfant,
    });
    for (const date_fin of ends)
      db.save('contrat', { personne_id, date_debut: '2031-01-06T00:00:00', date_fin });
  }
  assert.deepEqual(sentOn('2031-06-01'), ['essai-accueil 2031-06-10']);
  const { subject, message } = outbox.all('email').at(-1)!.content as Record<string, string>;
  assert.equal(subject, "Entente d'Ana et Zoé");
  assert.equal(message, '<p>Ana, 2031-06-10</p><p>Zoé, 2031-06-10</p>');
});

test('an alert names people as one speaks of them', () => {
  const words = (nom: string) => {
    const { subject, message } = textesDe(
      { sujet: 'Dossier de ?{nom}', template2: '<p>?{nom}</p>' },
      { nom },
    );
    return [subject, message];
  };
  assert.deepEqual(words('Annie Roy'), ["Dossier d'Annie Roy", '<p>Annie Roy</p>']);
  assert.deepEqual(words('Léa <Roy>'), ['Dossier de Léa <Roy>', '<p>Léa &lt;Roy&gt;</p>']);
});

test('a forgotten badge is told once to parents who share a phone, and to the educator herself', () => {
  const date = '2031-07-08T00:00:00';
  const comes = (personne_id: string | null, puce_id: number | null, installation_id: number) =>
    db.save('presence_debuts', { personne_id, puce_id, installation_id, date, debut: at(date, '08:00') });
  const child = (telephone3: string) => {
    const { id } = db.save('personne', { personne_type_id: typePersonne.enfant, puce_id: 1 });
    const parent = { personne_type_id: 1, telephone3, sms_actif: 1, statut: etat.actif };
    for (const one of [db.save('personne', parent), db.save('personne', parent)])
      db.save('personne_lien', { personne_id: id, personne_liee_id: one.id });
    return id;
  };
  comes(child('4180000001'), null, 901);
  comes(child('4180000002'), 1, 901);
  comes(child('4180000003'), null, 902);
  comes(employee('eva', { puce_id: 2 }), null, 901);
  assert.deepEqual(sentOn('2031-07-09'), ['4180000001 2031-07-08', 'essai-eva 2031-07-08']);
});

test('who is tied to an installation hears of its declarations and answers alone', () => {
  const { cpe } = backend.databases;
  const [here, elsewhere] = cpe.all('installation').map(({ id }) => id);
  const child = cpe.one('personne', { personne_type_id: typePersonne.enfant, installation_id: here })!;
  const parent = cpe.one('personne', {
    id: cpe.all('personne_lien', { personne_id: child.id }).map(({ personne_liee_id }) => personne_liee_id),
    personne_type_id: 1,
  })!;
  const user = (name: string, installation_id?: number | null) => {
    const { id: personne_id } = cpe.save('personne', { usager: `essai-${name}`, statut: etat.actif });
    cpe.save('role_personne', { personne_id, role_id: 1 });
    cpe.save('rappel_personne', { rappel_id: 7, personne_id, key_value: 'PARAM' });
    if (installation_id) cpe.save('educatrice_installation', { personne_id, installation_id });
  };
  user('ici', here);
  user('ailleurs', elsewhere);
  user('partout');
  const told = (work: () => void) => {
    const before = outbox.all('email').length;
    cpe.atomic(work);
    const recipients = outbox
      .all('email')
      .slice(before)
      .map(({ recipient }) => recipient);
    return recipients.filter((recipient) => recipient.startsWith('essai')).sort();
  };
  const declare = (symptome: boolean) => () =>
    void cpe.save('covid_questionnaire', { personne_id: child.id, symptome });
  assert.deepEqual(told(declare(false)), []);
  assert.deepEqual(told(declare(true)), ['essai-ici', 'essai-partout']);
  const body_final = `${child.prenom} ${child.nom} est-elle absente?`;
  const { id } = cpe.save('message_destinataire', { personne_id: parent.id, body_final });
  const answer = () => void cpe.save('message_destinataire', { id, answer: 'OUI' });
  assert.deepEqual(told(answer), ['essai-ici', 'essai-partout']);
  const { message } = outbox.all('email').at(-1)!.content as { message: string };
  assert.ok(message.includes(`<p>Enfant : ${child.prenom} ${child.nom}</p><p>Question : ${body_final}</p>`));
});

test('a server that begins at night leaves the alerts of its day for the morning', async () => {
  mock.timers.enable({ apis: ['Date', 'setInterval'], now: new Date('2031-09-02T22:00') });
  db.save('rappel_bc', { rappel_id: 3, statut: 1, send_type: 0 });
  const personne_id = employee('nuit');
  db.save('employe_controle', { type: 0, echeance: '2031-09-10T00:00:00', personne_id });
  const isTold = () => outbox.all('email').some(({ recipient }) => recipient === 'essai-nuit');
  await backend.listen();
  assert.ok(!isTold());
  mock.timers.setTime(new Date('2031-09-03T08:00').getTime());
  mock.timers.tick(60_000);
  assert.ok(isTold());
});

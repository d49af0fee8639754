import assert from 'node:assert/strict';
import { test } from 'node:test';
import { accountsOf } from '../accounts/accounts.ts';
import { backend, signIn } from '../testing.ts';
import { day } from '../time.ts';

const direction = await signIn('direction');
const db = backend.databases.cpe;

// A period far from the demonstration's: a two-week model from a Wednesday on, with one day that differs.
const at = (date: string, time = '00:00') => `${date}T${time}:00`;
db.atomic(() => {
  db.save('personne', { id: 'employe', nom: 'Roy', prenom: 'Eva', personne_type_id: 2, statut: 208 });
  db.save('personne', { id: 'autre', personne_type_id: 2, statut: 208 });
  db.save('personne', { id: 'enfant', nom: 'Petit', personne_type_id: -1, statut: 208, mf_id: 'essai' });
  db.save('horaire_periode', {
    id: 900_000,
    type: 0,
    date_debut: at('2031-01-08'),
    date_fin_periode: at('2031-02-28'),
  });
  db.save('horaire_base', {
    id: 900_000,
    horaire_periode_id: 900_000,
    personne_generate_id: 'employe',
    cycle_horaire: 14,
  });
  for (const [semaine, jour] of [
    [1, 3],
    [2, 1],
  ]) {
    db.save('horaire_base_modele', {
      horaire_base_id: 900_000,
      semaine,
      jour,
      debut: at('2000-01-01', '07:30'),
      fin: at('2000-01-01', '16:00'),
      pause_non_remu: 0.5,
    });
  }
  const row = { type: 0, horaire_periode_id: 900_000, start_time: at('2031-01-13') };
  db.save('horaire', { ...row, id: 900_000, personne_id: 'autre', horaire_base_id: 900_000 });
  db.save('horaire', { ...row, id: 900_001, personne_id: 'employe', debut: at('2031-01-13', '09:00') });
  db.save('horaire', { ...row, id: 900_002, personne_id: 'employe', start_time: at('2031-01-20') });
});

interface Jour {
  date: string;
  entente: { has_entente: boolean };
  horaires: { id: number | null; debut: string | null; description: string | null; horairecode_id: number }[];
}

test("an employee's days: planned rows, and the model's shifts where no row stands in for them", async () => {
  const days = await direction.get<Jour[]>(
    '/api/horaires/horaires?personneId=employe&dateDebut=2031-01-06T05:00:00.000Z&dateFin=2031-01-26T05:00:00.000Z&modele=false',
  );
  assert.equal(days.length, 21);
  assert.deepEqual(
    days
      .filter(({ horaires }) => horaires.length)
      .map(({ date, horaires }) => [
        date.slice(8, 10),
        horaires.map(({ id, debut }) => id ?? debut!.slice(11, 16)),
      ]),
    [
      ['08', ['07:30']],
      ['13', [900_001]],
      ['20', [900_002]],
      ['22', ['07:30']],
    ],
  );
});

test('a question about centuries is refused at once', async () => {
  const asked = direction.get(
    '/api/horaires/enfants?personneId=enfant&dateDebut=0001-01-01&dateFin=9999-12-31',
  );
  await assert.rejects(asked, { status: 400 });
});

test('a batch change copies the given values alone, and each row keeps its own day', async () => {
  const batch = (...rows: number[]) =>
    db.atomic(() => {
      const { id } = db.save('batch', {});
      for (const int_value of rows) db.save('batch_detail', { batch_id: id, int_value });
      return id;
    });
  const offered = await direction.get<{ id: number; start_time: string }[]>(
    '/api/horaires/horaires?personneId=employe&dateDebut=2031-01-13&dateFin=2031-01-26&horairePeriodeId=900000&horaireId=900001',
  );
  assert.deepEqual(
    offered.map(({ start_time }) => start_time.slice(8, 10)),
    ['13', '20', '22'],
  );
  // The last one is given by the model, and becomes a row of its own.
  const next = db.nextKey('horaire');
  const modele = batch(offered[2]!.id);
  await direction.get(`/api/horaires/update_batch?batchId=${modele}&mfId=essai`);
  assert.deepEqual(
    db.all('horaire', { start_time: at('2031-01-22') }).map((row) => [row.personne_id, row.mf_id, row.debut]),
    [['employe', 'essai', at('2000-01-01', '07:30')]],
  );
  assert.equal(db.nextKey('horaire'), next);
  const pause = () => db.one('horaire', { start_time: at('2031-01-22') })!.pause;
  assert.equal(pause(), 0.5);
  await direction.get(`/api/horaires/update_batch?batchId=${modele}&fin=2000-01-01T13:00:00.000Z`);
  assert.equal(pause(), null, 'half an hour has no room for it');
  await direction.get(`/api/horaires/update_batch?batchId=${modele}&delete=true`);
  const id = batch(900_001, 900_002);
  const update = (query: string) => direction.get(`/api/horaires/update_batch?batchId=${id}&${query}`);
  const rows = () => db.all('horaire', { id: [900_001, 900_002] });
  await update('debut=2000-01-01T13:15:00.000Z&mfId=essai&updatePersonne=false');
  assert.deepEqual(
    rows().map((row) => [row.debut, row.mf_id, row.personne_id]),
    [
      [at('2031-01-13', '08:15'), 'essai', 'employe'],
      [at('2031-01-20', '08:15'), 'essai', 'employe'],
    ],
  );
  await update('updatePersonne=true&vider=mfId');
  assert.deepEqual(
    rows().map((row) => [row.mf_id, row.personne_id]),
    [
      [null, null],
      [null, null],
    ],
  );
  await update('delete=true');
  assert.deepEqual(rows(), []);
  assert.equal(await update('delete=true'), 0);
  await assert.rejects(direction.get('/api/horaires/update_batch?batchId=-5&delete=true'), { status: 400 });
});

test('an absence leaves shifts that wait for somebody; who takes one leaves her own at these hours', async () => {
  const [travail, maladie] = ['TR', 'MA'].map((code) => db.one('horairecode', { code, type: [0, 1] })!.id);
  const hours = { debut: at('2000-01-01', '08:00'), fin: at('2000-01-01', '16:00') };
  const row = { type: 0, horaire_periode_id: 900_000, start_time: at('2031-01-22'), horairecode_id: travail };
  const { id } = db.save('horaire', { ...row, ...hours, personne_id: 'autre' });
  const batch = (int_value: number) =>
    db.atomic(() => {
      const { id: batch_id } = db.save('batch', {});
      db.save('batch_detail', { batch_id, int_value });
      return `/api/horaires/update_batch?batchId=${batch_id}`;
    });
  const planned = () =>
    db
      .all('horaire', { start_time: row.start_time })
      .map(({ personne_id, horairecode_id, debut }) => [personne_id, horairecode_id, debut?.slice(11, 16)]);
  await direction.get(`${batch(id!)}&horaireCodeId=${maladie}`);
  assert.deepEqual(planned(), [
    ['autre', maladie, '08:00'],
    [null, travail, '08:00'],
  ]);

  // Eva's model has her work from 07:30 on.
  const accept = `/api/liste_rappel/remplace?horaireId=${id}&personneId=employe`;
  assert.equal(await direction.get(accept), 'true');
  assert.equal(await direction.get(accept), 'true');
  assert.deepEqual(planned(), [
    ['autre', maladie, '08:00'],
    ['employe', travail, '08:00'],
    [null, null, '07:30'],
  ]);
  db.save('horaire', { id: db.one('horaire', { horaire_id: id })!.id, personne_id: null });
  await direction.get(`${batch(id!)}&delete=true`);
  assert.deepEqual(planned(), [[null, null, '07:30']]);
});

test('a shift that waits for somebody is due on its own day, whatever day its hours stand on, and never on a holiday', async () => {
  db.atomic(() => {
    db.remove('ferie', { date_ferie: day(3) });
    const row = {
      type: 0,
      start_time: day(3),
      debut: at('2000-01-01', '08:00'),
      fin: at('2000-01-01', '16:00'),
    };
    const { id: horaire_id } = db.save('horaire', { ...row, personne_id: 'employe' });
    db.save('horaire', { ...row, horaire_id });
  });
  const due = async () => {
    const lists =
      await direction.get<{ detail: { destinataire: string; echeance: string }[] }[]>('/api/accueil/alertes');
    return lists.flatMap(({ detail }) => detail).find(({ destinataire }) => destinataire === 'Eva Roy')
      ?.echeance;
  };
  assert.equal(await due(), `${day(3).slice(0, 11)}08:00:00`);
  const { id } = db.save('ferie', { date_ferie: day(3), description: 'Fermé' });
  assert.equal(await due(), undefined);
  db.remove('ferie', { id });
});

test('agreements become dated days, on which codes are planned and taken back', async () => {
  db.atomic(() => {
    const { id: contrat_id } = db.save('contrat', {
      personne_id: 'enfant',
      date_debut: at('2031-03-05'),
      periodicite: 1,
      mf_id: 'essai',
      installation_id: 100,
    });
    db.save('contrat_detail', {
      contrat_id,
      semaine: 1,
      lundi: 1,
      mercredi: 1,
      vendredi: 1,
      vendredi_type: 1,
    });
    db.save('ferie', { date_ferie: at('2031-03-12'), description: 'Fête du quartier' });
  });
  const place = 'installationId=100&mfId=essai&paramDateDebut=2031-03-03&paramDateFin=2031-03-16';
  const [first, ...others] = await direction.get<{ personne_id: string; ententes: { code: string }[] }[]>(
    `/api/horaires/ententes?${place}`,
  );
  assert.deepEqual([first!.personne_id, others], ['enfant', []]);
  // Nobody is expected on the holiday.
  assert.equal(first!.ententes.map(({ code }) => code || '-').join(''), '--P-R--P---R--');

  const change = {
    installationId: 100,
    personneId: 'enfant',
    paramDateDebut: '2031-03-10',
    paramDateFin: '2031-03-16',
    horairecodeId: 246,
    note: 'Chez sa grand-mère',
    services: [],
  };
  await direction.post('/api/horaires/update_horaire', change);
  await direction.post('/api/horaires/update_horaire', {
    ...change,
    paramDateFin: '2031-03-10',
    horairecodeId: 240,
  });
  const calendar = async () => {
    const days = await direction.get<Jour[]>(
      '/api/horaires/enfants?personneId=enfant&dateDebut=2031-03-10&dateFin=2031-03-14&modele=true',
    );
    return days.map(({ entente, horaires }) =>
      [entente.has_entente ? 'P' : '-', ...horaires.map((row) => row.horairecode_id)].join(' '),
    );
  };
  assert.deepEqual(await calendar(), ['P 240', '-', 'P 242', '-', 'P 246']);
  await direction.post('/api/horaires/delete_horaire', { ...change, note: '' });
  assert.deepEqual(await calendar(), ['P 240', '-', 'P 242', '-', 'P']);

  const holiday = { enfantIds: ['enfant'], startDate: '2031-03-10T04:00:00.000Z', days: [1, 5] };
  await direction.post('/api/horaires/batchUpdate', { ...holiday, action: 'ferie' });
  assert.deepEqual(await calendar(), ['P 242', '-', 'P 242', '-', 'P 242']);
  const notes = () =>
    backend.databases.cpe
      .all('horaire', { personne_id: 'enfant', type: 0 })
      .flatMap(({ start_time, description }) => (start_time === at('2031-03-10') ? description : []));
  assert.deepEqual(notes(), ['Chez sa grand-mère']);
  // A day on which something is written stays, as a day of presence.
  await direction.post('/api/horaires/batchUpdate', { ...holiday, action: 'supprimerFerie' });
  assert.deepEqual(await calendar(), ['P 244', '-', 'P 242', '-', 'P']);
  assert.deepEqual(notes(), ['Chez sa grand-mère']);
});

test('school periods are planned one by one, by parents for their own children alone', async () => {
  const ecole = await signIn('ecole');
  const school = backend.databases.ecole;
  const [matin, midi] = school.all('service').map(({ id }) => id!);
  school.atomic(() => {
    school.save('personne', { id: 'eleve', personne_type_id: -1, statut: 208, mf_id: 'essai' });
    const { id: contrat_id } = school.save('contrat', {
      personne_id: 'eleve',
      date_debut: at('2031-03-03'),
      mf_id: 'essai',
    });
    for (const service_id of [matin, midi])
      school.save('contrat_detail', { contrat_id, service_id, semaine: 1, lundi: 1 });
  });
  const [eleve] = await ecole.get<{ ententes: { service_id: number; code: string }[] }[]>(
    '/api/horairesEcole/ententes?installationId=&mfId=essai&paramDateDebut=2031-03-03&paramDateFin=2031-03-04',
  );
  assert.deepEqual(
    eleve!.ententes.map(({ service_id, code }) => [service_id, code]),
    [
      [matin, 'P'],
      [midi, 'P'],
      [matin, ''],
      [midi, ''],
    ],
  );
  const change = {
    personneId: 'eleve',
    paramDateDebut: '2031-03-08',
    paramDateFin: '2031-03-10',
    horairecodeId: 240,
    note: '',
    services: [midi],
  };
  const planned = await ecole.post('/api/horairesEcole/update_horaire', change);
  assert.equal(planned, 1, 'a Monday, and the weekend before it');
  const isTaken = (serviceId: number) =>
    ecole.post('/api/horairesEcole/checkIfOverrideHoraire', {
      personneId: 'eleve',
      list: [{ serviceId, date: '2031-03-10' }],
    });
  assert.deepEqual([await isTaken(matin!), await isTaken(midi!)], [false, true]);

  const accounts = accountsOf(backend.common);
  const usager = 'parent@ecole.example';
  const { password } = accounts.find('parent@demo.example')!;
  accounts.save(usager, { password, active: 1 });
  school.save('personne', { id: 'mere', personne_type_id: 1, statut: 208, usager });
  school.save('personne_lien', { personne_id: 'eleve', personne_liee_id: 'mere', type: -106 });
  school.save('personne', { id: 'voisin', personne_type_id: -1, statut: 208, mf_id: 'essai' });
  const mere = await signIn();
  await mere.signIn(usager, 'demo');
  const seen = await mere.get<{ id: string }[]>(
    '/api/horairesEcole/horaire_enfants?paramDateDebut=2031-03-03',
  );
  assert.deepEqual(
    seen.map(({ id }) => id),
    ['eleve'],
  );
  const announced = { ...change, services: [matin], note: 'Chez le dentiste' };
  assert.equal(await mere.post('/api/horairesEcole/update_horaire', announced), 1);
  assert.equal(
    school.one('horaire', { service_id: matin, personne_id: 'eleve' })?.note_employe,
    announced.note,
  );
  await assert.rejects(
    mere.post('/api/horairesEcole/update_horaire', { ...announced, personneId: 'voisin' }),
  );
});

test('parents neither see nor change the schedules of others', async () => {
  const parent = await signIn('parent');
  const stranger = '/api/horaires/enfants?personneId=enfant&dateDebut=2031-03-10&dateFin=2031-03-14';
  await assert.rejects(parent.get(stranger), { status: 400 });
  await assert.rejects(parent.get('/api/horaires/update_batch?batchId=1&delete=true'), { status: 400 });
});

test('a survey reaches the parents of the children it asks about once, then those who have not answered', async () => {
  db.atomic(() => {
    for (const id of ['mere', 'pere'])
      db.save('personne', { id, personne_type_id: 1, usager: `${id}@essai.example` });
    const sameAddress = { usager: 'Mere@essai.example', email_actif: 1 };
    db.save('personne', { id: 'conjoint', personne_type_id: 1, ...sameAddress });
    db.save('personne', { id: 'ami', nom: 'Grand', personne_type_id: -1, statut: 208 });
    for (const personne_liee_id of ['mere', 'conjoint'])
      db.save('personne_lien', { personne_id: 'enfant', personne_liee_id, type: -106 });
    for (const personne_liee_id of ['mere', 'pere'])
      db.save('personne_lien', { personne_id: 'ami', personne_liee_id, type: -107 });
    // Nobody has ended the agreement of this one.
    db.save('personne', { id: 'parti', personne_type_id: -1, statut: 220 });
    db.save('personne', { id: 'ancienne', personne_type_id: 1, usager: 'ancienne@essai.example' });
    db.save('personne_lien', { personne_id: 'parti', personne_liee_id: 'ancienne', type: -106 });
    for (const personne_id of ['ami', 'parti']) {
      const { id } = db.save('contrat', { personne_id, date_debut: at('2031-03-05'), periodicite: 1 });
      db.save('contrat_detail', { contrat_id: id, semaine: 1, lundi: 1 });
    }
    db.save('horaire_sondage', {
      id: 900_000,
      type: 2,
      statut: 0,
      description: 'Relâche',
      dateDebut: at('2031-03-17'),
      dateFin: at('2031-03-21'),
    });
    db.save('horaire_sondage_reponse', {
      horaire_sondage_id: 900_000,
      personne_id: 'ami',
      parent_id: 'pere',
    });
  });
  const sent = () =>
    backend.outbox
      .all('email')
      .filter(({ recipient }) => recipient.endsWith('@essai.example'))
      .map(({ recipient }) => recipient);
  await direction.get('/api/horaires/rappelSondage?horaireSondageId=900000');
  assert.deepEqual(sent(), ['mere@essai.example']);
  assert.equal(db.one('horaire_sondage', { id: 900_000 })!.statut, 1);

  const isHers = ({ recipient }: { recipient: string }) => recipient === 'mere@essai.example';
  const text = () => (backend.outbox.all('email').findLast(isHers)!.content as { message: string }).message;
  // She has answered for the other one.
  assert.match(text(), /^Petit\n/);
  db.save('horaire_sondage', {
    id: 900_000,
    debut_inscription: at('2031-03-03'),
    fin_inscription: at('2031-03-07'),
  });
  await direction.get('/api/horaires/rappelSondage?horaireSondageId=900000');
  assert.match(text(), /Répondez du 3 au 7 mars,/);

  db.save('horaire_sondage', { id: 900_000, fin_inscription: day(-1) });
  await assert.rejects(direction.get('/api/horaires/rappelSondage?horaireSondageId=900000'), { status: 400 });
  assert.equal(sent().length, 2);

  db.save('horaire_sondage', { id: 900_000, type: 1, statut: 0 });
  db.remove('horaire_sondage_reponse', { horaire_sondage_id: 900_000 });
  for (const [id, telephone3] of [
    ['mere', '4187778801'],
    ['conjoint', '4187778802'],
  ])
    db.save('personne', { id, telephone3 });
  const texts = () => db.all('message_destinataire', { personne_id: ['mere', 'conjoint'] });
  await direction.get('/api/horaires/rappelSondage?horaireSondageId=900000');
  await direction.get('/api/horaires/rappelSondage?horaireSondageId=900000');
  assert.equal(texts().length, 4);
  assert.match(texts()[0]!.body_final!, /du 17 au 21 mars\? Grand, Petit\. Répondez/);
  db.save('message_destinataire', { id: texts()[0]!.id, answer: 'Lundi et mardi' });
  await direction.get('/api/horaires/rappelSondage?horaireSondageId=900000');
  assert.equal(texts().length, 4);
});

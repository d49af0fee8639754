import assert from 'node:assert/strict';
import { test } from 'node:test';
import { codeJour } from '#domain/entities/codes';
import { accountsOf } from '../accounts/accounts.ts';
import { hashPassword } from '../accounts/passwords.ts';
import { backend, signIn } from '../testing.ts';
import { day, monday } from '../time.ts';

const db = backend.databases.ecole;
const ecole = await signIn('ecole');
const lundi = day(0, monday(day(-28)));
for (const date_ferie of [lundi, day(1, lundi)]) db.remove('ferie', { date_ferie });
const [matin, midi] = db.all('service');
const place = { installation_id: db.all('installation')[0]!.id };

/** A pupil who comes to two periods a day, and what the schedule does with last month's Monday. */
function pupil(id: string) {
  db.save('personne', { id, nom: id, personne_type_id: -1, statut: 208, ...place });
  const { id: contrat_id } = db.save('contrat', {
    personne_id: id,
    date_debut: day(-60),
    periodicite: 1,
    ...place,
  });
  for (const { id: service_id } of [midi!, matin!])
    db.save('contrat_detail', { contrat_id, semaine: 1, service_id, lundi: 1, mardi: 1 });
  const send = (what: 'update' | 'delete', horairecodeId: number) =>
    ecole.post(`/api/horairesEcole/${what}_horaire`, {
      ...{ personneId: id, paramDateDebut: lundi, paramDateFin: lundi, horairecodeId },
      services: [matin!.id],
    });
  const clock = (time: string | null) => time?.slice(11, 16);
  return {
    arrives(time: string, departure: string | null = '08:00') {
      const punch = { personne_id: id, service_id: matin!.id, date: lundi, ...place };
      db.save('presence_debuts', { ...punch, debut: lundi.replace('00:00', time) });
      if (departure) db.save('presence_fins', { ...punch, fin: lundi.replace('00:00', departure) });
    },
    plans: (horairecodeId: number) => send('update', horairecodeId),
    withdraws: () => send('delete', 0),
    get records() {
      return db
        .all('presence_histo', { personne_id: id })
        .map(({ statut, horairecode_id, start_time, end_time }) =>
          statut === 2 ? horairecode_id : `${clock(start_time)}-${clock(end_time)}`,
        );
    },
  };
}

test('a school corrects a past day in its schedule, and takes the correction back', async () => {
  const lea = pupil('léa');
  lea.arrives('07:20');
  assert.deepEqual(lea.records, ['07:20-08:00']);
  await lea.plans(codeJour.absence);
  assert.deepEqual(lea.records, [codeJour.absence]);
  await lea.plans(codeJour.maladie);
  assert.deepEqual(lea.records, [codeJour.maladie]);
  await lea.plans(codeJour.confirme);
  assert.deepEqual(lea.records, ['07:20-08:00']);
  await lea.plans(codeJour.absence);
  await lea.withdraws();
  assert.deepEqual(lea.records, ['07:20-08:00']);
});

test('who came without being recorded has the hours of the period; nothing is left when it is taken back', async () => {
  const noah = pupil('noah');
  await noah.plans(codeJour.confirme);
  assert.deepEqual(noah.records, ['07:00-08:10']);
  await noah.withdraws();
  assert.deepEqual(noah.records, []);
});

test('whose departure nobody recorded has left at the end of the period, until that is taken back', async () => {
  const tom = pupil('tom');
  tom.arrives('07:20', null);
  await tom.plans(codeJour.confirme);
  assert.deepEqual(tom.records, ['07:20-08:10']);
  await tom.withdraws();
  assert.deepEqual(tom.records, ['07:20-undefined']);
  const late = pupil('retardataire');
  late.arrives('08:25', null);
  await late.plans(codeJour.confirme);
  assert.deepEqual(late.records, ['08:25-08:25']);
});

test('a pupil who stayed for a period beside her agreement is corrected there too', async () => {
  pupil('jeanne');
  const { id: service_id, description } = db.all('service')[2]!;
  const punch = { personne_id: 'jeanne', service_id, date: lundi, ...place };
  db.save('presence_debuts', { ...punch, debut: lundi.replace('00:00', '15:20') });
  const dates = { paramDateDebut: lundi, paramDateFin: lundi };
  const enfants = await ecole.get<{ personne_id: string; ententes: { service_nom: string }[] }[]>(
    `/api/horairesEcole/ententes?${new URLSearchParams(dates)}`,
  );
  const jeanne = enfants.find(({ personne_id }) => personne_id === 'jeanne')!;
  assert.equal(jeanne.ententes.at(-1)!.service_nom, description);
  const change = { personneId: 'jeanne', horairecodeId: codeJour.confirme, services: [service_id], ...dates };
  await ecole.post('/api/horairesEcole/update_horaire', change);
  assert.equal(
    db.one('presence_histo', { personne_id: 'jeanne' })!.end_time,
    lundi.replace('00:00:00', '18:00:00'),
  );
});

test('attendance that is leaving for the accounting software is not corrected', async () => {
  const emma = pupil('emma');
  emma.arrives('07:30');
  db.save('presence_histo', { id: db.one('presence_histo', { personne_id: 'emma' })!.id, imported: 1 });
  await assert.rejects(emma.plans(codeJour.absence));
  assert.equal(db.one('horaire', { personne_id: 'emma' }), undefined);
});

test('the periods of a day stand in their order', async () => {
  pupil('zoé');
  const query = `paramDateDebut=${lundi}&paramDateFin=${lundi}`;
  const enfants = await ecole.get<{ personne_id: string; ententes: { service_nom: string }[] }[]>(
    `/api/horairesEcole/ententes?${query}`,
  );
  const own = enfants.find(({ personne_id }) => personne_id === 'zoé')!;
  assert.deepEqual(
    own.ententes.map(({ service_nom }) => service_nom),
    ['Matin', 'Midi'],
  );
});

test('who plans days that she has not seen hears what stood there, and the notes of others stay', async () => {
  pupil('mia');
  const start_time = day(1, lundi);
  const known = { personne_id: 'mia', service_id: matin!.id, type: 0, start_time };
  const { id } = db.save('horaire', { ...known, horairecode_id: codeJour.maladie, description: 'Chez papa' });
  const plan = (note: string, former?: object) =>
    ecole.post('/api/horairesEcole/update_horaire', {
      ...{ personneId: 'mia', paramDateDebut: lundi, paramDateFin: start_time, services: [matin!.id] },
      ...{ horairecodeId: codeJour.absence, note, former },
    });
  await plan('Voyage', { note: '', horairecodeId: null });
  assert.match(ecole.notice, /Maladie, « Chez papa »/);
  assert.equal(db.one('horaire', { id })!.description, 'Chez papa\nVoyage');
  await plan('Voyage');
  assert.equal(db.one('horaire', { id })!.description, 'Voyage');
});

test('taking back without a chosen period takes back nothing', async () => {
  const zoe = pupil('zoé sans choix');
  zoe.arrives('07:20');
  await zoe.plans(codeJour.absence);
  const body = { personneId: 'zoé sans choix', paramDateDebut: lundi, paramDateFin: lundi, horairecodeId: 0 };
  await ecole.post('/api/horairesEcole/delete_horaire', { ...body, services: [] });
  assert.deepEqual(zoe.records, [codeJour.absence]);
});

test('a parent announces a week of illness: what the school has planned stays, and is named', async () => {
  pupil('jules');
  const password = await hashPassword('demo');
  const mere = { id: 'mère de Jules', usager: 'jules@demo.example', personne_type_id: 1, statut: 208 };
  db.save('personne', { ...mere, nom: 'Essai' });
  db.save('personne_lien', { personne_id: 'jules', personne_liee_id: mere.id, type: -106 });
  accountsOf(backend.common).save(mere.usager, { password, active: 1 });
  const parent = await signIn('jules');
  const debut = monday(day(7));
  const [start, end] = [day(0, debut), day(1, debut)];
  for (const date_ferie of [start, end]) db.remove('ferie', { date_ferie });
  const own = { personne_id: 'jules', type: 0, service_id: matin!.id };
  db.save('horaire', { ...own, start_time: start, horairecode_id: codeJour.vacances });
  // What is written on a day is no code.
  db.save('horaire', { ...own, start_time: end, horairecode_id: codeJour.presence, description: 'Sirop' });
  const announce = (services: readonly (number | null)[], paramDateFin: string) =>
    parent.post('/api/horairesEcole/update_horaire', {
      ...{ personneId: 'jules', paramDateDebut: start, paramDateFin, services },
      ...{ horairecodeId: codeJour.maladie, note: 'Grippe', former: { note: '', horairecodeId: null } },
    });
  await announce([matin!.id, midi!.id], end);
  assert.match(parent.notice, /Matin\u00a0: Vacances$/);
  const planned = () =>
    db
      .all('horaire', { personne_id: 'jules' })
      .map((row) => [row.start_time === start, row.service_id === matin!.id, row.horairecode_id])
      .sort();
  const { maladie, vacances } = codeJour;
  const expected = [
    [false, false, maladie],
    [false, true, maladie],
    [true, false, maladie],
    [true, true, vacances],
  ];
  assert.deepEqual(planned(), expected);
  await assert.rejects(announce([matin!.id], start), { status: 400 });
  assert.deepEqual(planned(), expected);
});

import assert from 'node:assert/strict';
import { test } from 'node:test';
import { codeJour } from '#domain/entities/codes';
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

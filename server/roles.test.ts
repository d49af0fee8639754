import assert from 'node:assert/strict';
import { test } from 'node:test';
import { codeJour, droit } from '#domain/entities/codes';
import { backend, hire, signIn } from './testing.ts';
import { at, day, localTime, now } from './time.ts';

/* What people did by calls of their own, which no screen offers them. */

const { cpe } = backend.databases;
const isRefused = { status: 403 };
const hour = (offset: number) => localTime(new Date(Date.now() + offset * 3_600_000));
const enfant = cpe.all('personne', { personne_type_id: -1, statut: 208 })[0]!;

test('who may only record her own arrivals corrects no hour, adds no day, and takes no leave without asking', async () => {
  const { id: personne_id, visitor } = await hire([droit.presencesEmployes]);
  const stay = cpe.save('presence_histo', {
    personne_id,
    start_time: at(day(), '07:00'),
    end_time: at(day(), '15:37'),
    statut: 0,
  });
  const gone = cpe.save('presence_fins', { personne_id, date: day(), fin: at(day(), '15:37') });
  const refused = [
    ['presence_histo', 'Modified', { id: stay.id, end_time: at(day(), '23:00') }],
    [
      'presence_histo',
      'Added',
      { id: -1, personne_id, start_time: at(day(-1), '07:00'), end_time: at(day(-1), '17:00') },
    ],
    ['presence_fins', 'Modified', { id: gone.id, fin: at(day(), '23:00') }],
    ['presence_debuts', 'Added', { id: -1, personne_id, date: day(-60), debut: at(day(-60), '07:00') }],
    ['presence_debuts', 'Added', { id: -1, personne_id, date: day(1), debut: at(day(1), '07:00') }],
    [
      'horaire',
      'Added',
      { id: -1, personne_id, start_time: day(), type: 0, horairecode_id: codeJour.vacances },
    ],
  ] as const;
  for (const [type, state, entity] of refused)
    await assert.rejects(visitor.save([type, state, entity]), isRefused, `${type} ${state}`);
});

test('nobody has left already who says so ahead; what she tells of herself late leaves a trace', async (t) => {
  // Late in the evening no hour of this day lies ahead.
  t.mock.timers.enable({ apis: ['Date'], now: new Date(at(day(), '12:00')) });
  const { id: personne_id, visitor } = await hire([droit.presencesEmployes]);
  const date = day();
  cpe.save('presence_debuts', { personne_id, date, debut: at(date, '07:00') });
  await visitor.save([
    'presence_fins',
    'Added',
    {
      id: -1,
      personne_id,
      date,
      fin: at(date, '16:00'),
    },
  ]);
  assert.ok(cpe.one('presence_fins', { personne_id })!.fin! <= now());
  const traces = () => cpe.all('presence_modif', { personne_id }).length;
  const before = traces();
  await visitor.save(['presence_debuts', 'Added', { id: -1, personne_id, date, debut: new Date() }]);
  assert.equal(traces(), before);
  const debut = new Date(Date.now() - 3 * 3_600_000);
  await visitor.save([
    'presence_debuts',
    'Added',
    {
      id: -1,
      personne_id,
      date: day(0, localTime(debut)),
      debut,
    },
  ]);
  assert.equal(traces(), before + 1);
});

test('who takes attendance chooses the code of a day, and not the hours of a stay', async () => {
  const { visitor } = await hire([droit.presences]);
  const { id: personne_id } = enfant;
  const stay = cpe.save('presence_histo', {
    personne_id,
    start_time: at(day(-2), '07:00'),
    end_time: at(day(-2), '15:00'),
    statut: 0,
  });
  await assert.rejects(
    visitor.save(['presence_histo', 'Modified', { id: stay.id, end_time: hour(0) }]),
    isRefused,
  );
  const code = { id: -1, personne_id, start_time: day(), statut: 2, horairecode_id: codeJour.maladie };
  await assert.rejects(visitor.save(['presence_histo', 'Added', { ...code, start_time: day(5) }]), isRefused);
  await visitor.save(['presence_histo', 'Added', code]);
});

test("who keeps her own file opens no colleague's, nor gives herself another workplace", async () => {
  const { id, visitor } = await hire([droit.employes]);
  const colleague = cpe.all('personne', { personne_type_id: 2 }).find((one) => one.id !== id && one.usager)!;
  const path = `/breeze/Breeze/personne?$filter=id eq '${colleague.id}'`;
  const [seen] = await visitor.get<{ nom: string; usager: string }[]>(path);
  assert.deepEqual([seen!.nom, seen!.usager], [colleague.nom, null]);
  const usager = 'nouvelle@demo.example';
  await assert.rejects(
    visitor.save(['personne', 'Modified', { id: colleague.id, email_work: usager }]),
    isRefused,
  );
  await assert.rejects(visitor.get(`/api/puce/getPuceEmploye?personne_id=${colleague.id}`), { status: 400 });
  await assert.rejects(visitor.save(['personne', 'Modified', { id, import_key: '1' }]), isRefused);
  await visitor.save(['personne', 'Modified', { id, telephone1: '4185550101' }]);
});

test('an educator closes no days, writes to no parents, and keeps no list of offered places', async () => {
  const educatrice = await signIn('educatrice');
  const closing = { action: 'ferie', enfantIds: [enfant.id], startDate: day(), days: [1] };
  await assert.rejects(educatrice.post('/api/horaires/batchUpdate', closing), { status: 400 });
  await assert.rejects(educatrice.get('/api/horaires/rappelSondage?horaireSondageId=1'), { status: 400 });
  const offer = { id: -1, mf_id: enfant.mf_id, personne_id: enfant.id, ordre: 1 };
  await assert.rejects(educatrice.save(['groupe_remplacement', 'Added', offer]), isRefused);
});

test('no administrator changes what the application asks of all its clients', async () => {
  const direction = await signIn('direction');
  const { id } = cpe.all('parameter')[0]!;
  await assert.rejects(direction.save(['parameter', 'Modified', { id, value: 'none' }]), isRefused);
});

import { TestBed } from '@angular/core/testing';
import type { Entity } from 'breeze-client';
import { erreursDe } from '#domain/rules/feuilleTemps';
import type { Datacontext } from '../../../services/datacontext.ts';
import type { Question } from '../../../services/conflicts/questions.ts';
import { TestServer, startApplication } from '../../../services/testing.ts';
import type { Ft } from '../service/temps.ts';
import { joursModifies } from './conflits.ts';
import { LigneFt, aExporter, pauseSaisie, retirer } from './ligne.ts';
import { SaisieFt } from './saisie.ts';
import { validateTransaction } from './soumission.ts';

const day = '2026-01-05';
const at = (time: string) => new Date(`${day}T${time}:00`);
const clock = ({ debut, fin }: Pick<Ft, 'debut' | 'fin'>) =>
  [debut, fin].map((time) => time?.toTimeString().slice(0, 5)).join('-');
const stored = (id: number, values: object = {}) => ({
  id,
  personne_id: 'r',
  type_ft: 0,
  statut: 1,
  start_time: `${day}T00:00:00`,
  debut: `${day}T08:00:00`,
  fin: `${day}T16:00:00`,
  horairecode_id: 1,
  installation_id: 1,
  fonction_id: 1,
  ...values,
});
const periode = { start: at('00:00'), end: at('23:59') };

let server: TestServer;
let datacontext: Datacontext;

async function load(...rows: readonly object[]): Promise<Ft[]> {
  server.rows['presence_ft'] = rows as never;
  return datacontext.presence_ft.getAllFtEmploye('r', { forceRemote: true, ...periode });
}

beforeEach(async () => {
  server = new TestServer();
  datacontext = await startApplication();
});
afterEach(() => {
  vi.unstubAllEnvs();
  vi.unstubAllGlobals();
});

test.each([
  ['08:00', '15:00', '08:00-15:00', ['15:00-16:00']],
  ['08:00', '17:00', '08:00-16:00', ['16:00-17:00']],
  ['09:00', '16:00', '09:00-16:00', ['08:00-09:00']],
  ['07:00', '17:00', '08:00-16:00', ['07:00-08:00', '16:00-17:00']],
])('hours moved to %s-%s leave %s, and the rest to another code', async (debut, fin, kept, cut) => {
  const [row] = await load(stored(1));
  const ligne = new LigneFt(row!);
  expect(ligne.canSplit()).toBe(false);
  Object.assign(row!, { debut: at(debut), fin: at(fin) });
  expect(ligne.canSplit()).toBe(true);
  expect(ligne.split().map(clock)).toEqual(cut);
  expect([clock(row!), ligne.canSplit()]).toEqual([kept, false]);
});

test('hours that no longer meet the old ones can not be cut: they would count twice', async () => {
  const [row] = await load(stored(1));
  const ligne = new LigneFt(row!);
  Object.assign(row!, { debut: at('17:00'), fin: at('18:00') });
  expect(ligne.canSplit()).toBe(false);
});

test('a pause keeps its stored sign, which its button turns', async () => {
  const [row] = await load(stored(1, { pause_non_remu: -0.5 }));
  const ligne = new LigneFt(row!);
  ligne.setPause(0.75);
  expect(row!.pause_non_remu).toBe(-0.75);
  ligne.reversePauseNumber();
  ligne.setPause(-0.25);
  expect(row!.pause_non_remu).toBe(0.25);
  expect([0.125, 1.456, 10.125, 120, 0].map((hours) => pauseSaisie(hours, true))).toEqual([
    -0.13,
    -1.46,
    -10.13,
    null,
    0,
  ]);
});

test('a copied row that is removed stays crossed out, another one goes, a new one was never there', async () => {
  const [copied, typed] = await load(stored(1, { imported: true }), stored(2));
  const added = datacontext.presence_ft.create({ personne_id: 'r' });
  for (const row of [copied!, typed!, added]) retirer(row);
  expect(datacontext.presence_ft.getAllLocalSync().map(({ id, statut }) => [id, statut])).toEqual([[1, 0]]);
  expect(datacontext.manager.getChanges()).toHaveLength(2);
});

test('payroll gets the whole official day again when a row changes that it has', async () => {
  const rows = await load(
    stored(1, { export: 2 }),
    stored(2),
    stored(3, { start_time: '2026-01-05T00:00:00', personne_id: 'r', export: 1 }),
  );
  aExporter(rows[1]!, rows);
  expect(rows.map((row) => row.export ?? 0)).toEqual([2, 0, 1]);
  aExporter(rows[0]!, rows);
  expect(rows.map((row) => row.export)).toEqual([5, 5, 5]);
});

test('what keeps a row from being saved', async () => {
  const [row] = await load(stored(1, { fonction_id: null, pause_non_remu: 8 }));
  expect(erreursDe(row!)).toEqual([
    'Fonction manquante.',
    'Le temps de pause est supérieur ou égal au total du temps inscrit.',
  ]);
  row!.fin = at('07:00');
  expect(erreursDe(row!)).toContain("L'heure de début doit être plus petite ou égale à l'heure de fin.");
  expect(validateTransaction(row!)?.markup).toMatch(/<br \/>- Fonction \(obligatoire\)<br \/>$/);
  row!.fonction_id = 1;
  expect(validateTransaction(row!)?.markup).toContain('heure de début doit être plus petite');
  row!.statut = 0;
  expect(erreursDe(row!)).toEqual([]);
  expect(validateTransaction(row!)).toBeNull();
});

test('what somebody else changed, added or deleted is found and shown; own entries on other rows stay', async () => {
  const [mine] = await load(stored(1), stored(2), stored(3));
  const look = () => joursModifies(datacontext, { ...periode, personneId: 'r', type_ft: 0 }, async () => []);
  mine!.note_cpe = 'à moi';
  expect(await look()).toEqual([]);
  server.rows['presence_ft'] = [stored(1), stored(2, { note_cpe: 'à elle' }), stored(4)];
  expect(await look()).toEqual([new Date(`${day}T00:00:00`)]);
  const rows = datacontext.presence_ft.getAllLocalSync({ order: 'id' });
  expect(rows.map(({ id, note_cpe }) => [id, note_cpe])).toEqual([
    [1, 'à moi'],
    [2, 'à elle'],
    [4, null],
  ]);
  expect(await look()).toEqual([]);
});

test.each([
  ['stored', '08:00-12:00', 'Unchanged'],
  ['own', '10:00-12:00', 'Modified'],
  ['neither', '10:00-16:00', 'Modified'],
])('of hours that two people have changed, the second chooses: %s', async (choice, hours, state) => {
  const [row] = await load(stored(1));
  row!.debut = at('10:00');
  server.rows['presence_ft'] = [stored(1, { fin: `${day}T12:00:00` })];
  const choose = vi.fn(async ([question]: readonly Question[]) => {
    const chosen = question!.choices.find(({ kind }) => kind === choice);
    return chosen && [chosen.value];
  });
  const days = await joursModifies(datacontext, { ...periode, personneId: 'r', type_ft: 0 }, choose);
  expect(choose.mock.lastCall).toMatchObject([
    [{ choices: [{ shown: '08:00 - 12:00' }, { shown: '10:00 - 12:00' }] }],
  ]);
  expect([days, clock(row!), (row as never as Entity).entityAspect.entityState.name]).toEqual([
    choice === 'neither' ? undefined : [],
    hours,
    state,
  ]);
});

test('hours typed again as they were are no change of hers, also in summer where they stand on a winter day', async () => {
  vi.stubEnv('TZ', 'America/Montreal');
  const [start, end] = [new Date(2026, 6, 6), new Date(2026, 6, 7)];
  const ete = { start_time: '2026-07-06T00:00:00', debut: '2000-01-01T08:00:00' };
  server.rows['presence_ft'] = [stored(1, ete)];
  const [row] = await datacontext.presence_ft.getAllFtEmploye('r', { forceRemote: true, start, end });
  row!.debut = new Date(2026, 6, 6, 8);
  server.rows['presence_ft'] = [stored(1, { ...ete, note_cpe: 'à elle' })];
  const choose = vi.fn(async () => []);
  expect(await joursModifies(datacontext, { start, end, personneId: 'r', type_ft: 0 }, choose)).toEqual([
    start,
  ]);
  expect(choose).toHaveBeenCalledWith([]);
});

test('a new row stands last, beside the button that made it', async () => {
  await load(stored(1));
  const place = { personne: { id: 'r' }, type_ft: 0, periode };
  const saisie = TestBed.runInInjectionContext(() => new SaisieFt(place));
  const row = { personne_id: 'r', type_ft: 0, start_time: at('00:00') };
  for (const debut of [at('07:00'), null]) datacontext.presence_ft.create({ ...row, debut });
  saisie.load();
  expect(saisie.rows().map(({ debut }) => debut?.getHours())).toEqual([8, 7, undefined]);
});

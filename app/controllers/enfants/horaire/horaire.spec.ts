import { TestBed } from '@angular/core/testing';
import type { Entity } from '#domain/entities/index';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import type { Datacontext } from '../../../services/datacontext.ts';
import { TestServer, startApplication } from '../../../services/testing.ts';
import { type EntenteDatee, type Exception, getCalendarData, lignesPrevues } from './calendrier.ts';
import { HoraireEnfantService } from './horaireEnfantService.ts';

const lea = { id: 'l', nom: 'Roy', prenom: 'Léa', statut: 208, mf_id: 'a', bc_id: 9 };
const entente = (date: string, code: 'P' | 'R' | '', mf_id: string | null = 'a'): EntenteDatee =>
  ({
    date: `${date}T00:00:00`,
    code,
    mf_id,
    installation_id: mf_id && 5,
  }) as EntenteDatee;
const codes = [
  { id: 240, code: 'A' },
  { id: 246, code: 'V' },
];

function semaineDe<E extends Exception>(ententes: readonly EntenteDatee[], exceptions: readonly E[]) {
  const lignes = lignesPrevues({
    plage: { debut: '2026-03-02', fin: '2026-03-08' },
    enfants: [lea],
    ententes: [{ personne_id: 'l', ententes }],
    groupes: new Map([
      ['a', 'Abeilles'],
      ['b', 'Bourdons'],
    ]),
    installations: new Map([[5, 'Les Érables']]),
    installationId: 7,
  });
  return getCalendarData(lignes, exceptions, codes)[0]!;
}

const exception = (id: number, horairecode_id: number, mf_id: string, description: string | null = null) => ({
  id,
  personne_id: 'l',
  start_time: new Date(2026, 2, 3),
  horairecode_id,
  mf_id,
  installation_id: 5,
  description,
  note_employe: null,
});

test('a day shows its exception, the others what was agreed', () => {
  const ligne = semaineDe(
    [entente('2026-03-02', 'P'), entente('2026-03-03', 'P', 'b'), entente('2026-03-04', '')],
    [exception(1, 246, 'b', 'En voyage')],
  );
  expect(ligne.groupes.map(({ nom }) => nom)).toEqual(['Abeilles', 'Bourdons']);
  expect(ligne.jours.map(({ desc, ententes: [first] }) => [desc, first?.lettre, first?.noteCPE])).toEqual([
    ['Lun. le 02', 'P', ''],
    ['Mar. le 03', 'V', 'En voyage'],
    ['Mer. le 04', '', ''],
    ['Jeu. le 05', undefined, undefined],
    ['Ven. le 06', undefined, undefined],
    ['Sam. le 07', undefined, undefined],
    ['Dim. le 08', undefined, undefined],
  ]);
  expect(ligne.jours[0]!.ententes[0]!.installation).toBe('Les Érables');
});

test('who is planned in another group on a day of her own is in that group too', () => {
  const milieu_familial = { nom: 'Bourdons' };
  const { groupes, jours } = semaineDe(
    [entente('2026-03-02', 'P'), entente('2026-03-03', '')],
    [{ ...exception(1, 245, 'b'), milieu_familial }],
  );
  expect(groupes.map(({ nom }) => nom)).toEqual(['Abeilles', 'Bourdons']);
  expect(jours[1]!.ententes[0]!.groupe).toBe('Bourdons');
});

test.each([
  ['one exception holds for the whole day', [exception(1, 240, 'b')], ['A', 'A']],
  ['each has its own', [exception(1, 240, 'b'), exception(2, 246, 'a')], ['V', 'A']],
])('of two agreements of a day: %s', (_, exceptions, lettres) => {
  const { jours } = semaineDe([entente('2026-03-03', 'P', 'a'), entente('2026-03-03', 'P', 'b')], exceptions);
  expect(jours[1]!.ententes.map(({ lettre }) => lettre)).toEqual(lettres);
});

describe('a change of some days', () => {
  let server: TestServer;
  let datacontext: Datacontext;
  let service: HoraireEnfantService;
  const shown = vi.fn(async () => 'ok' as const);
  beforeEach(async () => {
    shown.mockClear();
    server = new TestServer();
    server.rows['horairecode'] = [
      ...codes.map((code) => ({ ...code, type: 2, bc_id: -1 })),
      { id: 3, code: 'X', type: 2, bc_id: 9 },
    ];
    const day = { personne_id: 'l', type: 0, mf_id: 'a', installation_id: 5 };
    server.rows['horaire'] = [
      { ...day, id: 1, start_time: '2026-03-03T00:00:00', horairecode_id: 240 },
      { ...day, id: 2, start_time: '2026-03-05T00:00:00', horairecode_id: 246 },
    ];
    datacontext = await startApplication();
    await Promise.all([datacontext.horairecode.getAll(), datacontext.horaire.getAll()]);
    service = TestBed.inject(HoraireEnfantService);
    vi.spyOn(TestBed.inject(ConfirmDialog), 'show').mockImplementation(shown);
  });
  afterEach(() => vi.unstubAllGlobals());

  const change = (code: string, fin: string) => {
    const ententes = ['P', 'P', '', 'P', ''].map((code, i) => entente(`2026-03-0${i + 2}`, code as 'P'));
    const rows = datacontext.horaire.base.getAllLocalSync();
    const { jours } = semaineDe<Entity<'horaire'>>(ententes, rows);
    return { enfant: lea, jour: jours[0]!, jours, code, fin, note: 'En voyage' };
  };
  const sent = () => server.bundles.flatMap(({ entities }) => entities);

  test('is written on the days on which the child is expected; a row that is there takes it over', async () => {
    expect(await service.save(change('V', '2026-03-06'))).toBe(true);
    expect(sent().map((row) => [row['id'], row['horairecode_id'], row['description']])).toEqual([
      [expect.any(Number), 246, 'En voyage'],
      [1, 246, 'En voyage'],
      [2, 246, 'En voyage'],
    ]);
    expect(server.posted).toEqual([]);
  });

  test('that goes beyond the loaded days is sent for those, once; a failure is told', async () => {
    expect(await service.save(change('V', '2026-03-20'))).toBe(true);
    expect(server.posted.map(({ body }) => body)).toMatchObject([
      { paramDateDebut: '2026-03-09', paramDateFin: '2026-03-20', horairecodeId: 246, note: 'En voyage' },
    ]);
    server.refuse = () => new Response(null, { status: 400 });
    const later = { ...change('V', '2026-03-20'), jours: change('V', '').jours.slice(4) };
    expect(await service.save(later)).toBe(false);
    expect(shown).toHaveBeenCalledOnce();
  });

  test('with a code that clients do not share changes nothing anywhere', async () => {
    expect(await service.save(change('X', '2026-03-20'))).toBe(false);
    expect([sent(), server.posted]).toEqual([[], []]);
  });

  test('that is refused leaves nothing pending', async () => {
    server.refuse = () => new Response(null, { status: 400 });
    await expect(service.save(change('V', '2026-03-06'))).rejects.toThrow();
    expect(datacontext.manager.hasChanges()).toBe(false);
  });

  test('takes away the exceptions of one code, or of all', async () => {
    await service.deleteHoraire(change('V', '2026-03-06'));
    expect(sent().map(({ id }) => id)).toEqual([2]);
    await service.deleteHoraire(change('', '2026-03-06'));
    expect(sent().map(({ id }) => id)).toEqual([2, 1]);
  });
});

test("a look at one group leaves the notes on the other groups' children to attendance", async () => {
  const server = new TestServer();
  const row = { type: 0, start_time: '2026-03-03T00:00:00' };
  server.rows = {
    personne: ['lea', 'zoe'].map((id) => ({ id, personne_type_id: -1 })),
    horaire: [
      { ...row, id: 1, personne_id: 'lea', note_employe: 'Part à 15 h' },
      { ...row, id: 2, personne_id: 'zoe' },
    ],
  };
  const { horaire, personne } = await startApplication();
  await Promise.all([personne.getAll(), horaire.getHoraireAujourdhui()]);
  server.rows['horaire'] = [];
  const semaine = { debut: '2026-03-02', fin: '2026-03-08' };
  await TestBed.inject(HoraireEnfantService).getAllHoraireEnfant(semaine, 'b', [{ id: 'zoe' }]);
  expect(horaire.base.getAllLocalSync().map(({ id }) => id)).toEqual([1]);
});

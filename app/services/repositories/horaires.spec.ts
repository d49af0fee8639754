import { TestBed } from '@angular/core/testing';
import { house } from '#kit/timing/house';
import type { Datacontext } from '../datacontext.ts';
import { NetworkManager } from '../networkManager.ts';
import { TestServer, startApplication } from '../testing.ts';

let server: TestServer;
let datacontext: Datacontext;

beforeEach(async () => {
  server = new TestServer();
  server.rows['horaire_periode'] = [
    { id: 1, type: 0, date_debut: '2025-01-06T00:00:00', date_fin_periode: '2025-03-29T00:00:00', bc_id: 9 },
    { id: 2, type: 1, date_debut: '2025-01-05T00:00:00', date_fin_periode: '2025-03-29T00:00:00', bc_id: 9 },
  ];
  server.rows['horairecode'] = [
    { id: 3, code: 'P', type: 0, bc_id: 9 },
    { id: 244, code: 'P', type: 2, color: '#FF3F8F5B', bc_id: -1 },
  ];
  server.rows['horaire_base'] = [
    { id: 10, horaire_periode_id: 1, cycle_horaire: 14, personne_generate_id: 'r' },
  ];
  server.rows['horaire_base_modele'] = [
    {
      id: 20,
      horaire_base_id: 10,
      semaine: 1,
      jour: 1,
      horairecode_id: 244,
      personne_id: 'r',
      installation_id: 5,
      pause_non_remu: 0.5,
      debut: '2000-01-01T07:30:00',
      fin: '2000-01-01T16:00:00',
    },
    { id: 21, horaire_base_id: 10, semaine: 2, jour: 1, horaire_base_modele_id: 20 },
  ];
  datacontext = await startApplication();
});
afterEach(() => vi.unstubAllGlobals());

const load = () =>
  Promise.all([
    datacontext.horaire_periode.getAllEmploye(),
    datacontext.horaire_base.getAll(),
    datacontext.horaire_base_modele.getAll(),
    datacontext.horairecode.getAll(),
  ]);

test('planned days made without a connection keep the order of their making', () => {
  const personne = { id: 'r', bc_id: 9, mf_id: 'm' };
  const rows = [
    datacontext.horaire.create(personne, 5, { horairecode_id: 3 }),
    datacontext.horaire.create(null, 5, { bc_id: 4 }),
    datacontext.horaire.create(null, 5, { id: 77 }),
  ];
  expect(rows).toMatchObject([
    { id: -999999, personne_id: 'r', bc_id: 9, mf_id: 'm', installation_id: 5, horairecode_id: 3 },
    { id: -999998, personne_id: null, bc_id: 4, installation_id: null },
    { id: 77 },
  ]);
});

test('a shift of a model becomes a row of its day', async () => {
  await load();
  const range = {
    start: new Date('2025-01-06T00:00:00'),
    end: new Date('2025-01-07T00:00:00'),
    installation_id: 5,
  };
  const [entry, ...others] = datacontext.horaires.getAllLocalByPeriode([{ id: 1 }, { id: 99 }], range);
  expect(others).toEqual([]);
  expect(datacontext.horaires.getAllLocalByPeriode(99, range)).toEqual([]);
  const { start_time, horaire_base_modele, backgroundColor } = entry!.horaires[0]!;
  expect(backgroundColor).toBe('#3F8F5B');
  const row = datacontext.horaires.createFromModel({
    horaire_base: entry!.horaire_base,
    horaire: { start_time: start_time!, horaire_base_modele: horaire_base_modele! },
  });
  expect(row).toMatchObject({
    personne_id: 'r',
    start_time: new Date('2025-01-06T00:00:00'),
    end_time: new Date('2025-01-07T00:00:00'),
    pause: 0.5,
    installation_id: 5,
    horaire_base_id: 10,
    horaire_periode_id: 1,
    bc_id: 9,
    type: 0,
    mod: 2,
  });
});

test('the grid of a model: its weeks and days, with the colours of their codes', async () => {
  await load();
  const grid = datacontext.horaire_base_modele.buildModeleGrid(10);
  expect(grid.hasData).toBe(true);
  expect(
    grid.weeks.map(({ days }) => days.map(({ horaire_base_modele }) => horaire_base_modele?.id)),
  ).toEqual([
    [20, undefined, undefined, undefined, undefined],
    [undefined, undefined, undefined, undefined, undefined],
  ]);
  expect(grid.weeks[0]!.days[0]).toMatchObject({ day: 1, desc: 'Lundi', backgroundColor: '#3F8F5B' });
  expect(grid.weeks[0]!.days[0]).not.toHaveProperty('color');
  expect(datacontext.horaire_base_modele.buildModeleGrid(10, true).weeks[1]!.days).toHaveLength(7);
  const empty = datacontext.horaire_base.create({ id: 1, bc_id: 9 });
  expect(empty.personne_generate_id).toBeNull();
  expect(datacontext.horaire_base_modele.buildModeleGrid(empty.id!)).toEqual({ weeks: [], hasData: false });
  expect(datacontext.horairecode.getHoraireCodeEnfant('P')!.id).toBe(244);
});

test("employees' periods, once loaded, don't stand for those of the children", async () => {
  await datacontext.horaire_periode.getAllEmploye();
  server.rows['horaire_periode'] = [
    { id: 2, type: 1, date_fin_periode: '2025-03-29T00:00:00' },
    { id: 4, type: 1, date_fin_periode: '2025-06-29T00:00:00' },
  ];
  const periodes = await datacontext.horaire_periode.getAllEnfant({ order: 'date_fin_periode desc' });
  expect(periodes.map(({ id }) => id)).toEqual([4, 2]);
});

test('surveys that ask about a date and can be answered today', async () => {
  const day = (offset: number) => new Date(new Date().setHours(24 * offset, 0, 0, 0));
  const sondage = {
    type: 2,
    dateDebut: day(10),
    dateFin: day(14),
    debut_inscription: day(0),
    fin_inscription: day(0),
  };
  server.rows['horaire_sondage'] = [
    { id: 1, ...sondage },
    { id: 2, ...sondage, type: 1 },
    { id: 3, ...sondage, fin_inscription: day(-1) },
    { id: 4, ...sondage, debut_inscription: day(1) },
  ];
  await datacontext.horaire_periode.getAllHoraireSondage();
  const ids = (date: Date) =>
    datacontext.horaire_periode.getAllHoraireSondageByDateSync(date).map(({ id }) => id);
  expect([9, 10, 14, 15].map((offset) => ids(day(offset)))).toEqual([[], [1, 2], [1, 2], []]);
  expect(datacontext.horaire_periode.getAllPortailHoraireSondageByDateSync(day(12))).toHaveLength(1);
  expect(datacontext.horaire_periode.createSondage(2)).toMatchObject({ statut: 0, type: 2, dateDebut: null });
});

test('a survey is open until the end of its last day at the house, also for parents who are far away', async () => {
  vi.setSystemTime('2026-03-03T09:00Z');
  house.zone = 'Pacific/Pago_Pago';
  try {
    const [last, before] = [2, 1].map((date) => new Date(2026, 2, date));
    const sondage = { type: 2, debut_inscription: before };
    server.rows['horaire_sondage'] = [
      { id: 1, ...sondage, fin_inscription: last },
      { id: 2, ...sondage, fin_inscription: before },
    ];
    await datacontext.horaire_periode.getAllHoraireSondage();
    expect(datacontext.horaire_periode.getAllPortailOuvertsSync().map(({ id }) => id)).toEqual([1]);
  } finally {
    delete house.zone;
    vi.useRealTimers();
  }
});

test('calls of the server: only what is given is sent, and a change that fails says why', async () => {
  const { horaires } = datacontext;
  const http = vi.spyOn(TestBed.inject(NetworkManager), 'http');
  http.mockResolvedValueOnce({
    status: 200,
    headers: new Headers(),
    data: [{ date: '2025-01-06T00:00:00' }],
  });
  const debut = new Date('2025-01-06T00:00:00');
  const [day] = (await horaires.getAllHoraireEnfantCalc({ personneId: 'l', debut, fin: debut }))!;
  expect(day!.dateVariable).toBe('2025-01-06');
  http.mockRejectedValue(new Error('no'));
  const valeurs = { horaireCodeId: 3, debut: new Date(2025, 0, 6, 7, 30), updatePersonne: false };
  await expect(horaires.updateHoraireBatch(5, valeurs)).rejects.toThrow('no');
  expect(http.mock.lastCall![0]).toMatchObject({
    url: expect.stringMatching(/api\/horaires\/update_batch$/),
    // Hours are those that the clock shows, wherever it stands.
    params: { batchId: 5, horaireCodeId: 3, debut: '2025-01-06T07:30:00', updatePersonne: false },
    timeout: 120_000,
  });
});

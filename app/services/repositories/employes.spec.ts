import { namespace } from '#domain/entities/index';
import { markDeleted } from '#kit/entities/saves';
import type { Datacontext } from '../datacontext.ts';
import { TestServer, startApplication } from '../testing.ts';

let server: TestServer;
let datacontext: Datacontext;

const day = (text: string) => new Date(`${text}T00:00:00`);

beforeEach(async () => {
  server = new TestServer();
  datacontext = await startApplication();
});
afterEach(() => vi.unstubAllGlobals());

test('availability from the cache; a link given back before its deletion was saved needs no new one', async () => {
  server.rows['educatrice'] = [
    { id: 1, personne_id: 'r', lundi: 1, lundi_debut: 'PT7H', lundi_fin: 'PT15H' },
  ];
  server.rows['dispo'] = [{ id: 4, personne_id: 'r', start_time: '2025-01-13T00:00:00', type: 1 }];
  server.rows['educatrice_installation'] = [{ personne_id: 'r', installation_id: 5 }];
  const { dispo } = datacontext;
  await dispo.getAllDispos({
    forceRemote: true,
    start: day('2025-01-06'),
    end: day('2025-01-19'),
    personneId: 'r',
  });
  const of = "$filter=personne_id eq 'r'";
  const period = `debut=2025-01-06T00:00:00&fin=2025-01-19T00:00:00`;
  expect(server.of('dispo_long_terme')).toEqual([`dispo_long_terme?${of}&${period}`]);
  expect(dispo.getAllDispoSync('r', day('2025-01-06'))).toMatchObject({
    dispo: true,
    debut: new Date(2000, 1, 1, 7),
  });
  expect(dispo.getAllDispoSync('r', day('2025-01-13')).exception!.row.id).toBe(4);
  expect(dispo.getAllDispoSync('x', day('2025-01-06')).dispo).toBe(false);

  const [link] = dispo.getAllEducatriceInstallationSync('r', 5);
  expect(dispo.getAllEducatriceInstallationSync('r', 6)).toEqual([]);
  markDeleted(link as never);
  expect(dispo.getLocalEducatriceInstallation('r', 5)).toBeNull();
  expect(dispo.createEducatriceInstallation('r', 5)).toBe(link);
  expect(datacontext.manager.hasChanges()).toBe(false);
});

test('hour banks follow pending changes of the timesheet, and count what came before the period', async () => {
  server.rows['banque'] = [{ id: 7, description: 'Temps accumulé', minimum: 0, maximum: 10 }];
  server.rows['banque_calcul'] = [{ id: 1, banque_id: 7, horairecode_id: 3, type: 1 }];
  server.rows['educatrice_banque'] = [
    { id: 1, banque_id: 7, personne_id: 'r', date_solde: '2025-01-01T00:00:00', solde: 30 },
  ];
  server.rows['presence_ft'] = [
    {
      id: 1,
      personne_id: 'r',
      horairecode_id: 3,
      statut: 1,
      start_time: '2025-01-02T00:00:00',
      debut: '2025-01-02T08:00:00',
      fin: '2025-01-02T09:00:00',
    },
  ];
  const { banque, presence_ft } = datacontext;
  await Promise.all([banque.getAllBanque(), banque.getAllBanqueCalcul(), banque.getAllEducatriceBanque()]);
  const period = { start: day('2025-01-06'), end: day('2025-01-19') };
  expect(await presence_ft.getAllFtEmploye('r', { ...period, forceRemote: true })).toEqual([]);
  const row = presence_ft.create({ personne_id: 'r', horairecode_id: 3, start_time: day('2025-01-07') });
  row.debut = new Date('2025-01-07T08:00:00');
  row.fin = new Date('2025-01-07T09:15:00');
  const [summary] = presence_ft.getAllLocalFtByBanqueSync({ id: 'r' }, period.start, period.end);
  expect(summary).toMatchObject({ maximum: 600, soldes: [{ solde: 30, total_transactions: 135, used: 75 }] });
  expect(presence_ft.getAllLocalFtByBanqueSync(null, period.start, period.end)).toEqual([]);
});

test('timesheets are opened with a row for each Tuesday', async () => {
  const { presence_ft } = datacontext;
  expect(await presence_ft.createEmpty([], 5, day('2025-09-01'), day('2025-09-14'))).toBeNull();
  expect(server.bundles).toHaveLength(0);
  await presence_ft.createEmpty([{ id: 'r' }, { id: 's' }], 5, day('2025-09-01'), day('2025-09-14'));
  const rows = server.bundles[0]!.entities.map(({ personne_id, start_time }) => [personne_id, start_time]);
  expect(rows).toEqual([
    ['r', '2025-09-02T00:00:00'],
    ['r', '2025-09-09T00:00:00'],
    ['s', '2025-09-02T00:00:00'],
    ['s', '2025-09-09T00:00:00'],
  ]);
});

test('the recall list knows who was called, and leaves out who refused this schedule or did not answer', async () => {
  const remarque = (id: number, remplacement_possible: boolean) => ({
    $type: `${namespace}.liste_rappel_detail`,
    id,
    liste_rappel_id: id === 3 ? 2 : 1,
    remplacement_possible,
  });
  server.rows['liste_rappel'] = [
    {
      id: 1,
      personne_id: 'a',
      statut_emploi_id: 1,
      liste_rappel_detail: [remarque(1, false), remarque(2, true)],
    },
    { id: 2, personne_id: 'b', statut_emploi_id: 1, liste_rappel_detail: [remarque(3, false)] },
    { id: 3, personne_id: 'c', statut_emploi_id: 1 },
    { id: 4, personne_id: 'd', statut_emploi_id: 2 },
  ];
  const appel = (personne_id: string, hour: number, statut: number, horaire_id = 50) => ({
    id: hour,
    personne_id,
    horaire_id,
    statut,
    date: `2025-01-06T${hour}:00:00`,
    date_remplacement: '2025-01-07T00:00:00',
  });
  const { Accepte, Refus, NonRejoint } = datacontext.liste_rappel.appelStatut;
  server.rows['appel_remplacement'] = [
    appel('a', 10, NonRejoint),
    appel('a', 11, Refus),
    appel('b', 12, Refus, 51),
    appel('c', 13, Refus),
    appel('c', 14, Accepte),
    { ...appel('d', 15, Refus), date_remplacement: '2025-01-08T00:00:00' },
  ];
  const { liste_rappel } = datacontext;
  const days = [day('2025-01-07'), day('2025-01-08')] as const;
  await liste_rappel.getAllAppelRemplacement(...days);
  const query = { horaireId: 50, start: days[0], end: days[1] };
  await liste_rappel.getAll({ ...query, forceRemote: true, parameters: { non_dispo: true } });
  expect(server.of('liste_rappel')).toEqual([
    'liste_rappel?$expand=liste_rappel_detail&horaireId=50&non_dispo=true',
  ]);

  const list = async (options: object) =>
    (await liste_rappel.getAll({ ...query, ...options })).map((row) => [
      row.personne_id,
      row.remplacement_possible,
      row.appel?.statut,
      row.appel_today?.statut,
    ]);
  expect(await list({ excludeNonRejoint: true })).toEqual([
    ['a', true, Refus, undefined],
    ['b', false, undefined, Refus],
    ['c', false, Accepte, undefined],
    ['d', false, undefined, undefined],
  ]);
  const called = await list({ excludeRefus: true, statut: { id: 1 } });
  expect(called.map(([personne]) => personne)).toEqual(['b', 'c']);
});

test("a child's agreements: services of a day, and others' agreements stay in the cache", async () => {
  const contrat = { date_debut: '2024-01-10T00:00:00', mf_id: 'm', installation_id: 5 };
  server.rows['milieu_familial'] = [{ id: 'm', nom: 'Papillons', statut: 208 }];
  server.rows['service'] = [{ id: 1, description: 'Matin' }];
  server.rows['contrat'] = [{ id: 1, personne_id: 'l', ...contrat }];
  server.rows['contrat_detail'] = [
    { id: 1, contrat_id: 1, semaine: 1, service_id: 1, mercredi: 1 },
    { id: 2, contrat_id: 1, semaine: 2, service_id: 1, mardi: 1 },
  ];
  await Promise.all([datacontext.milieu_familial.getAll(), datacontext.service.getAll()]);
  expect(await datacontext.contrat.getAllContrat('l')).toHaveLength(1);
  server.rows['contrat'] = [
    { id: 2, personne_id: 'n', ...contrat },
    { id: 3, personne_id: 'n', ...contrat },
  ];
  server.rows['contrat_detail'] = [
    { id: 3, contrat_id: 2, semaine: 1 },
    { id: 4, contrat_id: 3, semaine: 1, mercredi: 1 },
  ];
  await datacontext.contrat.getAllContrat('n');
  const expected = {
    code: 'P',
    groupe_id: 'm',
    groupe_nom: 'Papillons',
    installation_id: 5,
    installation_nom: '',
  };
  expect(datacontext.contrat.getAllEntenteDay(day('2024-01-10'))).toEqual([
    { personne_id: 'l', ententes: [{ service_id: 1, service_nom: 'Matin', ...expected }] },
    // Of two agreements, the one that expects the child counts.
    { personne_id: 'n', ententes: [{ service_id: null, service_nom: '', ...expected }] },
  ]);
  expect(datacontext.contrat.getAllEntenteDay(day('2024-01-09'))).toEqual([]);
  const nouveau = datacontext.contrat.createContrat('l');
  datacontext.contrat.createContratDetail({ contrat_id: nouveau.id, semaine: 1 });
  expect(nouveau.contrat_detail[0]).toMatchObject({ semaine: 1, lundi: null, mf_id: null });
});

import { TestBed } from '@angular/core/testing';
import type { Datacontext } from './datacontext.ts';
import { TestServer, startApplication } from './testing.ts';

beforeEach(() => void new TestServer());
afterEach(() => vi.unstubAllGlobals());

/** What the file of a new pupil makes by itself. */
function ententeDe({ contrat: contrats }: Datacontext, services: readonly number[]) {
  const contrat = contrats.createContrat('a');
  const periodes = services.map((service_id) =>
    Object.assign(contrats.createContratDetail({ contrat_id: contrat.id, semaine: 1 }), { service_id }),
  );
  return { contrat, periodes };
}

test('the rows of a new file come back each for itself, after another session has made its own', async () => {
  const before = await startApplication();
  const left = TestBed.runInInjectionContext(() => before.edit());
  const premiere = ententeDe(before, [1, 2, 3]);
  premiere.contrat.mf_id = 'papillons';
  before.contrat.removeContratDetail(premiere.periodes[1]!);
  ententeDe(before, [2]).contrat.mf_id = 'lucioles';
  const text = left.text()!;

  const datacontext = await startApplication();
  // Other new rows have taken the keys of then.
  datacontext.contrat.createContrat('b');
  const edition = TestBed.runInInjectionContext(() => datacontext.edit());
  const shown = ententeDe(datacontext, [1, 2, 3]).contrat;
  edition.takeOver(text);
  expect(shown.mf_id).toBe('papillons');
  const { contrat } = datacontext;
  const groupeDe = (id: number) => contrat.base.getLocalById(id)?.mf_id;
  const periodes = contrat.getAllContratDetailLocalSync();
  expect(periodes.map(({ service_id, contrat_id }) => [service_id, groupeDe(contrat_id!)])).toEqual([
    [1, 'papillons'],
    [3, 'papillons'],
    [2, 'lucioles'],
  ]);
  expect(edition.changes()).toHaveLength(5);
});

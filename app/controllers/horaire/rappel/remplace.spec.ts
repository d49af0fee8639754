import { TestBed } from '@angular/core/testing';
import { Datacontext } from '../../../services/datacontext.ts';
import { Security } from '../../../services/security.ts';
import { TestDevice } from '../../../services/testing.ts';
import { Remplace } from './remplace.ts';

afterEach(() => {
  vi.useRealTimers();
  delete window.device;
});

test('left open overnight, the list of those to replace is that of the new day', async () => {
  vi.useFakeTimers({ now: new Date(2026, 11, 31, 22) });
  new TestDevice();
  const asked: unknown[] = [];
  const horaire = {
    getAll: async ({ parameters }: { parameters: { paramDate: string } }) => asked.push(parameters.paramDate),
    getAllLocalSync: () => [],
  };
  const answered = async () => undefined;
  const datacontext = { horaire, whenReady: answered(), prime: answered, endCopies: answered };
  TestBed.configureTestingModule({
    providers: [
      { provide: Datacontext, useValue: datacontext },
      { provide: Security, useValue: { getInstallationId: () => 1 } },
    ],
  });
  TestBed.createComponent(Remplace);
  await vi.advanceTimersByTimeAsync(3 * 3600_000);
  expect(asked).toEqual(['2026-12-31', '2027-01-01']);
});

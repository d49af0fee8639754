/*
 * Checks when HorsConnexion opens the notices and when it asks about changes kept on the device.
 * The services around it are replaced by small stubs, and promises resolved by hand hold a run at
 * the point under test.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import type { MockInstance } from 'vitest';
import { Common } from '../../../common/common.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { Security } from '../../../services/security.ts';
import { Suites } from '../../../services/unsent/suites.ts';
import { Avis } from '../avis/avis.ts';
import { HorsConnexion } from './horsConnexion.ts';

const endCopies = async () => undefined;

test.each([
  ['open', 1],
  ['left meanwhile', 0],
])('the server answers slowly, and the screen is %s: notices opened %i times', async (state, times) => {
  // Left pending, it holds run() at the connection check, so the screen can be left in the middle
  // of it.
  const connection = Promise.withResolvers<boolean>();
  const avis = { start: vi.fn(), load: async () => undefined };
  const database = { isOnline: signal(true), hasLocalChanges: async () => false };
  TestBed.configureTestingModule({
    providers: [
      HorsConnexion,
      { provide: Avis, useValue: avis },
      { provide: Datacontext, useValue: { database, endCopies } },
      { provide: Suites, useValue: {} },
      { provide: Security, useValue: { hasInternetConnection: () => connection.promise } },
    ],
  });
  // Not awaited here: it can't end before the connection answers.
  const starting = TestBed.inject(HorsConnexion).start();
  // Destroys the injector, and with it the service's DestroyRef; run() must then return before it
  // reaches avis.start().
  if (state !== 'open') TestBed.resetTestingModule();
  connection.resolve(true);
  await starting;
  expect(avis.start).toHaveBeenCalledTimes(times);
});

describe('changes wait on the device', () => {
  let asked: MockInstance;
  let horsConnexion: HorsConnexion;
  beforeEach(() => {
    // Stays true even after a save, which is how these tests stand for changes the server did not
    // take.
    const database = { isOnline: signal(true), hasLocalChanges: async () => true };
    const datacontext = {
      database,
      endCopies,
      personsOfLocalChanges: async () => 'Roy Léa',
      saveLocalChanges: async () => undefined,
    };
    TestBed.configureTestingModule({
      providers: [
        HorsConnexion,
        { provide: Avis, useValue: { start: () => undefined, load: async () => undefined } },
        { provide: Datacontext, useValue: datacontext },
        { provide: Suites, useValue: { ask: async () => undefined } },
        { provide: Security, useValue: { hasInternetConnection: async () => true } },
      ],
    });
    // Stands in for the dialog; each test gives the answer the user would.
    asked = vi.spyOn(TestBed.inject(Common), 'showUibModal');
    horsConnexion = TestBed.inject(HorsConnexion);
  });

  test('a refresh does not ask again what the user has not answered yet', async () => {
    const answer = Promise.withResolvers<undefined>();
    asked.mockReturnValue(answer.promise);
    const first = horsConnexion.start();
    // The dialog is reached only after several awaits and an import, so the test waits until the
    // question is really open before it starts again.
    await vi.waitFor(() => expect(asked).toHaveBeenCalled());
    // Gets the promise of the run still in progress, and so opens no second dialog.
    const second = horsConnexion.start();
    answer.resolve(undefined);
    await Promise.all([first, second]);
    expect(asked).toHaveBeenCalledTimes(1);
  });

  test('a question that was closed leaves its names on the screen, from where it comes again', async () => {
    // No choice matches undefined, so the run goes on and publishes the names.
    asked.mockResolvedValue(undefined);
    await horsConnexion.start();
    expect(horsConnexion.personnes()).toBe('Roy Léa');
    // The first run has ended and isAnswered is still false, so the dialog opens a second time.
    await horsConnexion.askAgain();
    expect(asked).toHaveBeenCalledTimes(2);
  });

  test('what the server has just refused is not asked about again at once', async () => {
    // The save succeeds but changes remain, which sets isAnswered. The second start is a new run,
    // and it skips the question for that reason alone.
    asked.mockResolvedValue('save');
    await horsConnexion.start();
    await horsConnexion.start();
    expect(asked).toHaveBeenCalledTimes(1);
  });
});

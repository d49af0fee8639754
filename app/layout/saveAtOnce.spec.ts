import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Common } from '../common/common.ts';
import { TestServer, startApplication } from '../services/testing.ts';
import { saveAtOnce } from './saveAtOnce.ts';

afterEach(() => vi.unstubAllGlobals());

async function open() {
  const server = new TestServer();
  server.rows['personne'] = [{ id: 'a', nom: 'Roy', prenom: 'Léa', date_naissance: '2022-03-04T00:00:00' }];
  server.settings = { saveChanges: { timeout: 200, timeBeforeRetry: 10, nbTryBeforeMessage: 99 } };
  const datacontext = await startApplication();
  const dialog = vi.spyOn(TestBed.inject(Common), 'showUibModal').mockResolvedValue(undefined as never);
  const [lea] = await datacontext.personne.getAll();
  @Component({ template: '{{ lea.nom }}' })
  class Reglages {
    readonly lea = lea!;
    readonly change = saveAtOnce();
  }
  const fixture = TestBed.createComponent(Reglages);
  await fixture.whenStable();
  return { server, lea: lea!, fixture, dialog, change: fixture.componentInstance.change };
}

test('what is tapped while earlier taps are on their way is saved too', async () => {
  const { server, lea, change } = await open();
  let accepted = 0;
  const sent = () => new Set(server.bundles.map(({ saveOptions }) => saveOptions.tag)).size;
  server.refuse = () =>
    sent() > accepted ? Response.json({ Message: 'Attendez' }, { status: 503 }) : undefined;
  const first = change(() => (lea.nom = 'Cyr'));
  await vi.waitFor(() => expect(sent()).toBe(1));
  const second = change(() => (lea.prenom = 'Zoé'));
  accepted = 1;
  await first;
  await vi.waitFor(() => expect(sent()).toBe(2));
  const third = change(() => (lea.nom = 'Dubé'));
  accepted = 3;
  expect(await Promise.all([second, third])).toEqual([true, true]);
  expect(server.bundles.at(-1)!.entities).toMatchObject([{ nom: 'Dubé', prenom: 'Zoé' }]);
});

test('a value that is refused at once has been on the screen, so that its control goes back', async () => {
  const { lea, fixture, dialog, change } = await open();
  const shown: string[] = [];
  new MutationObserver((changes) =>
    shown.push(...changes.map(({ target }) => target.textContent ?? '')),
  ).observe(fixture.nativeElement, { characterData: true, subtree: true });
  expect(await change(() => (lea.nom = null))).toBe(false);
  await vi.waitFor(() => expect(dialog).toHaveBeenCalled(), 10_000);
  await fixture.whenStable();
  expect([lea.nom, fixture.nativeElement.textContent, shown.length]).toEqual(['Roy', 'Roy', 2]);
});

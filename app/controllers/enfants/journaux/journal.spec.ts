import { TestBed } from '@angular/core/testing';
import { readStored } from '#bridge/storage';
import { UnsavedText } from '#bridge/unsaved';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { Navigation } from '../../../common/navigation.ts';
import { Unsaved } from '../../../layout/unsaved.ts';
import { TestServer, startApplication } from '../../../services/testing.ts';
import { Journal } from './journal.ts';

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

/** The application at an address, with a journal of the first day. */
async function begin(path: string) {
  location.hash = `#!${path}`;
  const server = new TestServer();
  server.rows['personne'] = [{ id: 'lea', nom: 'Roy', prenom: 'Léa', personne_type_id: -1 }];
  server.rows['journal'] = [{ id: 12, personne_id: 'lea', date_journal: '2027-01-01T15:00:00', fait: 1 }];
  const datacontext = await startApplication();
  vi.spyOn(datacontext, 'prime').mockResolvedValue(undefined);
  vi.spyOn(datacontext.role_personne, 'mayChange').mockResolvedValue(true);
  return { datacontext, server };
}

test.each([
  ['makes room for those of the new day', null, 0],
  ['asks about what is not saved of its own', 'Chute, bosse au front.', 1],
])('left open overnight, a journal %s', async (_, note, questions) => {
  vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'], now: new Date(2027, 0, 1, 16) });
  const { datacontext } = await begin('/journal/12');
  const show = vi.spyOn(TestBed.inject(ConfirmDialog), 'show').mockResolvedValue('cancel');
  const navigation = TestBed.inject(Navigation);
  const fixture = TestBed.createComponent(Journal);
  const page = fixture.nativeElement as HTMLElement;
  await vi.waitFor(() => expect(page.textContent).toContain('vendredi 1er janvier'));
  expect(page.textContent).not.toContain('Vous êtes dans le journal');
  if (note) datacontext.journal.base.getLocalById(12)!.note = note;
  TestBed.tick();

  vi.setSystemTime(new Date(2027, 0, 4, 7));
  vi.advanceTimersByTime(10_000);
  await vi.waitFor(() => expect(show).toHaveBeenCalledTimes(questions));
  expect(navigation.current().path).toBe(questions ? '/journal/12' : '/journaux');
  if (!questions) return;
  // She stays with it; the next night asks nothing more.
  await vi.waitFor(() => expect(page.textContent).toContain('Vous êtes dans le journal du vendredi 1er'));
  vi.setSystemTime(new Date(2027, 0, 5, 7));
  vi.advanceTimersByTime(10_000);
  expect(show).toHaveBeenCalledOnce();
});

test('what was added to a journal before the night comes back in that journal, not behind an empty one', async () => {
  const { datacontext, server } = await begin('/journal/new-lea');
  const { base } = datacontext.journal;
  const edition = TestBed.runInInjectionContext(() => datacontext.edit());
  (await base.getById(12))!.note = 'Chute, bosse au front.';
  await new UnsavedText('app').keep(
    JSON.stringify({ path: '/journal/new-lea', changes: edition.text() }),
    readStored('module') ?? '',
  );
  edition.cancel(true);
  base.forget(12);

  server.rows['journal'] = [];
  await TestBed.inject(Unsaved).reopen();
  const fixture = TestBed.createComponent(Journal);
  const page = fixture.nativeElement as HTMLElement;
  await vi.waitFor(() => expect(page.textContent).toContain('Vous êtes dans le journal du vendredi 1er'));
  expect(page.querySelector('textarea')!.value).toBe('Chute, bosse au front.');
});

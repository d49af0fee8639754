import { Component, ErrorHandler, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Common } from '../common/common.ts';
import { type AppTitle, events } from '../common/events.ts';
import { Navigation } from '../common/navigation.ts';
import { Datacontext } from '../services/datacontext.ts';
import { type ScreenOptions, activate } from './activate.ts';
import { Progress } from './progress.ts';

const prime = vi.fn();
const handleError = vi.fn();
const settle = () => new Promise((resolve) => setTimeout(resolve));

function open(options: ScreenOptions) {
  prime.mockReset();
  handleError.mockReset();
  TestBed.configureTestingModule({
    providers: [
      { provide: Datacontext, useValue: { whenReady: Promise.resolve(), prime, endCopies: () => undefined } },
      { provide: ErrorHandler, useValue: { handleError } },
    ],
  });
  const common = TestBed.inject(Common);
  const titles: AppTitle[] = [];
  TestBed.runInInjectionContext(() => common.on(events.appTitle, (title) => titles.push(title)));
  @Component({ template: '' })
  class Screen {
    readonly activation = activate(options);
  }
  const fixture = TestBed.createComponent(Screen);
  TestBed.tick();
  return {
    common,
    titles,
    fixture,
    progress: TestBed.inject(Progress),
    ...fixture.componentInstance.activation,
  };
}

test('the title follows its signals, and the shared lists come before the own data', async () => {
  const nom = signal('Enfant');
  const load = vi.fn(() => expect(prime).toHaveBeenCalledWith(false));
  const { titles, loading, progress } = open({ title: nom, load });
  expect([titles.at(-1)?.title, loading(), progress.isRefreshing()]).toEqual(['Enfant', true, true]);
  await settle();
  expect([load.mock.calls.length, loading(), progress.isRefreshing()]).toEqual([1, false, false]);
  nom.set('Léa Tremblay');
  TestBed.tick();
  expect(titles.at(-1)?.title).toBe('Léa Tremblay');
});

test('a failed load is told, ends, and is tried again by a refresh, which asks the server anew', async () => {
  const load = vi.fn().mockRejectedValueOnce(new Error('x'));
  const { common, loading } = open({ title: '', load });
  await settle();
  expect([handleError.mock.calls.length, loading()]).toEqual([1, false]);
  common.broadcast(events.refresh);
  await settle();
  expect([load.mock.calls, prime.mock.calls]).toEqual([
    [[false], [true]],
    [[false], [true]],
  ]);
});

test('a screen that could not be loaded offers to try again, until it is loaded or left', async () => {
  const load = vi.fn().mockRejectedValueOnce(new Error('x')).mockResolvedValueOnce(1).mockRejectedValue('x');
  const { fixture, progress, reload } = open({ title: '', load });
  await settle();
  progress.retry()!();
  await settle();
  expect([load.mock.calls.length, progress.retry()]).toEqual([2, undefined]);
  await reload(true);
  progress.retry()!();
  await settle();
  // Who has asked for what is new gets nothing older.
  expect(load.mock.lastCall).toEqual([true]);
  expect(progress.retry()).toBeDefined();
  const late = reload();
  fixture.destroy();
  expect(progress.retry()).toBeUndefined();
  // What it still loads then says nothing of the next screen.
  const next = () => {};
  progress.retry.set(next);
  await late;
  expect(progress.retry()).toBe(next);
});

test('impatient taps on refresh load once more, not once each', async () => {
  const loaded = Promise.withResolvers<void>();
  const load = vi.fn(() => loaded.promise);
  const { common } = open({ title: '', load });
  for (let tap = 0; tap < 5; tap++) common.broadcast(events.refresh);
  loaded.resolve();
  await settle();
  expect(load.mock.calls).toEqual([[false], [true]]);
});

test('a second tap on save waits for nothing and does nothing', async () => {
  const saving = Promise.withResolvers<void>();
  const save = vi.fn(() => saving.promise);
  const { common } = open({ title: '', save });
  common.broadcast(events.save);
  common.broadcast(events.save);
  saving.resolve();
  await settle();
  common.broadcast(events.save);
  expect(save).toHaveBeenCalledTimes(2);
});

test('a screen that is left while it loads uncovers the page and hears no more', async () => {
  const load = vi.fn(() => new Promise(() => {}));
  const back = vi.fn();
  const { common, fixture, progress } = open({ title: '', load, back });
  await settle();
  fixture.destroy();
  common.broadcast(events.back);
  expect([progress.isRefreshing(), back.mock.calls.length]).toEqual([false, 0]);
});

test('a screen that still stands there while the next one comes leads nobody away', () => {
  const { leave } = open({ title: '' });
  const navigation = TestBed.inject(Navigation);
  navigation.go('/presence');
  leave('/enfants');
  expect(navigation.current().path).toBe('/presence');
});

test('a screen that was left loads nothing any more, and leads nobody away', async () => {
  const load = vi.fn();
  const { fixture, leave, reload } = open({ title: '', load });
  const go = vi.spyOn(TestBed.inject(Navigation), 'go').mockReturnValue();
  leave('/enfants');
  fixture.destroy();
  leave('/journaux');
  await reload();
  await settle();
  expect([go.mock.calls, load.mock.calls]).toEqual([[['/enfants']], []]);
});

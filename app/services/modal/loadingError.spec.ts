import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Modal } from '../../common/modal/modal.ts';
import { Reload } from '../unsent/reload.ts';
import { Unsent } from '../unsent/unsent.ts';
import { LoadingError } from './loadingError.ts';

afterEach(() => vi.useRealTimers());

test('the page reloads by itself, but not before its user has read what to do again', async () => {
  vi.useFakeTimers();
  const refus = signal<readonly string[]>([]);
  const reload = { obstacle: signal(null), fullReload: vi.fn() };
  TestBed.configureTestingModule({
    providers: [
      { provide: Modal, useValue: { titleId: 'titre' } },
      { provide: Unsent, useValue: { refus, dropRefus: async () => refus.set([]) } },
      { provide: Reload, useValue: reload },
    ],
  });
  const { nativeElement } = TestBed.createComponent(LoadingError);
  vi.advanceTimersByTime(30_000);
  refus.set(['Léa Tremblay, « Présent »']);
  vi.advanceTimersByTime(60_000);
  expect(reload.fullReload).not.toHaveBeenCalled();
  (nativeElement as HTMLElement).querySelector('button')!.click();
  await Promise.resolve();
  expect(reload.fullReload).toHaveBeenCalledTimes(1);
  vi.advanceTimersByTime(1000);
  expect(reload.fullReload).toHaveBeenCalledTimes(2);
});

import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Modal } from '../../common/modal/modal.ts';
import { Reload } from '../reload.ts';
import { LoadingError } from './loadingError.ts';

afterEach(() => vi.useRealTimers());

test('the page reloads by itself, but not before its user has read what to do again', () => {
  vi.useFakeTimers();
  const notSaved = signal<readonly string[]>([]);
  const reload = { obstacle: signal(null), fullReload: vi.fn() };
  TestBed.configureTestingModule({
    providers: [
      { provide: Modal, useValue: { params: { notSaved }, titleId: 'titre' } },
      { provide: Reload, useValue: reload },
    ],
  });
  const { nativeElement } = TestBed.createComponent(LoadingError);
  vi.advanceTimersByTime(30_000);
  notSaved.set(['Léa Tremblay, « Présent »']);
  vi.advanceTimersByTime(60_000);
  expect(reload.fullReload).not.toHaveBeenCalled();
  (nativeElement as HTMLElement).querySelector('button')!.click();
  expect(reload.fullReload).toHaveBeenCalledTimes(1);
  notSaved.set([]);
  vi.advanceTimersByTime(1000);
  expect(reload.fullReload).toHaveBeenCalledTimes(2);
});

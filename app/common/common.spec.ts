import { ErrorHandler } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Common } from './common.ts';
import { events } from './events.ts';

test('a handler that fails keeps nobody else from hearing', () => {
  const handleError = vi.fn();
  const heard = vi.fn();
  TestBed.configureTestingModule({ providers: [{ provide: ErrorHandler, useValue: { handleError } }] });
  const common = TestBed.inject(Common);
  const failure = new Error('x');
  TestBed.runInInjectionContext(() => {
    common.on(events.refresh, () => {
      throw failure;
    });
    common.on(events.refresh, heard);
  });
  common.broadcast(events.refresh);
  expect(heard).toHaveBeenCalledTimes(1);
  expect(handleError).toHaveBeenCalledWith(failure);
});

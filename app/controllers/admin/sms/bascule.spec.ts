import { ErrorHandler } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { bascule } from './bascule.ts';

test('a switch that the server refuses goes back, and says why', async () => {
  const handleError = vi.fn();
  TestBed.configureTestingModule({ providers: [{ provide: ErrorHandler, useValue: { handleError } }] });
  const answers = [Promise.resolve(), Promise.reject(new Error('Refusé'))];
  const { on, toggle } = TestBed.runInInjectionContext(() => bascule(() => answers.shift()!));
  await toggle();
  expect(on()).toBe(true);
  const refused = toggle();
  expect(on()).toBe(false);
  await refused;
  expect(on()).toBe(true);
  expect(handleError).toHaveBeenCalledOnce();
});

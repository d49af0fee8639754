import { TestBed } from '@angular/core/testing';
import { ErrorService } from './errorService.ts';
import { GlobalService } from './global.ts';
import { setUpShell } from './testing.ts';

test.each([
  ['the same error in a row counts once', ['a', 'a', 'b', 'a'], false, 3],
  ['after ten the user is left alone', Array.from({ length: 14 }, (_, n) => `error ${n}`), false, 10],
  ['silent errors reach the console alone', ['a', 'b'], true, 0],
])('%s', async (_, messages, silent, toasts) => {
  setUpShell({ 'api/error/getLogErrorParams': () => ({ active: true, silent, maxNbErrors: 10 }) });
  const written = vi.spyOn(console, 'error').mockReturnValue();
  const offer = vi.spyOn(TestBed.inject(GlobalService), 'offer').mockResolvedValue(false);
  const errors = TestBed.inject(ErrorService);
  await errors.getLogErrorParams();
  messages.forEach((message) => errors.processError(message));
  expect(offer).toHaveBeenCalledTimes(toasts);
  expect(written).toHaveBeenCalledTimes(messages.length);
});

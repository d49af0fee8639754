import { TestBed } from '@angular/core/testing';
import { AlertService } from './alert.ts';
import { ModalService } from './modal.ts';
import { setUpShell } from './testing.ts';

afterEach(() => vi.restoreAllMocks());

test.each([
  ['the server has a new version', 120_000, 200, 'NEW_VERSION_INSTALLED'],
  ['the page has just started', 1000, 200, 'NETWORK_UNREACHABLE'],
  ['the server does not answer', 120_000, 503, 'NETWORK_UNREACHABLE'],
])('a dialog whose file has not come, when %s', async (_, age, status, expected) => {
  setUpShell({ '': () => new Response(null, { status }) });
  vi.spyOn(performance, 'now').mockReturnValue(age);
  const told = vi.spyOn(TestBed.inject(AlertService), 'messageWithAction').mockResolvedValue(false);
  await TestBed.inject(ModalService).openFrom(() => Promise.reject(new TypeError('gone')));
  expect(told.mock.calls.map(([{ message }]) => message)).toEqual([expected]);
});

import { TestBed } from '@angular/core/testing';
import { AlertService } from './alert.ts';
import { ModalService } from './modal.ts';
import { setUpShell } from './testing.ts';

afterEach(() => vi.restoreAllMocks());

const page = () => new Response('<html>', { headers: { 'Content-Type': 'text/html' } });

test.each<[string, () => unknown, string]>([
  ['the server answers', () => ({ version: 'v2' }), 'PART_NOT_LOADED'],
  ['the server does not answer', () => new Response(null, { status: 503 }), 'NETWORK_UNREACHABLE'],
  ['a hotel answers in its place', page, 'NETWORK_UNREACHABLE'],
])('a dialog whose file has not come, when %s', async (_, answer, expected) => {
  setUpShell({ 'assets/environment.json': answer });
  const told = vi.spyOn(TestBed.inject(AlertService), 'messageWithAction').mockResolvedValue(false);
  await TestBed.inject(ModalService).openFrom(() => Promise.reject(new TypeError('gone')));
  expect(told.mock.calls.map(([{ message }]) => message)).toEqual([expected]);
});

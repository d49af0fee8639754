import { TestBed } from '@angular/core/testing';
import { Common } from '../common/common.ts';
import { Authorization } from './authorization.ts';
import { NetworkManager, type NetworkRequest } from './networkManager.ts';

const attempt = (id: number) => ({ id, code: `code ${id}`, message: 'Une tentative de connexion' });

/** The dialog is open until `close`; the server answers as told. */
function setUp(answer: (request: NetworkRequest) => unknown) {
  let close = () => {};
  const showUibModal = vi.fn(() => new Promise<void>((resolve) => (close = resolve)));
  const http = vi.fn(async (request: NetworkRequest) => ({ data: answer(request) }));
  TestBed.configureTestingModule({
    providers: [
      { provide: Common, useValue: { showUibModal } },
      { provide: NetworkManager, useValue: { http } },
    ],
  });
  const authorization = TestBed.inject(Authorization);
  const ids = () => authorization.auths().map(({ id }) => id);
  return { authorization, ids, showUibModal, http, close: () => close() };
}

test('one dialog shows every attempt once', async () => {
  const { authorization, ids, showUibModal } = setUp(() => ({}));
  void authorization.show([attempt(1), attempt(2)]);
  void authorization.show([attempt(2), attempt(3), { id: 4, code: '', message: '' }]);
  await vi.waitFor(() => expect(showUibModal).toHaveBeenCalledTimes(1));
  expect(ids()).toEqual([1, 2, 3]);
});

test('without attempts there is no dialog', async () => {
  const { authorization, showUibModal } = setUp(() => ({}));
  await authorization.show([]);
  expect(showUibModal).not.toHaveBeenCalled();
});

test.each([
  ['recorded, the attempt leaves', {}, true, []],
  ['refused, it stays', { error: 'trop tard' }, false, [1]],
])('a decision: %s', async (_, data, recorded, left) => {
  const { authorization, ids, http } = setUp(() => data);
  void authorization.show([attempt(1)]);
  expect(await authorization.decide(authorization.auths()[0], false)).toBe(recorded);
  expect(http.mock.calls[0][0].data).toEqual({ id: 1, code: 'code 1', allowed: false });
  expect(ids()).toEqual(left);
});

test('an attempt allowed on another device leaves, the others tell more', async () => {
  const { authorization } = setUp(({ params }) => [
    {
      ip_client_email_device_id: params!['id'],
      allowed: params!['id'] === 1,
      date: '2026-03-02T08:15:00',
      device: 'iPhone',
      emplacement: 'Laval',
    },
  ]);
  void authorization.show([attempt(1), attempt(2)]);
  await authorization.refresh();
  expect(authorization.auths()).toMatchObject([{ id: 2, device: 'iPhone', emplacement: 'Laval' }]);
});

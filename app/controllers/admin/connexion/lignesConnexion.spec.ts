import type { IpClient, IpClientEmail } from './connexionService.ts';
import { lignesConnexion, seuil } from './lignesConnexion.ts';

const place = (id: number, app = 'Tolvanex'): IpClient => ({
  id,
  app,
  emplacement: `Place ${id}`,
  ip: '192.0.2.1',
  allowed: false,
  current: false,
  last_access: '2026-03-05T08:00:00',
  date_added: '2026-03-01T08:00:00',
});
const visit = (ip_client_id: number, last_access: string, email = 'a@b.example'): IpClientEmail => ({
  id: ip_client_id,
  ip_client_id,
  email,
  last_access,
  date_added: last_access,
  device_count_allowed: 1,
  device_count_blocked: 2,
});
const now = new Date(2026, 2, 5, 14, 30);

test.each([
  ['today from midnight on', 0, '2026-03-05T00:00:00', '2026-03-04T23:59:00'],
  ['seven days with today', 6, '2026-02-27T00:00:00', '2026-02-26T23:59:00'],
])('a period holds %s', (_, jours, inside, outside) => {
  const emails = [visit(1, inside, 'dedans'), visit(1, outside, 'dehors')];
  const lignes = lignesConnexion(emails, [place(1)], 'Tolvanex', seuil(now, jours));
  expect(lignes.map(({ email }) => email)).toEqual(['dedans']);
});

test('one address is one row, with what its places of this application hold together', () => {
  const emails = [
    visit(1, '2026-03-05T09:00:00'),
    visit(2, '2026-03-02T09:00:00'),
    visit(3, '2026-03-05T10:00:00'),
    visit(4, '2026-03-05T11:00:00'),
  ];
  const [ligne, ...more] = lignesConnexion(
    emails,
    [place(1), place(2), place(3, 'Norvise')],
    'Tolvanex',
    null,
  );
  expect(more).toEqual([]);
  expect(ligne).toMatchObject({
    device_count_allowed: 2,
    device_count_blocked: 4,
    last_access_str: '2026-03-05 09:00',
    date_added_str: '2026-03-02 09:00',
  });
  expect(ligne!.ipClients.map(({ id }) => id)).toEqual([1, 2]);
});

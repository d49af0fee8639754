import { expect, test } from 'vitest';
import { distinctAddresses, missingIn } from './brouillon.ts';

test('one address gets one e-mail, and who has none gets none', () => {
  const contact = (id: string, email: string | null) => ({ id, name: id, email });
  const chosen = [
    contact('a', 'Lea@x.ca'),
    contact('b', 'lea@x.ca '),
    contact('c', null),
    contact('d', 'y@x.ca'),
  ];
  expect(distinctAddresses(chosen).map(({ id }) => id)).toEqual(['a', 'd']);
});

test.each([
  ['Sortie', '<p>Bonjour</p>', ''],
  ['Sortie', '', 'aucun message'],
  [' ', '<p>Bonjour</p>', 'aucun sujet'],
  ['', '', 'ni sujet ni message'],
])('what is missing in "%s", "%s"', (subject, message, expected) => {
  expect(missingIn({ subject, message })).toBe(expected);
});

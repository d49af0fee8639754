/*
 * Checks the plain functions behind the e-mail dialogs, without any component: who receives an
 * e-mail, what it lacks, how two versions merge, when two are the same and when one counts as
 * planned.
 */
import { expect, test } from 'vitest';
import { writeDateTime } from '#kit/fields/write';
import { houseTime } from '#kit/timing/house';
import { type EmailDetails, isPlanned } from '../../../services/emailService.ts';
import { distinctAddresses, isSameEmail, missingIn, withLater } from './brouillon.ts';

// Case and outer spaces do not make another address, so b falls away as a copy of a; the first one
// met is kept.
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

// Each row holds a subject, a message and the expected words. A subject of one space counts as
// none.
test.each([
  ['Sortie', '<p>Bonjour</p>', ''],
  ['Sortie', '', 'aucun message'],
  [' ', '<p>Bonjour</p>', 'aucun sujet'],
  ['', '', 'ni sujet ni message'],
])('what is missing in "%s", "%s"', (subject, message, expected) => {
  expect(missingIn({ subject, message })).toBe(expected);
});

// Only the message differs from what was sent, so only it overrides the saved version.
test('what she writes while her draft is being saved stays, beside what a colleague has written', () => {
  const sent = { subject: 'Sortie', message: 'Bonjour' };
  const saved = { ...sent, subject: 'Sortie au verger' };
  const now = { ...sent, message: 'Bonjour à tous' };
  expect(withLater(saved, sent, now)).toEqual({ subject: 'Sortie au verger', message: 'Bonjour à tous' });
});

// A missing subject and an empty one compare as equal. The partial objects hold just the fields
// that the comparison cannot do without.
test('an e-mail with one more file is another one', () => {
  const read: Partial<EmailDetails> = { date: '2027-01-04T08:00', destinataires: [], files: [] };
  const now = { ...read, files: [{ id: 1, fileName: 'Menu.pdf' }] };
  const isSame = (one: object) => isSameEmail(read as EmailDetails, one as EmailDetails);
  expect([isSame({ ...read, subject: '' }), isSame(now)]).toEqual([true, false]);
});

// Times are counted from `houseTime()`: ten seconds ahead is not yet planned, two minutes ahead
// is.
test('on a computer that is ten seconds late, an e-mail that has just left is not called planned', () => {
  const inSeconds = (seconds: number) => writeDateTime(new Date(houseTime().getTime() + seconds * 1000));
  expect([10, 120].map((seconds) => isPlanned(inSeconds(seconds)))).toEqual([false, true]);
});

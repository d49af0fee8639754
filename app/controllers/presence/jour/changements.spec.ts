/*
 * Checks how a hub message becomes a change: the number is split into row type and action, and the
 * text is parsed after its raw passages have been escaped. Unusable messages must give undefined,
 * not an exception.
 */
import { changementOf, convertTextInJson } from './changements.ts';

const message = (kind: number, json_data: string) => ({ presence_refresh_message_type_id: kind, json_data });

// In 12, the tens give 1, departures, and the last digit 2 means changed; in 23 the 3 means
// deleted.
test.each([
  ['an arrival added', 1, { type: 'presence_debuts', isDeleted: false }],
  ['a departure changed', 12, { type: 'presence_fins', isDeleted: false }],
  ['a planned day deleted', 23, { type: 'horaire', isDeleted: true }],
  ['a read mark added', 61, { type: 'presence_arrivee_depart_notification', isDeleted: false }],
])('%s', (_, kind, expected) =>
  expect(changementOf(message(kind, '{"Entity":{"id":5}}'))).toEqual({ ...expected, row: { id: 5 } }),
);

// 31 fails on its tens, 4 on its last digit.
test.each([
  ['an unknown type of row', 31, '{"Entity":{"id":5}}'],
  ['an unknown kind of change', 4, '{"Entity":{"id":5}}'],
  ['no key of the server', 1, '{"Entity":{"personne_id":"lea"}}'],
  ['no row', 1, 'null'],
  ['no JSON', 1, '{"Entity":'],
])('a message with %s says nothing', (_, kind, json) => {
  // Broken JSON is logged, which would clutter the test output.
  vi.spyOn(console, 'error').mockReturnValue();
  expect(changementOf(message(kind, json))).toBeUndefined();
});

test('raw texts between marks keep quotation marks, backslashes and line breaks', () => {
  const note = 'Elle dit "non"\\\nà demain';
  // Two marks in a row enclose an empty text, which must survive as one.
  const json = `{"Entity":{"id":5,"note":"¥¥TEXT¥¥${note}¥¥TEXT¥¥","description":"¥¥TEXT¥¥¥¥TEXT¥¥"}}`;
  expect(JSON.parse(convertTextInJson(json)).Entity).toEqual({ id: 5, note, description: '' });
});

/*
 * Pins down how sizes are rounded, which letters become plain ones and where a text is cut.
 */
import { latinize, sizeToText, trimmedText } from './texts.ts';

const units = ['octets', 'ko', 'Mo'];

// 1536 / 1024 gives 1.5 ko; in megabytes, 1536 / 1048576 is about 0.0015, which rounds to 0.
test.each([
  [0, false, '0 Bytes'],
  [1536, false, '1.5 ko'],
  [1048576, false, '1 Mo'],
  [1536, true, '0 Mo'],
])('%i bytes', (bytes, inMegabytes, expected) =>
  expect(sizeToText(bytes, units, inMegabytes)).toBe(expected),
);

test.each([
  ["Œuvre d'été", "OEuvre d'ete"],
  ['Straße', 'Straße'],
  ['ﬁn ǆ ᴀ ₐ ſ', 'fin dz A a s'],
  ['Ǿ ½ « Łódź »', 'O ½ « Lodz »'],
])('%s in plain letters', (text, expected) => expect(latinize(text)).toBe(expected));

test('a text is cut only where it is too long', () =>
  expect([trimmedText('abcdef', 6), trimmedText('abcdef', 3)]).toEqual(['abcdef', 'abc...']));

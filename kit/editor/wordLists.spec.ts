import { withLists } from './wordLists.ts';

/** As Word puts it on the clipboard. */
const item = (mark: string, text: string, level = 1, list = 'l0') =>
  `<p class=MsoListParagraph style='text-indent:-18.0pt;mso-list:${list} level${level} lfo1'><![if !supportLists]><span
style='font-family:Symbol'><span style='mso-list:Ignore'>${mark}<span style='font:7.0pt "Times New Roman"'>&nbsp;&nbsp;
</span></span></span><![endif]>${text}</p>`;

test.each([
  ['bullets', [item('·', 'Bottes'), item('·', 'Tuque')], '<ul><li>Bottes</li><li>Tuque</li></ul>'],
  [
    'levels',
    [item('1.', 'Lundi'), item('a.', 'Parc', 2), item('o', 'Eau', 3), item('2.', 'Mardi')],
    '<ol type="1"><li>Lundi</li><ol type="a"><li>Parc</li><ul><li>Eau</li></ul></ol><li>Mardi</li></ol>',
  ],
  [
    'a list that goes on after a paragraph',
    [item('1)', 'Lundi'), '<p>Congé</p>', item('2)', 'Mercredi'), item('·', 'Repas', 1, 'l1')],
    '<ol type="1"><li>Lundi</li></ol><p>Congé</p><ol type="1" start="2"><li>Mercredi</li></ol><ul><li>Repas</li></ul>',
  ],
  ['the middle of a list', [item('c)', 'Parc', 2)], '<ol type="a" start="3"><li>Parc</li></ol>'],
])('what is pasted from Word keeps its lists: %s', (_, lines, expected) => {
  const text = withLists(
    `<html><body><!--StartFragment-->${lines.join('\n')}<!--EndFragment--></body></html>`,
  );
  const plain = text.replace(/<!--.*?-->|<span[^>]*>|<\/span>|\n/g, '');
  expect(plain).toBe(expected);
});

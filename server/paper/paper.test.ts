import assert from 'node:assert/strict';
import { test } from 'node:test';
import { inflateSync } from 'node:zlib';
import { canvas } from '../demo/figures/png.ts';
import { signature } from '../demo/figures/signature.ts';
import { Paper } from './paper.ts';
import { linesOf, newPdf } from './pdf.ts';

/** What the file draws, page by page. */
function pagesIn(pdf: Buffer): string[] {
  const text = pdf.toString('latin1');
  return [...text.matchAll(/\/FlateDecode[^]*?stream\r?\n([^]*?)\r?\nendstream/g)]
    .map(([, content]) => inflateSync(Buffer.from(content!, 'latin1')).toString('latin1'))
    .filter((content) => content.includes('BT'));
}

/** How far above the foot of its page each line stands, in inches, page by page. */
const heightsIn = (pdf: Buffer): number[][] =>
  pagesIn(pdf).map((page) => [...page.matchAll(/[\d.]+ ([-\d.]+) Td/g)].map(([, y]) => Number(y) / 72));

test('a text longer than a page goes on with the next one, and the foot of each says which it is', () => {
  const text = Array.from({ length: 100 }, (_, i) => `Ligne ${i}`).join('\n');
  const pages = heightsIn(
    new Paper().title('Événement', 'Léa Roy').heading('Description').text(text).bytes(),
  );
  const feet = pages.map((heights) => heights.filter((height) => height < 0.7).length);
  assert.deepEqual(feet, [2, 2, 2]);
  assert.equal(pages.flat().length, 3 + 100 + 6);
});

test('a heading goes to the next page with the text below it', () => {
  const paper = new Paper().title('Rapport').text('\n'.repeat(43)).heading('Soins').text('a\nb\nc\nd\ne');
  assert.deepEqual(
    heightsIn(paper.bytes()).map((heights) => heights.length),
    [1 + 2, 6 + 2],
  );
});

test('a table that goes on with the next page says there again what it is about', () => {
  const pages = heightsIn(
    new Paper()
      .title('Horaire')
      .heading('Semaine 1')
      .table(
        ['Enfant'],
        Array.from({ length: 60 }, () => ['Léa']),
      )
      .bytes(),
  );
  const atTop = pages.map((heights) => heights.some((height) => Math.abs(height - 10.2) < 0.01));
  assert.deepEqual(atTop, [false, true]);
});

test('lines break between words and after hyphens of names, and only long words within', () => {
  const pdf = newPdf();
  const broken = (text: string) => linesOf(pdf, text, 12, 1);
  assert.deepEqual(broken('Marie-Anne Élisabeth'), ['Marie-Anne', 'Élisabeth']);
  assert.deepEqual(broken('Anne-Sophie-Clémentine'), ['Anne-Sophie-', 'Clémentine']);
  assert.deepEqual(broken('le 2026-12-31\nà midi'), ['le 2026-12-31', 'à midi']);
  assert.equal(broken('Donaudampfschifffahrt').join(''), 'Donaudampfschifffahrt');
  assert.ok(broken('Donaudampfschifffahrt').length > 1);
});

test('a signature keeps its proportions, whatever it was drawn on', () => {
  const image = signature({ random: () => 0.5 });
  const [page] = pagesIn(new Paper().title('Fiche').pictures([image], 2.4, 0.6).bytes());
  const [, width, height] = /([\d.]+) 0 0 ([\d.]+) [\d.]+ [\d.]+ cm/.exec(page!)!.map(Number);
  assert.equal(Math.round((width! / height!) * 10) / 10, 3);
});

test('a picture of a few kilobytes and millions of pixels is not unpacked, and the paper is drawn without it', () => {
  const huge = canvas(3000, new Uint8Array(3000 * 3000 * 4)).toString('base64');
  const [page] = pagesIn(
    new Paper()
      .title('Fiche')
      .pictures([`data:image/png;base64,${huge}`], 2, 1)
      .bytes(),
  );
  assert.doesNotMatch(page!, / Do\b/);
});

test('a paper that is drawn in a thread of its own is the same, and holds up nobody meanwhile', async () => {
  const paper = new Paper().title('Fiche', 'Łucja').pictures([signature({ random: () => 0.5 })], 2.4, 0.6);
  let isFree = false;
  setImmediate(() => (isFree = true));
  const pdf = await paper.printed();
  assert.ok(isFree);
  assert.deepEqual(pagesIn(pdf), pagesIn(paper.bytes()));
});

test('a paper that cannot be drawn holds up none that comes after it', async () => {
  await assert.rejects(new Paper().title(null as unknown as string).printed());
  assert.equal(pagesIn(await new Paper().title('Fiche').printed()).length, 1);
});

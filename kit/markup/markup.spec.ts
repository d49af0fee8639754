import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { html, lines } from './markup.ts';
import { sanitize } from './sanitize.ts';
import { ShowMarkup } from './show.ts';

test('values put into markup stay text; markup put into markup stays markup', () => {
  const nom = `<img src=x onerror="alert('x')"> & l'Œuvre`;
  expect(html`<b title="${nom}">${nom}</b>`.markup).not.toContain('<img');
  const items = ['a<b', 'c'].map((item) => html`<li>${item}</li>`);
  expect(html`<i>${items}</i>${null}${0}`.markup).toBe('<i><li>a&lt;b</li><li>c</li></i>0');
});

test('no line of a French text begins with a colon or with the end of « »', () => {
  const expected = 'Touchez «\u00a0Ajouter\u00a0»\u00a0: à 10:30';
  expect(lines('Touchez « Ajouter » : à 10:30').markup).toBe(expected);
  expect(html`Touchez « ${'Ajouter'} » : à 10:30`.markup).toBe(expected);
});

test.each([
  ['scripts', '<p>a</p><script>alert(1)</script>', '<p>a</p>'],
  ['handlers', '<b onclick="alert(1)">a</b>', '<b>a</b>'],
  ['script addresses', '<a href="javascript:alert(1)">a</a>', '<a>a</a>'],
  [
    'styles that cover the page',
    '<p style="position: fixed; color: red;">a</p>',
    '<p style="color: red;">a</p>',
  ],
  ['images loaded by styles', '<p style="list-style-image: url(//x.example/a)">a</p>', '<p style="">a</p>'],
  ['links into our own page', '<a href="https://a.example/">a</a>', 'target="_blank"'],
])('the sanitiser takes care of %s', (_, given, expected) =>
  expect(sanitize(given).markup).toContain(expected),
);

test('an element shows plain text with its line breaks, and markup as markup', async () => {
  @Component({ imports: [ShowMarkup], template: '<p [markup]="text"></p><p [markup]="rich"></p>' })
  class Host {
    readonly text = '1 < 2\nfin';
    readonly rich = lines(html`<b>gras</b>`);
  }
  const fixture = TestBed.createComponent(Host);
  await fixture.whenStable();
  const [plain, rich] = fixture.nativeElement.querySelectorAll('p') as NodeListOf<HTMLElement>;
  expect(plain.innerHTML).toBe('1 &lt; 2<br>fin');
  expect(rich.querySelector('b')?.textContent).toBe('gras');
});

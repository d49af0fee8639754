import { TestBed } from '@angular/core/testing';
import { ChoixPersonne } from './choixPersonne.ts';

test.each([
  ['a name written out in full', 'tremblay lea', 'lea'],
  ['one on its way', 'Tremblay L', null],
  ['one that two children bear', 'Roy Tom', null],
])('%s chooses her, or nobody', async (_, text, expected) => {
  const personnes = [
    { id: 'eve', nomcomplet: 'Roy Ève' },
    { id: 'lea', nomcomplet: 'Tremblay Léa' },
    { id: 'tom', nomcomplet: 'Roy Tom' },
    { id: 'autre tom', nomcomplet: 'Roy Tom' },
  ];
  const fixture = TestBed.createComponent(ChoixPersonne);
  for (const [name, input] of Object.entries({ personnes, selected: 'eve' }))
    fixture.componentRef.setInput(name, input);
  await fixture.whenStable();
  const entry = (fixture.nativeElement as HTMLElement).querySelector('input')!;
  entry.value = text;
  entry.dispatchEvent(new Event('input'));
  await vi.waitFor(() => expect(fixture.componentInstance.selected()).toBe(expected));
  expect(entry.value).toBe(text);
});

test('who has left is still named where she was chosen', async () => {
  const fixture = TestBed.createComponent(ChoixPersonne);
  const inputs = { personnes: [], selected: 'partie', known: 'Roy Ana' };
  for (const [name, input] of Object.entries(inputs)) fixture.componentRef.setInput(name, input);
  await fixture.whenStable();
  const entry = (fixture.nativeElement as HTMLElement).querySelector('input')!;
  expect(entry.value).toBe('Roy Ana');
  fixture.componentRef.setInput('selected', null);
  await fixture.whenStable();
  expect(entry.value).toBe('');
});

import { Component, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { colourName, inkOn, isTooLight } from './colour.ts';
import { ColourPicker } from './colourPicker.ts';

@Component({ imports: [ColourPicker], template: '<app-colour-picker [(selected)]="couleur" />' })
class Fiche {
  readonly couleur = signal<string | null>('#FF51b749');
}

test('a person takes a colour from the palette; white takes it away', async () => {
  const fixture = TestBed.createComponent(Fiche);
  await fixture.whenStable();
  const marked = () => fixture.nativeElement.querySelector('.selected')?.id;
  const pick = async (colour: string) => {
    (fixture.nativeElement.querySelector(`[id="ColorPickerChildPhoto${colour}"]`) as HTMLElement).click();
    await fixture.whenStable();
  };
  expect(marked()).toBe('ColorPickerChildPhoto#51b749');
  await pick('#7bd148');
  expect([fixture.componentInstance.couleur(), marked()]).toEqual([
    '#FF7bd148',
    'ColorPickerChildPhoto#7bd148',
  ]);
  await pick('#ffffff');
  expect([fixture.componentInstance.couleur(), marked()]).toEqual([null, 'ColorPickerChildPhoto#ffffff']);
});

test('colours have names, and the text on them can be read', () => {
  const names = ['#ffffff', '#000000', '#dc2127', '#5484ed', '#7ae7bf', '#117864', '#979a9a'].map(colourName);
  expect(names).toEqual(['blanc', 'noir', 'rouge', 'bleu', 'vert pâle', 'turquoise foncé', 'gris moyen']);
  expect(['#ffffff', '#ffe000', '#7bd148', '#1d6b35'].map(isTooLight)).toEqual([true, true, true, false]);
});

test('letters keep their colour where it can be read', () => {
  const inks = [
    ['#5c6f8f', '#ffffff'],
    ['#3f8f5b', '#ffffff'],
    ['#112233', '#000000'],
    ['#91d050', undefined],
  ] as const;
  expect(inks.map(([ground, wanted]) => inkOn(ground, wanted))).toEqual([
    '#ffffff',
    '#000000',
    '#ffffff',
    '#000000',
  ]);
});

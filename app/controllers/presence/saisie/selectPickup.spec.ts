import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Modals } from '../../../common/modal/open.ts';
import { isAutorise } from './ramassage.ts';
import { SelectPickup } from './selectPickup.ts';

const [mère, tante] = [-106, -113];

test.each([
  ['ticked in the file', tante, true, [true, null], true],
  ['taken back', tante, false, [false], false],
  ['never ticked, where another one is', tante, null, [null, true], false],
  ['a parent who was never ticked', mère, null, [null, true], undefined],
  ['a parent from whom it was taken back', mère, false, [false, true], false],
  ['a file that says it of nobody', tante, null, [null, null], undefined],
])('who may fetch the child: %s', (_, type, aut_venir_chercher, all, expected) => {
  const contacts = all.map((aut_venir_chercher) => ({ aut_venir_chercher, type }));
  expect(isAutorise({ aut_venir_chercher, type }, contacts)).toBe(expected);
});

test('nobody leaves unasked with a person whom the file does not authorise', async () => {
  const liens = signal([{ id: 'père', type: -107, nom: 'Luc Roy', lien: 'Père', autorise: false }]);
  const pickup = TestBed.inject(Modals).open(SelectPickup, { liens });
  const tap = async (name: string) => {
    TestBed.tick();
    const buttons = [...document.querySelectorAll<HTMLElement>('.cdk-overlay-container button')];
    buttons.findLast(({ textContent }) => textContent.includes(name))!.click();
    await Promise.resolve();
  };
  await tap('Luc Roy');
  await tap('Non');
  await vi.waitFor(() => expect(TestBed.inject(Modals).opened()).toHaveLength(1));
  await tap('Luc Roy');
  await tap('Oui');
  expect(await pickup).toEqual({ personne_pickup_id: 'père', personne_pickup_type_id: -107 });
});

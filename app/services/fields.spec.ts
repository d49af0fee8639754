import { Component, type Signal, input } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import type { Entity } from '#domain/entities/index';
import { ProblemsOf } from '#kit/entities/problemsOf';
import { Field } from '#kit/fields/field';
import { Common } from '../common/common.ts';
import { TestServer, startApplication } from './testing.ts';

@Component({
  imports: [Field, ProblemsOf],
  template: `
    <app-field kind="text" label="Nom" [(value)]="enfant().nom" [problemsOf]="[enfant(), 'nom']" />
    <app-field kind="date" label="Naissance" [(value)]="enfant().date_naissance" />
  `,
})
class Fiche {
  readonly enfant = input.required<Entity<'personne'>>();
}

test('fields of an entity follow it, say what is wrong with it, and stop a save that would lose a text', async () => {
  const server = new TestServer();
  server.rows['personne'] = [{ id: 'a', nom: 'Roy', prenom: 'Léa', date_naissance: '2022-03-04T00:00:00' }];
  const datacontext = await startApplication();
  const told = vi.fn();
  vi.spyOn(TestBed.inject(Common), 'showUibModal').mockImplementation(async (_, refusals) => {
    told((refusals as unknown as Signal<unknown>)());
    return undefined;
  });
  const [enfant] = await datacontext.personne.getAll();
  const fixture = TestBed.createComponent(Fiche);
  fixture.componentRef.setInput('enfant', enfant);
  await fixture.whenStable();
  const [nom, naissance] = fixture.nativeElement.querySelectorAll('input') as HTMLInputElement[];
  const write = async (entry: HTMLInputElement, text: string) => {
    entry.value = text;
    entry.dispatchEvent(new Event('input'));
    entry.dispatchEvent(new Event('blur'));
    await fixture.whenStable();
  };

  enfant!.nom = 'Côté';
  await fixture.whenStable();
  expect(nom!.value).toBe('Côté');
  await write(nom!, '');
  expect(fixture.nativeElement.textContent).toContain('Ce champ est obligatoire');

  await write(nom!, 'Cyr');
  await write(naissance!, 'hier');
  expect(await datacontext.save()).toBe(false);
  await vi.waitFor(() => expect(told).toHaveBeenCalled());
  expect(told.mock.calls[0]![0]).toMatchObject([{ propertyLabel: 'Naissance', value: 'hier' }]);

  datacontext.cancel(true);
  await fixture.whenStable();
  expect([nom!.value, naissance!.value]).toEqual(['Roy', '2022-03-04']);
  vi.unstubAllGlobals();
});

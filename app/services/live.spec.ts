import { Component, input } from '@angular/core';
import { type ComponentFixture, TestBed } from '@angular/core/testing';
import type { Entity } from '#domain/entities/index';
import { live } from '#kit/entities/live';
import { markDeleted } from '#kit/entities/saves';
import type { Datacontext } from './datacontext.ts';
import { TestServer, startApplication } from './testing.ts';

/** A card gets the same entity again and again; only what it reads can refresh it. */
@Component({
  selector: 'app-carte',
  template: `{{ personne().nomcomplet }} ({{ personne().milieu_familial?.nom }}),
    {{ personne().presence_debuts.length }} arrivée(s) {{ personne().documentPhoto?.photo }}`,
})
class Carte {
  readonly personne = input.required<Entity<'personne'>>();
}

let server: TestServer;
let datacontext: Datacontext;
beforeEach(async () => {
  server = new TestServer();
  server.rows['milieu_familial'] = [
    { id: 'g1', nom: 'Lapins' },
    { id: 'g2', nom: 'Renards' },
  ];
  server.rows['personne'] = [
    { id: 'a', nom: 'Roy', prenom: 'Léa', mf_id: 'g1', personne_type_id: -1, statut: 208 },
    { id: 'b', nom: 'Cyr', prenom: 'Zoé', mf_id: 'g2', personne_type_id: -1, statut: 208 },
  ];
  datacontext = await startApplication();
  await Promise.all([datacontext.milieu_familial.getAll(), datacontext.personne.getAll()]);
});
afterEach(() => vi.unstubAllGlobals());

const text = async (fixture: ComponentFixture<unknown>) => {
  await fixture.whenStable();
  return (fixture.nativeElement as HTMLElement).textContent!.replace(/\s+/g, ' ').trim();
};

test('a card follows its person, her group, her arrivals and her photo', async () => {
  const lea = datacontext.personne.getLocalById('a')!;
  const fixture = TestBed.createComponent(Carte);
  fixture.componentRef.setInput('personne', lea);
  expect(await text(fixture)).toBe('Roy Léa (Lapins), 0 arrivée(s)');
  lea.nom = 'Roy-Cyr';
  expect(await text(fixture)).toContain('Roy-Cyr Léa');
  lea.milieu_familial!.nom = 'Lièvres';
  expect(await text(fixture)).toContain('(Lièvres)');
  lea.mf_id = 'g2';
  expect(await text(fixture)).toContain('(Renards)');
  const arrivee = datacontext.presence_debuts.create({ personne_id: 'a' });
  expect(await text(fixture)).toContain('1 arrivée(s)');
  arrivee.personne_id = 'b';
  expect(await text(fixture)).toContain('0 arrivée(s)');
  lea.documentPhoto = { photo: 'portrait' };
  expect(await text(fixture)).toContain('portrait');
  datacontext.cancel();
  expect(await text(fixture)).toContain('Roy Léa (Lapins)');
});

test('a list follows what comes, goes and changes, at once and only then', () => {
  let readings = 0;
  const enfants = TestBed.runInInjectionContext(() =>
    live(() => {
      readings++;
      return datacontext.personne.getAllEnfantSync().map(({ prenom }) => prenom);
    }),
  );
  expect(enfants()).toEqual(['Zoé', 'Léa']);
  datacontext.allergie.create();
  enfants();
  expect(readings).toBe(1);
  const [zoe] = datacontext.personne.getAllEnfantSync();
  zoe!.statut = 209;
  expect(enfants()).toEqual(['Léa']);
  datacontext.cancel();
  expect(enfants()).toEqual(['Zoé', 'Léa']);
  datacontext.personne.remove(zoe!);
  expect(enfants()).toEqual(['Léa']);
});

test('a list that looks into related rows follows them too', () => {
  const lapins = live(() =>
    datacontext.personne.getAllLocalSync({ predicate: { milieu_familial: { nom: 'Lapins' } } }),
  );
  expect(lapins()).toHaveLength(1);
  datacontext.milieu_familial.getLocalById('g2')!.nom = 'Lapins';
  expect(lapins()).toHaveLength(2);
});

test('a row leaves the list of its owner when it is deleted or gone on the server, and comes back once', async () => {
  const rules = [1, 2].map((id) => ({ id, banque_id: 7, type: id }));
  server.rows['banque'] = [{ id: 7, description: 'Temps accumulé' }];
  server.rows['banque_calcul'] = rules;
  const { banque } = datacontext;
  const [[bank], [first]] = await Promise.all([banque.getAllBanque(), banque.getAllBanqueCalcul()]);
  const list = live(() => bank!.banque_calcul.map(({ id }) => id));
  expect(list()).toEqual([1, 2]);
  markDeleted(first as never);
  expect(list()).toEqual([2]);
  datacontext.cancel();
  expect(list().sort()).toEqual([1, 2]);
  server.rows['banque_calcul'] = rules.slice(1);
  await banque.getAllBanqueCalcul({ forceRemote: true });
  expect(list()).toEqual([2]);
});

test('what is read again refreshes a list only where the server tells something new', async () => {
  const [lea] = server.rows['personne'] as Record<string, unknown>[];
  lea!['date_embauche'] = '2026-08-31T00:00:00';
  const reload = () => datacontext.personne.getAll({ forceRemote: true });
  await reload();
  let readings = 0;
  const enfants = TestBed.runInInjectionContext(() =>
    live(() => {
      readings++;
      return datacontext.personne.getAllEnfantSync().map((enfant) => enfant.date_embauche?.getDate());
    }),
  );
  expect(enfants()).toEqual([undefined, 31]);
  expect(await reload()).toHaveLength(2);
  expect(enfants() && readings).toBe(1);
  lea!['date_embauche'] = '2026-09-01T00:00:00';
  await reload();
  expect(enfants()).toEqual([undefined, 1]);
});

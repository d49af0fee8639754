import { NgComponentOutlet } from '@angular/common';
import { Component, type Type, input, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import type { Datacontext } from '../../../services/datacontext.ts';
import { TestServer, startApplication } from '../../../services/testing.ts';
import { DossierUtilisateur } from './dossier.ts';
import { Notifications } from './notifications.ts';
import { Roles } from './roles.ts';

let server: TestServer;
let datacontext: Datacontext;

beforeEach(async () => {
  server = new TestServer();
  server.rows['role'] = [
    { id: 19, description: 'Feuilles de temps' },
    { id: 20, description: 'De tous les employés', role_id: 19 },
  ];
  server.rows['role_personne'] = [
    { role_id: 19, personne_id: 'rose' },
    { role_id: 20, personne_id: 'rose' },
  ];
  server.rows['rappel'] = [{ id: 1, description: 'Anniversaire' }];
  server.rows['rappel_bc'] = [
    { rappel_id: 1, statut: 2 },
    { rappel_id: 21, statut: 1 },
  ];
  datacontext = await startApplication();
  await Promise.all([
    datacontext.role.base.getAll(),
    datacontext.role_personne.refreshAll(),
    datacontext.rappel.getAll(),
    datacontext.dispo.getAllEducatriceInstallation(),
  ]);
});
afterEach(() => vi.unstubAllGlobals());

/** A file that shows one section. */
@Component({
  selector: 'app-essai',
  template: '<ng-container *ngComponentOutlet="section()" />',
  providers: [
    {
      provide: DossierUtilisateur,
      useFactory: () => ({ id: 'rose', hasAdmin: signal(false), cancels: signal(0) }),
    },
  ],
  imports: [NgComponentOutlet],
})
class Essai {
  readonly section = input.required<Type<unknown>>();
}

async function open(section: Type<unknown>) {
  const fixture = TestBed.createComponent(Essai);
  fixture.componentRef.setInput('section', section);
  await fixture.whenStable();
  const page = fixture.nativeElement as HTMLElement;
  const boxes = () => [...page.querySelectorAll<HTMLInputElement>('input[type=checkbox]')];
  return {
    ticked: () => boxes().map(({ checked }) => checked),
    async tap(label: string) {
      boxes()
        .find(({ labels }) => labels![0]!.textContent.trim() === label)!
        .click();
      await fixture.whenStable();
    },
  };
}

test('a role that is taken away takes its permissions along, and comes back without them', async () => {
  const roles = await open(Roles);
  expect(roles.ticked()).toEqual([true, true]);
  await roles.tap('Feuilles de temps');
  expect(roles.ticked()).toEqual([false, false]);
  await roles.tap('Feuilles de temps');
  expect(roles.ticked()).toEqual([true, false]);
  await datacontext.save();
  const sent = server.bundles.flatMap(({ entities }) =>
    entities.map(({ role_id, entityAspect }) => [role_id, entityAspect.entityState]),
  );
  expect(sent).toEqual([[20, 'Deleted']]);
});

test('leave requests are told of by installation', async () => {
  const notifications = await open(Notifications);
  // Without any installation the mark stands ready for those to come.
  expect(notifications.ticked()).toEqual([false, true]);
  const lien = datacontext.dispo.createEducatriceInstallation('rose', 1);
  lien.demande_conge = true;
  await notifications.tap('Demandes de congés');
  expect(lien.demande_conge).toBe(false);
  await notifications.tap('Anniversaire');
  expect(notifications.ticked()).toEqual([true, false]);
});

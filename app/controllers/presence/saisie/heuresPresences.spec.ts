import { CUSTOM_ELEMENTS_SCHEMA, signal } from '@angular/core';
import { DialogRef } from '@angular/cdk/dialog';
import { TestBed } from '@angular/core/testing';
import { Subject } from 'rxjs';
import { Modal } from '../../../common/modal/modal.ts';
import { Database } from '../../../services/database.ts';
import { DeclarationSante } from '../carte/declaration.ts';
import type { Pointage } from '../jour/etat.ts';
import { HeuresPresences } from './heuresPresences.ts';

const at = (time: string) => new Date(`2026-03-02T${time}`);

async function open(canEdit: boolean) {
  const pointages = signal(
    [
      ['Debut', '08:00'],
      ['Fin', '12:00'],
      ['Debut', '13:00'],
    ].map(([typePresence, time]) => ({ typePresence, dateHeure: at(time!), punch: {} }) as Pointage),
  );
  const heures = {
    canEdit: () => canEdit,
    getLastBoardPresence: async () => null,
    change: async (_: unknown, { punch }: Pointage, dateHeure: Date) =>
      pointages.update((all) => all.map((one) => (one.punch === punch ? { ...one, dateHeure } : one))),
  };
  const jour = {
    isSchool: () => true,
    options: () => ({}),
    droits: () => ({}),
    etat: () => ({ presenceDebutsFins: pointages() }),
  };
  const personne = { personne_type_id: -1, prenom: 'Léa', nom: 'Roy' };
  TestBed.configureTestingModule({
    providers: [
      { provide: Modal, useValue: new Modal({ personne, jour, heures }, () => undefined) },
      { provide: DialogRef, useValue: { keydownEvents: new Subject() } },
      { provide: Database, useValue: { isOnline: () => false } },
    ],
  }).overrideComponent(HeuresPresences, {
    remove: { imports: [DeclarationSante] },
    add: { schemas: [CUSTOM_ELEMENTS_SCHEMA] },
  });
  const fixture = TestBed.createComponent(HeuresPresences);
  await fixture.whenStable();
  const page = fixture.nativeElement as HTMLElement;
  const type = async (row: number, text: string) => {
    const field = page.querySelectorAll('input')[row]!;
    field.value = text;
    field.dispatchEvent(new Event('input'));
    field.dispatchEvent(new Event('blur'));
    await fixture.whenStable();
  };
  return { page, type, hours: () => pointages().map(({ dateHeure }) => dateHeure!.getHours()) };
}

test('a departure that the next arrival stood against follows once that one is corrected', async () => {
  const { page, type, hours } = await open(true);
  await type(1, '14:00');
  expect(page.textContent).toContain("Le départ doit précéder l'arrivée suivante.");
  expect(hours()).toEqual([8, 12, 13]);
  await type(2, '15:00');
  expect(hours()).toEqual([8, 14, 15]);
  expect(page.textContent).not.toContain('doit');
});

test('who may not correct hours reads who can', async () => {
  const { page } = await open(false);
  expect(page.textContent).toContain('Modifier les heures des enfants');
});

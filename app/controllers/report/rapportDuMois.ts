/*
 * Draws the report that belongs to the current route's name, for the period given by moisEnCours,
 * and shows it in a frame. The frame receives a function rather than a document: it calls the one
 * held by `find`, and calls again when that signal holds a new one. Each drawing adds an object
 * URL to `addresses`.
 */
import { Component, DestroyRef, inject, signal, untracked } from '@angular/core';
import { today } from '#kit/timing/house';
import { Navigation } from '../../common/navigation.ts';
import { activate } from '../../layout/activate.ts';
import { ReportFrame } from './reportFrame.ts';
import { moisEnCours } from './moisEnCours.ts';
import { ReportService } from './service/reportService.ts';

/**
 * The keys are route names. The lookup in `shown` asserts that an entry exists, so a route that
 * leads here needs one.
 */
const reports: Readonly<Record<string, { readonly title: string; readonly report: string }>> = {
  cumul: { title: 'Cumulatif des heures', report: 'CumulatifPourEmploye.trdx' },
  liste_remplacement: { title: 'Liste des remplacements', report: 'RemplacementEmploye.trdx' },
};

/** A report of all employees on the current month. */
@Component({
  selector: 'app-rapport-du-mois',
  template: `<app-report-frame [title]="shown.title" [find]="find()" />`,
  styles: ':host { display: block; height: 100%; }',
  imports: [ReportFrame],
})
export class RapportDuMois {
  private readonly reportService = inject(ReportService);
  private readonly addresses = new Set<string>();
  protected readonly shown = reports[untracked(inject(Navigation).current).route.name]!;
  protected readonly find = signal(() => this.draw());

  constructor() {
    activate({
      title: this.shown.title,
      autosave: true,
      // The frame loads by itself the first time, so this acts on a forced reload alone. The arrow
      // must be a new one: setting the same function again would not change the signal, and
      // nothing would be redrawn.
      load: (forceRemote) => forceRemote && this.find.set(() => this.draw()),
    });
    // An object URL holds its blob in memory until it is revoked, and the frame may still be
    // showing one before this point.
    inject(DestroyRef).onDestroy(() => this.addresses.forEach((address) => URL.revokeObjectURL(address)));
  }

  /**
   * A failed render is not caught here: the rejection reaches the frame's resource, which then
   * offers to try again.
   */
  private async draw(): Promise<string> {
    const parameters = { personneIds: ['all'], ...moisEnCours(today()) };
    const address = URL.createObjectURL(await this.reportService.render(this.shown.report, parameters));
    this.addresses.add(address);
    return address;
  }
}

import { Component, inject, input } from '@angular/core';
import type { Entity } from '#domain/entities/index';
import { Dossier } from './dossier.ts';

/** Whose reports a screen shows. The name of a home daycare leads to its provider's file. */
@Component({
  selector: 'app-proprietaire',
  template: `
    <h1>
      @if (milieu(); as milieu) {
        <button type="button" (click)="ouvrir(milieu)">{{ milieu.nom }}</button>
      } @else {
        {{ nom() }}
      }
    </h1>
  `,
  styles: `
    :host {
      display: block;
    }
    h1 {
      margin: 0;
      font: var(--mat-sys-title-large);
    }
    button {
      padding: 0;
      text-align: start;
      color: var(--mat-sys-primary);
      min-height: 44px;
    }
  `,
})
export class Proprietaire {
  readonly milieu = input.required<Entity<'milieu_familial'> | null>();
  readonly nom = input.required<string>();
  /** The screen and the record to which that file leads back. */
  readonly retour = input.required<readonly [ecran: string, id: string]>();
  private readonly dossier = inject(Dossier);

  protected ouvrir(milieu: Entity<'milieu_familial'>): void {
    void this.dossier.ouvrirRsg(milieu, ...this.retour());
  }
}

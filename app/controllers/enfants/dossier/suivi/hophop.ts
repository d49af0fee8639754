import { Component, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { ConfirmDialog } from '../../../../common/confirmDialog.ts';
import { once } from '../../../../layout/once.ts';
import { orTell } from '../../../../services/failure.ts';
import { Hophop } from '../../../../services/hophop.ts';
import { ChargementFrame, charger } from '../chargement.ts';
import { Dossier } from '../dossier.ts';

/** Whether the child's parents announce themselves through the pick-up app. */
@Component({
  selector: 'app-hophop-enfant',
  template: `
    <app-chargement [of]="chargement">
      @if (canManage() && dossier.isAdmin()) {
        <p role="status">{{ isActive() ? 'HopHop est activé' : "HopHop n'est pas activé" }}</p>
        <button matButton="outlined" type="button" [disabled]="isBusy()" (click)="toggle()">
          {{ isActive() ? 'Ne plus utiliser HopHop' : 'Utiliser HopHop' }}
        </button>
      } @else {
        <p>HopHop n'est pas lié à cette installation.</p>
      }
    </app-chargement>
  `,
  imports: [ChargementFrame, MatButton],
})
export class HophopEnfant {
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly hophop = inject(Hophop);
  protected readonly dossier = inject(Dossier);
  protected readonly canManage = signal(false);
  protected readonly isActive = signal(false);
  protected readonly isBusy = signal(false);

  protected readonly chargement = charger(15, async () => {
    const [canManage, isActive] = await Promise.all([
      this.hophop.canManage(),
      this.hophop.childActive(this.dossier.id),
    ]);
    this.canManage.set(canManage);
    this.isActive.set(isActive);
  });

  /** The state is read again: it tells what has become of the wish. */
  protected readonly toggle = once(async () => {
    const { id } = this.dossier;
    this.isBusy.set(true);
    const done = this.isActive() ? this.hophop.deactivate(id) : this.hophop.activate(id);
    await orTell(this.confirmDialog, "HopHop n'a pas pu être modifié", done);
    this.isActive.set(await this.hophop.childActive(id));
    this.isBusy.set(false);
  });
}

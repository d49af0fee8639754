import { Component, type Signal, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { Field } from '#kit/fields/field';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { Modal } from '../../../common/modal/modal.ts';
import { ModalFrame } from '../../../common/modal/frame.ts';

interface Lien {
  readonly id: string;
  readonly type: number | null;
  readonly nom: string;
  readonly lien: string | null;
  /** Nothing: the child's file does not say it. */
  readonly autorise: boolean | undefined;
}

/** Someone of the child's file, or a name that was typed. */
export interface Pickup {
  readonly personne_pickup_id: string | null;
  readonly personne_pickup_type_id: number | null;
  readonly personne_autre?: string;
  readonly note?: string | null;
}

/** Who leaves with the child. Closing it records nothing. */
@Component({
  selector: 'app-select-pickup',
  templateUrl: './selectPickup.html',
  styles: `
    form {
      display: grid;
      justify-items: start;
      gap: 16px;
    }

    app-field {
      width: 100%;
    }

    .personnes button {
      flex-direction: column;
      align-items: start;
      gap: 0;
      min-height: 56px;
    }

    small {
      color: var(--app-quiet);
    }

    strong {
      color: var(--app-danger);
    }
  `,
  imports: [Field, MatButton, ModalFrame],
})
export class SelectPickup {
  readonly modal = inject<Modal<{ readonly liens: Signal<readonly Lien[]> }, Pickup>>(Modal);
  private readonly confirmDialog = inject(ConfirmDialog);
  protected readonly isOther = signal(false);
  protected readonly nom = signal<string | null>(null);
  protected readonly note = signal<string | null>(null);

  protected async choose({ id, type, nom, autorise }: Lien): Promise<void> {
    if (autorise === false) {
      const answer = await this.confirmDialog.show({
        title: 'Personne non autorisée',
        message: `Le dossier de l'enfant n'autorise pas ${nom} à venir le chercher. L'enfant a-t-il vraiment quitté avec cette personne?`,
        okLabel: 'Oui',
        cancelLabel: 'Non',
      });
      if (answer !== 'ok') return;
    }
    this.modal.close({ personne_pickup_id: id, personne_pickup_type_id: type });
  }

  protected chooseOther(event: Event): void {
    event.preventDefault();
    const personne_autre = this.nom()?.trim();
    if (!personne_autre) return;
    this.modal.close({
      personne_pickup_id: null,
      personne_pickup_type_id: 0,
      personne_autre,
      note: this.note(),
    });
  }
}

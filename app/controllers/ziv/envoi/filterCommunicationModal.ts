import { Component, type WritableSignal, computed, inject } from '@angular/core';
import { ModalFrame } from '../../../common/modal/frame.ts';
import { Modal } from '../../../common/modal/modal.ts';
import type { Installation } from '../../../services/userInformation.ts';
import { type ContactType, type Groupe, type Selection, types, withInstallations } from './recipients.ts';
import { TickList, type Ticked } from './tickList.ts';

interface Params {
  /** The screen's own: a tick is in force at once. */
  readonly selection: WritableSignal<Selection>;
  readonly installations: readonly Installation[];
  readonly groupes: readonly Groupe[];
}

/** Who gets the message. */
@Component({
  selector: 'app-filter-communication-modal',
  template: `
    <app-modal title="Destinataires">
      <app-tick-list title="Type" [rows]="types" [chosen]="selection().types" (ticked)="tickTypes($event)" />
      <app-tick-list
        title="Installations"
        [rows]="modal.params.installations"
        [chosen]="selection().installations"
        (ticked)="tickInstallations($event)"
      />
      <app-tick-list
        title="Groupes"
        [rows]="displayed()"
        [chosen]="selection().groupes"
        (ticked)="tickGroupes($event)"
      />
    </app-modal>
  `,
  imports: [ModalFrame, TickList],
})
export class FilterCommunicationModal {
  readonly modal = inject<Modal<Params, void>>(Modal);
  protected readonly types = types;
  protected readonly selection = this.modal.params.selection;
  protected readonly displayed = computed(() => {
    const ids = this.selection().installations.map(({ id }) => id);
    return this.modal.params.groupes.filter(({ installationId }) => ids.includes(installationId));
  });

  protected tickTypes(ticked: Ticked<ContactType>): void {
    this.selection.update((now) => ({ ...now, types: tick(now.types, ticked) }));
  }

  protected tickInstallations({ rows, on }: Ticked<Installation>): void {
    this.selection.update((now) => withInstallations(now, rows, on, this.modal.params.groupes));
  }

  protected tickGroupes(ticked: Ticked<Groupe>): void {
    this.selection.update((now) => ({ ...now, groupes: tick(now.groupes, ticked) }));
  }
}

const tick = <T>(before: readonly T[], { rows, on }: Ticked<T>): readonly T[] => [
  ...before.filter((one) => !rows.includes(one)),
  ...(on ? rows : []),
];

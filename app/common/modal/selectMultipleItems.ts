import { Component, computed, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MatCheckbox } from '@angular/material/checkbox';
import { toggled } from '#kit/values/toggled';
import type { Selectable } from '../choices.ts';
import { ConfirmDialog } from '../confirmDialog.ts';
import { ModalFrame } from './frame.ts';
import { Modal } from './modal.ts';

interface Params<T> {
  readonly title: string;
  readonly gridName: string;
  readonly items: readonly T[];
  /** What the button does, in place of "Sélectionner". */
  readonly action?: string;
  /** Said when nothing is ticked, where something has to be. */
  readonly missing?: string;
  /** Stands over the list. */
  readonly message?: string;
  /** Closing the dialog chooses what is ticked, as its button does. */
  readonly keepsOnLeave?: boolean;
}

@Component({
  selector: 'app-select-multiple-items',
  templateUrl: './selectMultipleItems.html',
  imports: [MatButton, MatCheckbox, ModalFrame],
})
export class SelectMultipleItems<T extends Selectable> {
  readonly modal = inject<Modal<Params<T>, T[]>>(Modal);
  private readonly confirmDialog = inject(ConfirmDialog);
  protected readonly items = [...this.modal.params.items].sort((a, b) =>
    a.description.localeCompare(b.description, 'fr'),
  );
  private readonly selected = signal<ReadonlySet<T>>(new Set(this.items.filter((item) => item.selected)));
  protected readonly all = computed(
    () => this.items.length > 0 && this.selected().size === this.items.length,
  );
  protected readonly some = computed(() => this.selected().size > 0 && !this.all());

  protected isSelected(item: T): boolean {
    return this.selected().has(item);
  }

  protected toggle(item: T): void {
    this.selected.update((selected) => toggled(selected, item));
  }

  protected toggleAll(): void {
    this.selected.set(new Set(this.all() ? [] : this.items));
  }

  protected async choose(): Promise<void> {
    const { missing } = this.modal.params;
    if (missing && !this.selected().size) {
      await this.confirmDialog.show({ message: missing, okLabel: 'OK' });
      return;
    }
    this.modal.close(this.modal.params.items.filter((item) => this.isSelected(item)));
  }

  protected readonly leave = (): void => {
    if (this.modal.params.keepsOnLeave) void this.choose();
    else this.modal.close();
  };
}

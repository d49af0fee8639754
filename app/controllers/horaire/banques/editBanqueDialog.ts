import { Component, inject } from '@angular/core';
import { MatButton, MatIconButton } from '@angular/material/button';
import type { Entity as Tracked } from 'breeze-client';
import type { Entity } from '#domain/entities/index';
import { live } from '#kit/entities/live';
import { markDeleted } from '#kit/entities/saves';
import { ChoiceField } from '#kit/fields/choice';
import { Field } from '#kit/fields/field';
import { Icon } from '#kit/icons/icon';
import { ModalFrame } from '../../../common/modal/frame.ts';
import { Modal } from '../../../common/modal/modal.ts';
import { working } from '../../../common/working.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { FtService } from '../service/ftService.ts';

type Calcul = Entity<'banque_calcul'>;

/** An hour bank: its bounds, and the codes that fill and empty it. */
@Component({
  selector: 'app-edit-banque-dialog',
  templateUrl: './editBanqueDialog.html',
  styleUrl: './editBanqueDialog.scss',
  imports: [ChoiceField, Field, Icon, MatButton, MatIconButton, ModalFrame],
})
export class EditBanqueDialog {
  readonly modal = inject<Modal<{ readonly banque?: Entity<'banque'> }, boolean>>(Modal);
  private readonly datacontext = inject(Datacontext);
  private readonly edition = this.datacontext.edit();
  private readonly ftService = inject(FtService);
  private readonly horairecodes = this.ftService.getHoraireCodesFiltered();

  protected readonly isNew = !this.modal.params.banque;
  protected readonly banque = this.modal.params.banque ?? this.datacontext.banque.create();
  protected readonly codes = this.horairecodes.map(({ id, description }) => ({
    value: id!,
    text: description ?? '',
  }));
  protected readonly calculs = live(() => {
    this.datacontext.banque.getAllLocalSync();
    return [...this.banque.banque_calcul].sort((a, b) =>
      (a.horairecode?.code ?? '').localeCompare(b.horairecode?.code ?? '', 'fr'),
    );
  });
  protected readonly work = working();

  protected isReady(): boolean {
    const { description, minimum, maximum } = this.banque;
    return !!description?.trim() && !!maximum && maximum > 0 && (minimum ?? 0) < maximum;
  }

  protected add(): void {
    const [first] = this.horairecodes;
    if (first) this.datacontext.banque.createCalcul(this.banque, first);
  }

  protected remove(calcul: Calcul): void {
    markDeleted(calcul as unknown as Tracked);
  }

  protected async save(): Promise<void> {
    if (await this.work(() => this.edition.save())) this.modal.close(true);
  }

  protected async supprimer(): Promise<void> {
    const rows = [...this.banque.banque_calcul, this.banque];
    if (await this.work(() => this.ftService.remove(rows))) this.modal.close(true);
  }

  protected readonly cancel = (): void => {
    this.edition.cancel();
    this.modal.close(false);
  };
}

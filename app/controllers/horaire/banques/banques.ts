import { DatePipe } from '@angular/common';
import { Component, computed, inject, input, linkedSignal, output } from '@angular/core';
import { MatButton, MatIconButton } from '@angular/material/button';
import type { Entity } from '#domain/entities/index';
import type { BanqueEmploye } from '#domain/rules/banques';
import { de } from '#domain/rules/noms';
import { live } from '#kit/entities/live';
import { writeNumber } from '#kit/fields/write';
import { EmptyIcon } from '#kit/icons/emptyIcon';
import { Icon } from '#kit/icons/icon';
import { Common } from '../../../common/common.ts';
import { minutesToHours } from '../../../common/texts.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { FtService } from '../service/ftService.ts';
import type { Periode } from '../service/temps.ts';
import { BanqueDialog } from './banqueDialog.ts';
import { showDetailBanque } from './detailBanque.ts';
import { EditBanqueDialog } from './editBanqueDialog.ts';

/** The hour banks, and what each employee has in them. */
@Component({
  selector: 'app-banques',
  templateUrl: './banques.html',
  styleUrl: './banques.scss',
  imports: [DatePipe, EmptyIcon, Icon, MatButton, MatIconButton],
})
export class Banques {
  protected readonly de = de;
  private readonly datacontext = inject(Datacontext);
  private readonly ftService = inject(FtService);
  protected readonly common = inject(Common);
  readonly employes = input.required<readonly Entity<'personne'>[]>();
  readonly periode = input.required<Periode>();
  readonly isManager = input.required<boolean>();
  /** Something was saved or taken back. */
  readonly edited = output();

  protected readonly banques = live(() => this.datacontext.banque.getAllLocalSync());
  /** Null: all of them. */
  private readonly selectedId = linkedSignal<readonly Entity<'banque'>[], number | null>({
    source: this.banques,
    computation: (banques, before) =>
      before && (before.value === null || banques.some(({ id }) => id === before.value))
        ? before.value
        : (banques[0]?.id ?? null),
  });
  protected readonly selected = computed(
    () => this.banques().find(({ id }) => id === this.selectedId()) ?? null,
  );
  protected readonly situations = live(() =>
    this.employes().flatMap((personne) =>
      this.ftService
        .getBanques(personne.id, this.periode())
        .filter((banque) => this.banqueFilter(banque))
        .map((banque) => ({ personne, banque, key: `${personne.id} ${banque.id}` })),
    ),
  );

  protected readonly floor = Math.floor;
  protected readonly minutesToHours = minutesToHours;
  protected readonly writeNumber = writeNumber;
  protected readonly showDetailBanque = showDetailBanque;

  protected selectBanque(banque: Entity<'banque'> | null): void {
    this.selectedId.set(banque?.id ?? null);
  }

  async banqueDialog(solde?: Entity<'educatrice_banque'>): Promise<void> {
    await this.common.showUibModal(BanqueDialog, { solde, employes: this.employes() }, { popover: true });
    this.edited.emit();
  }

  protected async editBanqueDialog(banque?: Entity<'banque'>): Promise<void> {
    await this.common.showUibModal(EditBanqueDialog, { banque }, { forceFullscreen: true });
    this.edited.emit();
  }

  private banqueFilter({ id }: BanqueEmploye<unknown, unknown>): boolean {
    return this.selectedId() === null || this.selectedId() === id;
  }
}

import { Component, computed, inject, linkedSignal, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import type { Entity } from '#domain/entities/index';
import { ChoiceField } from '#kit/fields/choice';
import { Field } from '#kit/fields/field';
import { writeDate } from '#kit/fields/write';
import { media } from '#kit/media/media';
import { ModalFrame } from '../../../../common/modal/frame.ts';
import { Modal } from '../../../../common/modal/modal.ts';
import { working } from '../../../../common/working.ts';
import type { FilterGroup } from '../../../../services/filters/groups.ts';
import { couleursDe } from '../../../horaire/service/couleurs.ts';
import { type Enfant, type Jour, midnight } from '../calendrier.ts';
import { HoraireEnfantService } from '../horaireEnfantService.ts';
import { type Duree, type Mode, dernierJour, durees } from './duree.ts';
import { NoteParent } from './noteParent.ts';

interface Params {
  readonly enfant: Enfant & { readonly nomcomplet: string };
  readonly jour: Jour<Entity<'horaire'>>;
  readonly jours: readonly Jour<Entity<'horaire'>>[];
  readonly groupes: readonly FilterGroup[];
}

const codes = [
  { code: 'C', text: 'Présence Confirmée' },
  { code: 'R', text: 'Remplacement' },
  { code: 'A', text: 'Absent' },
  { code: 'M', text: 'Maladie' },
  { code: 'V', text: 'Vacances' },
] as const;

/** What a child does on a day, or on some days from there on, where it differs from her agreement. */
@Component({
  selector: 'app-horaire-enfant-modal',
  templateUrl: './horaireEnfantModal.html',
  styleUrl: './horaireEnfantModal.scss',
  imports: [MatButton, ChoiceField, Field, ModalFrame, NoteParent],
})
export class HoraireEnfantModal {
  private readonly service = inject(HoraireEnfantService);
  readonly modal = inject<Modal<Params>>(Modal);
  protected readonly params = this.modal.params;
  protected readonly entente = this.params.jour.ententes[0]!;
  protected readonly isWide = media('(min-width: 420px)');

  protected readonly codes = codes.map((one) => ({
    ...one,
    couleurs: couleursDe(this.service.getHoraireCodeByCode(one.code)),
  }));
  protected readonly modes: readonly { readonly id: Mode; readonly text: string }[] = [
    { id: 'day', text: 'Jour' },
    { id: 'week', text: 'Semaine' },
    { id: 'other', text: "Jusqu'au" },
  ];

  /** A day as agreed is confirmed when it is saved. */
  protected readonly selectedCode = signal(this.entente.lettre === 'P' ? 'C' : this.entente.lettre);
  protected readonly note = signal<string | null>(this.entente.noteCPE);
  protected readonly selectedGroup = signal(
    this.groupOf(this.entente.horaires[0] ? this.entente.horaires[0].mf_id : this.entente.mf_id),
  );
  protected readonly groupes = this.params.groupes.map(({ id, nom }) => ({ value: id, text: nom }));

  protected readonly minDate = midnight(this.params.jour.date);
  protected readonly selectionMode = signal<Mode>('day');
  protected readonly durees = computed((): readonly Duree[] => durees[this.selectionMode()]);
  protected readonly interval = linkedSignal(() => this.durees()[0] ?? null);
  protected readonly endDate = linkedSignal<Date | null>(() =>
    dernierJour(this.minDate, this.interval()?.jours ?? 1),
  );
  protected readonly isTooEarly = computed(() => (this.endDate() ?? this.minDate) < this.minDate);

  /** The agreement names the group. */
  protected readonly selectedGroupRO = !!this.entente.code;
  /** A group is chosen for one day alone. */
  protected readonly selectedGroupNA = computed(() => this.interval()?.id !== 'one');
  protected readonly canSave = computed(
    () =>
      !!this.selectedCode() &&
      !!this.endDate() &&
      !this.isTooEarly() &&
      (this.selectedGroupRO || (!!this.selectedGroup() && !this.selectedGroupNA())),
  );
  protected readonly work = working();

  protected readonly ok = () => this.run((change) => this.service.save(change));
  protected readonly delete = () => this.run((change) => this.service.deleteHoraire(change));

  protected readonly leave = (): void => {
    if (!this.work.busy()) this.modal.close();
  };

  private groupOf(id: string | null): string | null {
    return this.params.groupes.find((groupe) => groupe.id === id)?.id ?? null;
  }

  /** Stays open with everything in it until all of it has arrived. */
  private async run(work: (change: Parameters<HoraireEnfantService['save']>[0]) => Promise<boolean>) {
    const { enfant, jour, jours } = this.params;
    const isDone = await work({
      enfant,
      jour,
      jours,
      code: this.selectedCode(),
      fin: writeDate(this.endDate() ?? this.minDate),
      note: this.note(),
      mf_id: this.selectedGroupRO || this.selectedGroupNA() ? null : this.selectedGroup(),
    });
    if (isDone) this.modal.close();
  }
}

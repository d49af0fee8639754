import { Component, computed, inject, linkedSignal, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { typePersonne } from '#domain/entities/codes';
import type { Entity } from '#domain/entities/index';
import { noteDuJour } from '#domain/rules/notesDuJour';
import { Field } from '#kit/fields/field';
import { writeDate } from '#kit/fields/write';
import { today } from '#kit/timing/house';
import { toggled } from '#kit/values/toggled';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { ModalFrame } from '../../../common/modal/frame.ts';
import { Modal } from '../../../common/modal/modal.ts';
import { working } from '../../../common/working.ts';
import { NetworkManager } from '../../../services/networkManager.ts';
import { Security } from '../../../services/security.ts';
import { couleursDe } from '../../horaire/service/couleurs.ts';
import { midnight } from '../horaire/calendrier.ts';
import { EcritureHoraire } from '../horaire/ecritureHoraire.ts';
import { HoraireEnfantService, holds } from '../horaire/horaireEnfantService.ts';
import { dernierJour, durees } from '../horaire/jour/duree.ts';
import { NoteParent } from '../horaire/jour/noteParent.ts';
import type { JourEcole, LigneEcole, ServiceDuJour } from './semaine.ts';

type Horaire = Entity<'horaire'>;

interface Params {
  readonly ligne: LigneEcole<Horaire>;
  readonly jour: JourEcole<Horaire>;
  /** The service that was clicked. */
  readonly entente: ServiceDuJour<Horaire>;
  /** Last day that is loaded; what reaches further is the server's work. */
  readonly dernier: string;
  /** She may correct days that are over. */
  readonly mayCorrect: boolean;
}

type Chemin = 'horairesEcole/update_horaire' | 'horairesEcole/delete_horaire';

const codes = [
  { code: 'C', lignes: ['Présence', 'Confirmée'] },
  { code: 'A', lignes: ['Absent'] },
  { code: 'M', lignes: ['Maladie'] },
  { code: 'B', lignes: ['Autobus'] },
] as const;

const [unJour, ...plusieurs] = durees.day;
const autres = { id: 'other', text: 'Autres', jours: 0 } as const;
const longest = 60;

/** What a pupil does during some services of a day, or of several, where it differs from the agreement. */
@Component({
  selector: 'app-edit-horaire',
  templateUrl: './editHoraire.html',
  styleUrl: './editHoraire.scss',
  imports: [MatButton, Field, ModalFrame, NoteParent],
})
export class EditHoraire {
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly ecriture = inject(EcritureHoraire);
  private readonly networkManager = inject(NetworkManager);
  private readonly service = inject(HoraireEnfantService);
  /** True: the server has other days by now than the screen. */
  readonly modal = inject<Modal<Params, boolean>>(Modal);
  protected readonly params = this.modal.params;
  private readonly hier = writeDate(today(-1));
  protected readonly isPast = this.params.jour.date <= this.hier;
  protected readonly isClosed = this.isPast && !this.params.mayCorrect;

  protected readonly codes = codes.map((one) => ({
    ...one,
    couleurs: couleursDe(this.service.getHoraireCodeByCode(one.code), '#000000'),
  }));
  protected readonly selectedCode = signal(this.firstCode());
  /** Parents write a note of their own, and read that of the staff. */
  protected readonly isParent = inject(Security).getPersonneType() === typePersonne.parent;
  private readonly vue = this.isParent ? this.params.entente.noteParent : this.params.entente.noteCPE;
  protected readonly note = signal<string | null>(this.vue);
  protected readonly services = signal<ReadonlySet<number | null>>(new Set([this.params.entente.service_id]));

  protected readonly durees = [{ ...unJour, text: 'Un jour' }, ...plusieurs, ...durees.week, autres];
  protected readonly interval = signal<{ readonly id: string; readonly jours: number }>(this.durees[0]!);
  private readonly minDate = midnight(this.params.jour.date);
  /** "Autres" goes on from the last day that was chosen. */
  protected readonly endDate = linkedSignal<number, Date | null>({
    source: () => this.interval().jours,
    computation: (jours, before) =>
      jours ? dernierJour(this.minDate, jours) : (before?.value ?? this.minDate),
  });
  protected readonly problem = computed(() => {
    const [first, last] = [this.minDate, dernierJour(this.minDate, longest + 1)];
    const end = this.endDate();
    return end && end >= first && end <= last ? null : `Du ${writeDate(first)} au ${writeDate(last)}`;
  });
  protected readonly work = working();
  /** Somebody else may have planned these days since the screen was loaded. */
  private readonly isRefused = signal(false);

  /** Stays open with everything in it until all of it has arrived. */
  protected readonly ok = async (): Promise<void> => {
    if (await this.save()) this.modal.close(this.isPast || this.isParent);
    else this.isRefused.set(true);
  };
  protected readonly delete = async (): Promise<void> => {
    if (await this.remove()) this.modal.close(this.isPast);
  };

  protected readonly cancel = (): void => {
    if (!this.work.busy()) this.modal.close(this.isRefused());
  };

  protected toggleService(id: number | null): void {
    this.services.update((services) => toggled(services, id));
  }

  /** A day as agreed is confirmed when it is saved. */
  private firstCode(): string {
    const { code, horaires } = this.params.entente;
    const first = horaires[0] ? (horaires[0].horairecode?.code ?? '') : code;
    return first === 'P' ? 'C' : first;
  }

  /** The services that the change applies to, on the days that are shown. */
  private pairs() {
    const fin = writeDate(this.endDate()!);
    return this.params.ligne.jours
      .filter(({ date }) => date >= this.params.jour.date && date <= fin)
      .flatMap(({ date, ententes }) =>
        ententes
          .filter(({ service_id }) => this.services().has(service_id))
          .map((entente) => ({ date, entente })),
      );
  }

  private async save(): Promise<boolean> {
    const code = this.service.getHoraireCodeByCode(this.selectedCode());
    const pairs = this.pairs();
    if (!code || !pairs.length) return false;
    // What others have planned is no parent's to replace: the server goes round it, and names it.
    if (this.isParent)
      return this.ecriture.change('horairesEcole/update_horaire', {
        ...this.change(code.id),
        debut: this.params.jour.date,
      });
    if (!(await this.mayReplace(pairs))) return false;
    if (!(await this.correctPast('horairesEcole/update_horaire', code.id))) return false;
    const { enfant } = this.params.ligne;
    const coming = pairs.filter(({ date }) => date > this.hier);
    const rows = coming.map(({ date, entente: { service_id, horaires } }) =>
      this.ecriture.write(horaires[0], enfant, date, {
        horairecode_id: code.id,
        description: noteDuJour(horaires[0]?.description, this.vue, this.note()),
        service_id,
      }),
    );
    return (await this.ecriture.send(rows)) && this.updateRemote('horairesEcole/update_horaire', code.id);
  }

  private async remove(): Promise<boolean> {
    const letter = this.selectedCode();
    const code = letter ? this.service.getHoraireCodeByCode(letter) : null;
    if (!(await this.correctPast('horairesEcole/delete_horaire', code?.id ?? 0))) return false;
    const rows = this.pairs()
      .filter(({ date }) => date > this.hier)
      .flatMap(({ entente }) => entente.horaires)
      .filter(holds(code));
    return (
      (await this.ecriture.remove(rows)) && this.updateRemote('horairesEcole/delete_horaire', code?.id ?? 0)
    );
  }

  private async mayReplace(pairs: ReturnType<EditHoraire['pairs']>): Promise<boolean> {
    const isTaken = await this.networkManager.ask<boolean>('horairesEcole/checkIfOverrideHoraire', {
      data: {
        personneId: this.params.ligne.enfant.id,
        list: pairs.map(({ date, entente }) => ({ serviceId: entente.service_id, date })),
      },
    });
    if (!isTaken) return true;
    const message = "Une valeur est déjà inscrite à l'horaire, êtes-vous certain de vouloir la remplacer?";
    return this.confirmDialog.agrees(message, 'Remplacer');
  }

  /** On a day that is over the schedule corrects the attendance: that is the server's work. */
  private async correctPast(path: Chemin, horairecodeId: number | null): Promise<boolean> {
    if (!this.isPast) return true;
    const [debut, fin] = [this.params.jour.date, [writeDate(this.endDate()!), this.hier].sort()[0]!];
    return this.ecriture.change(path, { ...this.change(horairecodeId), debut, fin });
  }

  private updateRemote(path: Chemin, horairecodeId: number | null): Promise<boolean> {
    const dernier = [this.params.dernier, this.isPast ? this.hier : ''].sort()[1]!;
    return this.ecriture.updateRemote(path, { ...this.change(horairecodeId), dernier });
  }

  private change(horairecodeId: number | null) {
    return {
      enfant: this.params.ligne.enfant,
      fin: writeDate(this.endDate()!),
      note: this.note(),
      horairecodeId,
      services: [...this.services()],
      former: { note: this.vue, horairecodeId: this.params.entente.horaires[0]?.horairecode_id ?? null },
    };
  }
}

import { Component, computed, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { statutPresence } from '#domain/entities/codes';
import type { Entity, StoredOf } from '#domain/entities/index';
import type { JourSemaine } from '#domain/rules/semaineEnfant';
import { live } from '#kit/entities/live';
import { ChoiceField } from '#kit/fields/choice';
import { Field } from '#kit/fields/field';
import { onDay } from '#kit/fields/onDay';
import { timeOf, writeDate } from '#kit/fields/write';
import { today } from '#kit/timing/house';
import { ModalFrame } from '../../../common/modal/frame.ts';
import { Modal } from '../../../common/modal/modal.ts';
import { working } from '../../../common/working.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import type { FilterGroup } from '../../../services/filters/groups.ts';
import { Security } from '../../../services/security.ts';
import { badgeDe, type LigneHisto, PresenceHistoEnfantService } from './presenceHistoEnfantService.ts';
import { apresExport, avecCode } from './saisieHisto.ts';
import { joursDe, type Semaine } from './semaine.ts';
import { estPresence, examiner } from './validation.ts';

type Histo = Entity<'presence_histo'>;

interface Params {
  readonly semaine: Semaine;
  /** None: a new one is added. */
  readonly ligne?: LigneHisto;
  readonly debut: Date;
  readonly groupes: readonly FilterGroup[];
}

/** One record of a child's attendance. Gives true once it is saved or deleted. */
@Component({
  selector: 'app-presence-histo-child-edit-modal',
  templateUrl: './presenceHistoChildEditModal.html',
  styleUrl: './presenceHistoChildEditModal.scss',
  imports: [ChoiceField, Field, MatButton, ModalFrame],
})
export class PresenceHistoChildEditModal {
  readonly modal = inject<Modal<Params, true>>(Modal);
  private readonly datacontext = inject(Datacontext);
  private readonly security = inject(Security);
  private readonly service = inject(PresenceHistoEnfantService);

  private readonly edition = this.datacontext.edit();
  protected readonly adding = !this.modal.params.ligne;
  protected readonly presence = this.withCode(this.modal.params.ligne?.row ?? this.create());
  protected readonly jours = joursDe(this.modal.params.debut).filter(({ date }) => date < writeDate(today()));
  protected readonly codes = this.service
    .getAllHorairecodeEditInCache(this.presence.horairecode_id)
    .map((code) => ({ code, badge: badgeDe(code, code.code ?? '') }));
  protected readonly installations = this.datacontext.installation
    .getAllLocalSync({ order: 'nom' })
    .map(({ id, nom }) => ({ value: id, text: nom ?? '' }));
  protected readonly groupes = this.groupesOfferts();

  protected readonly hasChanges = signal(this.adding);
  protected readonly work = working();
  /** Until something changes, the other records of the day have their say too. */
  protected readonly examen = live(() => {
    const { ligne, semaine } = this.modal.params;
    if (ligne && !this.hasChanges()) return ligne;
    const { errors, warnings } = examiner(this.presence, this.service.reperes(semaine));
    const arrivee = this.isWithoutArrival() ? ["Une heure d'arrivée doit être sélectionnée."] : [];
    return { errors: [...arrivee, ...errors], warnings };
  });
  protected readonly titre = live(() =>
    this.presence.start_time ? writeDate(this.presence.start_time) : 'Nouvelle présence',
  );
  /** Today's attendance is taken on the attendance screen. */
  protected readonly isReadOnly = live(
    () => !!this.presence.start_time && this.presence.start_time >= today(),
  );
  protected readonly hasHours = live(() => estPresence(this.presence.horairecode?.code));
  /** An absence, like a day that was just chosen, begins at midnight: no child arrives then, unless somebody says so. */
  private readonly hasArrival = signal(!!this.modal.params.ligne?.start_display);
  protected readonly isWithoutArrival = live(
    () => this.hasHours() && !this.hasArrival() && !!this.presence.start_time,
  );
  /** Without its last record a planned day would be empty. */
  protected readonly canDelete = computed(() => {
    const { ligne } = this.modal.params;
    return !!ligne && (ligne.multipleSameDay || this.ententeDe(ligne)?.code !== 'P');
  });
  protected readonly timeOf = timeOf;

  /** A record of another installation names a group of that one. */
  private groupesOfferts() {
    const { groupes } = this.modal.params;
    const { mf_id } = this.presence;
    const own = mf_id && this.datacontext.milieu_familial.base.getLocalById(mf_id);
    const all = own && !groupes.some(({ id }) => id === mf_id) ? [...groupes, own] : groupes;
    return all.map(({ id, nom }) => ({ value: id, text: nom ?? '' }));
  }

  protected setDay(date: string | null): void {
    const day = date ? new Date(`${date}T00:00`) : null;
    this.hasArrival.set(false);
    // A stay needs a departure of its own.
    this.change({ start_time: day, end_time: this.hasHours() ? null : day });
  }

  protected setCode(code: Entity<'horairecode'>): void {
    this.change(avecCode(this.presence, code));
  }

  protected setArrival(heure: string | null): void {
    const time = this.onItsDay(heure);
    this.hasArrival.set(!!time);
    this.change(time ? { start_time: time } : {});
  }

  protected setDeparture(heure: string | null): void {
    this.change({ end_time: this.onItsDay(heure) });
  }

  private onItsDay(heure: string | null): Date | null {
    const { start_time } = this.presence;
    return start_time && onDay(start_time, heure);
  }

  protected change(values: Partial<StoredOf<'presence_histo'>>): void {
    Object.assign(this.presence, { imported: apresExport(this.presence.imported), ...values });
    this.hasChanges.set(true);
  }

  protected readonly save = async (): Promise<void> => {
    if (await this.edition.save()) this.modal.close(true);
  };

  protected readonly remove = async (): Promise<void> => {
    this.datacontext.presence_histo.base.remove(this.presence);
    if (await this.edition.saveOrGiveUp()) this.modal.close(true);
  };

  protected readonly leave = () => {
    this.edition.cancel(true);
    this.modal.close();
  };

  private ententeDe({ date_display }: LigneHisto): JourSemaine | undefined {
    return this.modal.params.semaine.ententes.find(({ date }) => date.slice(0, 10) === date_display);
  }

  private create(): Histo {
    const { personneId } = this.modal.params.semaine;
    const personne = this.datacontext.personne.base.getLocalById(personneId);
    const row = this.datacontext.presence_histo.create(personne, this.security.getInstallationId());
    return Object.assign(row, { personne_id: personneId, start_time: null });
  }

  /** A record without a code tells by its state alone whether the child was there. */
  private withCode(row: Histo): Histo {
    const letter = row.statut === statutPresence.codeJour ? 'A' : 'P';
    row.horairecode_id ??= this.service.getHorairecode(letter)?.id ?? null;
    return row;
  }
}

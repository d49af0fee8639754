import { Component, computed, inject, signal, untracked } from '@angular/core';
import { MatButton } from '@angular/material/button';
import type { Entity } from '#domain/entities/index';
import type { CalendarTime } from '#kit/calendar/entry';
import { CheckField } from '#kit/fields/check';
import { ChoiceField } from '#kit/fields/choice';
import { Field } from '#kit/fields/field';
import { onDay } from '#kit/fields/onDay';
import { timeOf, toTime } from '#kit/fields/write';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { ModalFrame } from '../../../common/modal/frame.ts';
import { Modal } from '../../../common/modal/modal.ts';
import { once } from '../../../layout/once.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { Security } from '../../../services/security.ts';
import { horaire } from './visites.ts';

/** A planned visit, or the time for a new one. */
type Params = { readonly visite: Entity<'visitemf'> } | { readonly time: CalendarTime };

/** The editor of a visit. It closes once the visit is saved: what was refused stays in it. */
@Component({
  selector: 'app-visite-modal',
  templateUrl: './visiteModal.html',
  styleUrl: './visiteModal.scss',
  imports: [CheckField, ChoiceField, Field, MatButton, ModalFrame],
})
export class VisiteModal {
  readonly modal = inject<Modal<Params, void>>(Modal);
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly datacontext = inject(Datacontext);
  private readonly edition = this.datacontext.edit();
  private readonly userId = inject(Security).getUserId()!;
  private readonly params = this.modal.params;
  protected readonly visite = 'visite' in this.params ? this.params.visite : null;
  private readonly time = 'visite' in this.params ? horaire(this.params.visite) : this.params.time;

  protected readonly milieux = this.homes().map(({ id, nom }) => ({ value: id!, text: nom ?? '' }));
  protected readonly types = this.datacontext.domainevaleur
    .getAllLocalSync()
    .map(({ id, description }) => ({ value: id!, text: description ?? '' }));

  protected readonly mfId = signal(this.visite?.mf_id ?? null);
  protected readonly type = signal(this.visite?.type ?? null);
  protected readonly jour = signal<Date | null>(this.time.start);
  protected readonly allDay = signal<boolean | null>(this.time.allDay);
  protected readonly debut = signal(this.time.allDay ? null : timeOf(this.time.start));
  protected readonly fin = signal(this.time.allDay ? null : timeOf(this.time.end));
  protected readonly note = signal(this.visite?.note ?? null);
  protected readonly faite = signal<boolean | null>(this.visite?.statut === 1);

  protected readonly isTooEarly = computed(() => {
    const [debut, fin] = [toTime(this.debut()), toTime(this.fin())];
    return !this.allDay() && !!fin && fin < debut;
  });
  protected readonly canSave = computed(
    () => !!this.jour() && (!!this.allDay() || !!this.debut()) && !this.isTooEarly(),
  );

  protected readonly ok = once(async () => {
    const jour = untracked(this.jour);
    if (!untracked(this.canSave) || !jour) return;
    const { visitemf } = this.datacontext;
    // What was refused before is written anew.
    this.edition.cancel(true);
    const visite = this.visite ?? visitemf.create(this.userId);
    const [allDay, debut, fin] = [!!untracked(this.allDay), untracked(this.debut), untracked(this.fin)];
    visitemf.setMilieu(visite, untracked(this.mfId));
    visitemf.setTime(visite, {
      start: allDay || !debut ? jour : onDay(jour, debut),
      end: onDay(jour, fin),
      allDay,
    });
    Object.assign(visite, {
      type: untracked(this.type),
      note: untracked(this.note),
      statut: untracked(this.faite) ? 1 : 0,
    });
    if (await this.edition.save()) this.modal.close();
  });

  protected readonly supprimer = once(async () => {
    const message = 'Voulez-vous vraiment supprimer cet élément?';
    if (!(await this.confirmDialog.agrees(message, 'Supprimer'))) return;
    this.datacontext.visitemf.remove(this.visite!);
    if (await this.edition.save()) this.modal.close();
    else this.edition.cancel(true);
  });

  /** A visit that stands keeps its home daycare, closed or not. */
  private homes(): readonly Entity<'milieu_familial'>[] {
    const active = this.datacontext.milieu_familial.getActiveLocal();
    const own = this.visite?.milieu_familial;
    return own && !active.includes(own) ? [own, ...active] : active;
  }

  protected readonly annuler = () => {
    this.edition.cancel(true);
    this.modal.close();
  };
}

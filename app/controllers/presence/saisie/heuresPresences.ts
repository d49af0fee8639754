import { DatePipe } from '@angular/common';
import { Component, type ElementRef, computed, inject, signal, viewChild } from '@angular/core';
import { MatButton, MatIconButton } from '@angular/material/button';
import { typePersonne } from '#domain/entities/codes';
import type { Entity } from '#domain/entities/index';
import { live } from '#kit/entities/live';
import { Field } from '#kit/fields/field';
import { onDay } from '#kit/fields/onDay';
import { timeOf } from '#kit/fields/write';
import { Icon } from '#kit/icons/icon';
import { pageWidth } from '#kit/media/pageWidth';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { ModalFrame } from '../../../common/modal/frame.ts';
import { Modal } from '../../../common/modal/modal.ts';
import { shortNames } from '../../../common/names.ts';
import { Database } from '../../../services/database.ts';
import { DeclarationSante } from '../carte/declaration.ts';
import type { Personne, Pointage } from '../jour/etat.ts';
import type { Heures } from './heures.ts';
import type { Jour } from '../jour/jour.ts';
import { refusHeure } from './refusHeure.ts';

interface Params {
  readonly personne: Personne;
  readonly jour: Jour;
  readonly heures: Heures;
}

/** A person's arrivals and departures of today, which some users may correct. */
@Component({
  selector: 'app-heures-presences',
  templateUrl: './heuresPresences.html',
  styleUrl: './heuresPresences.scss',
  imports: [DatePipe, DeclarationSante, Field, Icon, MatButton, MatIconButton, ModalFrame],
})
export class HeuresPresences {
  readonly modal = inject<Modal<Params, 'horaire'>>(Modal);
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly isOnline = inject(Database).isOnline;
  protected readonly personne = this.modal.params.personne;
  private readonly jour = this.modal.params.jour;
  private readonly heures = this.modal.params.heures;

  protected readonly nom = live(() => {
    const { name1, name2 } = shortNames(this.personne, this.jour.options().nomPrenomFirst);
    return `${name1} ${name2}`;
  });
  protected readonly notes = computed(() => {
    const { noteCPE, noteParent } = this.jour.etat(this.personne);
    return [noteCPE, noteParent].filter(Boolean);
  });
  protected readonly canEdit = computed(() => this.heures.canEdit(this.personne));
  protected readonly isSchool = this.jour.isSchool;
  protected readonly canOpenHoraire = computed(
    () => this.isSchool() && this.jour.droits().hasAccesEnfants && this.isOnline(),
  );
  protected readonly lignes = live(() =>
    this.jour.etat(this.personne).presenceDebutsFins.map((pointage) => ({
      pointage,
      texte: pointage.typePresence === 'Debut' ? 'Arrivée' : 'Départ',
      source: sourceOf(pointage, pageWidth() < 768),
      heure: timeOf(pointage.dateHeure),
    })),
  );
  /** Hours as typed that can't be those of their punches yet; these keep their own. */
  private readonly refusees = signal<ReadonlyMap<object, Date | null>>(new Map());
  protected readonly refus = live(() => {
    const { presenceDebutsFins } = this.jour.etat(this.personne);
    const refusees = presenceDebutsFins.filter(({ punch }) => this.refusees().has(punch));
    return new Map(
      refusees.map((pointage) => [
        pointage.punch,
        refusHeure(pointage, this.refusees().get(pointage.punch)!, presenceDebutsFins),
      ]),
    );
  });
  protected readonly roleCorrection =
    this.personne.personne_type_id === typePersonne.enfant
      ? 'Modifier les heures des enfants'
      : 'Modifier les heures des employés';
  private readonly table = viewChild.required<ElementRef<HTMLElement>>('table');
  protected readonly lastBoardPresence = signal<Date | null>(null);

  constructor() {
    void this.heures.getLastBoardPresence(this.personne).then((date) => this.lastBoardPresence.set(date));
  }

  protected change(pointage: Pointage, heure: string | null): void {
    const { dateHeure } = pointage;
    if (!dateHeure) return;
    const time = heure && heure !== timeOf(dateHeure) ? onDay(dateHeure, heure) : heure && dateHeure;
    this.refusees.update((before) => new Map(before).set(pointage.punch, time || null));
    this.takePossible();
  }

  /** An hour that another one stood against follows as soon as that one is corrected. */
  private takePossible(): void {
    for (;;) {
      const refus = this.refus();
      const possible = this.lignes().find(({ pointage: { punch } }) => refus.get(punch) === null)?.pointage;
      if (!possible) return;
      const time = this.refusees().get(possible.punch)!;
      this.refusees.update((before) => new Map([...before].filter(([punch]) => punch !== possible.punch)));
      void this.heures.change(this.personne, possible, time);
    }
  }

  protected async remove(pointage: Pointage): Promise<void> {
    const question = 'Voulez-vous vraiment supprimer cet enregistrement ?';
    const departs = this.lignes().filter((ligne) => ligne.pointage.typePresence === 'Fin');
    const isWithDeparts = departs.length > 0 && this.heures.isLastArrivee(this.personne, pointage);
    const message = isWithDeparts ? `${question} Le départ sera supprimé aussi.` : question;
    if (!(await this.confirmDialog.agrees(message))) return;
    // The button goes with its line, and the keyboard must not end up behind the dialog.
    this.table().nativeElement.focus();
    await this.heures.remove(this.personne, pointage);
    this.takePossible();
  }
}

/** A board at the door reads badges; it may have had to guess the time. */
function sourceOf({ punch, typePresence }: Pointage, isShort: boolean): string {
  if (!punch.puce_id) return isShort ? 'App' : 'Application';
  const isEstimated =
    typePresence === 'Debut'
      ? (punch as Entity<'presence_debuts'>).presence_debuts_reader_info?.estimated_debut
      : (punch as Entity<'presence_fins'>).presence_fins_reader_info?.estimated_fin;
  const tableau = isShort ? 'Tab.' : 'Tableau';
  return isEstimated ? `${tableau} ${isShort ? '(Sys)' : '(Système)'}` : tableau;
}

import { Component, type ElementRef, computed, effect, inject, signal, viewChild } from '@angular/core';
import { MatButton, MatIconButton } from '@angular/material/button';
import { Avatar } from '#kit/avatar/avatar';
import { live } from '#kit/entities/live';
import { moved } from '#kit/gestures/moved';
import { Icon } from '#kit/icons/icon';
import { ModalFrame } from '../../../common/modal/frame.ts';
import { Modal } from '../../../common/modal/modal.ts';
import { shortNames } from '../../../common/names.ts';
import { type Reponse, annonceOf, isHophop } from './annonces.ts';
import type { Avis, Notice } from './avis.ts';
import type { Jour } from '../jour/jour.ts';
import type { ReponsesAvis } from './reponsesAvis.ts';
import { faceOf } from '../carte/visage.ts';

interface Params {
  readonly avis: Avis;
  readonly jour: Jour;
  readonly reponses: ReponsesAvis;
}

const textes: Readonly<Record<Reponse, string>> = {
  effacer: 'Effacer',
  present: 'Présent',
  depart: 'Départ',
  pret: 'Prêt à accueillir',
  preparing: 'Appeler',
  ready: 'Prêt',
  pickup: 'Départ',
};

/** Who is at the door, and what the educator answers. */
@Component({
  selector: 'app-avis-modal',
  templateUrl: './avisModal.html',
  styleUrl: './avisModal.scss',
  imports: [Avatar, Icon, MatButton, MatIconButton, ModalFrame],
})
export class AvisModal {
  readonly modal = inject<Modal<Params, void>>(Modal);
  protected readonly avis = this.modal.params.avis;
  private readonly jour = this.modal.params.jour;
  private readonly reponses = this.modal.params.reponses;

  protected readonly lignes = live(() => this.avis.affiches().map((notice) => this.ligneOf(notice)));
  protected readonly canClearAll = computed(() => !this.avis.hophopActive() && this.lignes().length > 1);
  protected readonly showSnooze = signal(false);
  protected readonly isRefreshing = signal(false);
  private readonly rows = computed(() =>
    this.lignes()
      .map(({ notice }) => notice.id)
      .join(),
  );
  private readonly liste = viewChild.required<ElementRef<HTMLElement>>('liste');

  constructor() {
    this.avis.popover.set(this.modal as Modal);
    let hadSome = false;
    effect(() => {
      if (!this.avis.allArriveeDepartDone()) hadSome = true;
      else if (hadSome) this.modal.close();
    });
    effect(() => {
      this.rows();
      moved();
    });
  }

  protected answer(notice: Notice, reponse: Reponse): void {
    // The button goes with its row, and the keyboard must not end up behind the dialog.
    this.liste().nativeElement.focus();
    void this.reponses.answer(notice, reponse);
  }

  protected async clearAll(): Promise<void> {
    const all = this.avis.affiches();
    this.modal.close();
    await this.reponses.clear(all);
  }

  protected snooze(minutes: number): void {
    this.avis.snooze(minutes);
    this.modal.close();
  }

  protected async refresh(): Promise<void> {
    this.isRefreshing.set(true);
    await this.avis.getAllPresenceArriveeDepart().catch(console.error);
    this.isRefreshing.set(false);
  }

  private ligneOf(notice: Notice) {
    const personne = notice.personne!;
    const etat = this.jour.etat(personne);
    const action = notice.presence_arrivee_depart_action?.name ?? '';
    const { badge, showsCode, reponses } = annonceOf(
      action,
      notice.presence_arrivee_depart_status?.name ?? '',
      etat,
    );
    return {
      notice,
      nom: shortNames(personne, this.jour.options().nomPrenomFirst).nomComplet,
      face: faceOf(personne, this.jour.options()),
      present: etat.present,
      badge,
      code: showsCode ? etat.presenceCourrante : undefined,
      isAway: isHophop(action) && !etat.present,
      reponses: reponses.map((reponse) => ({ reponse, texte: textes[reponse] })),
    };
  }
}

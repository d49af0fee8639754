import { Injectable, inject } from '@angular/core';
import { typePersonne } from '#domain/entities/codes';
import { holdPage } from '#kit/page/hold';
import { painted } from '#kit/timing/painted';
import { Common } from '../../../common/common.ts';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { Navigation } from '../../../common/navigation.ts';
import { AbsenceSms } from './absenceSms.ts';
import { Avis } from '../avis/avis.ts';
import { Deplacement } from './deplacement.ts';
import { Direct } from '../jour/direct.ts';
import type { Personne } from '../jour/etat.ts';
import { Gestes } from './gestes.ts';
import { Heures } from './heures.ts';
import { HorsConnexion } from '../presence/horsConnexion.ts';
import { Jour } from '../jour/jour.ts';
import { Pointages } from './pointages.ts';
import { Ramassage } from './ramassage.ts';
import { Rechargement } from '../presence/rechargement.ts';
import { ReponsesAvis } from '../avis/reponsesAvis.ts';

/** Milliseconds in which a second tap on the same card only ends a double tap. */
const doubleTap = 1000;

/** Shows on the card what a tap is about to record; gives what takes that back. */
export type Annonce = (geste: 'arrive' | 'part') => () => void;

/** What a tap on a card does: it records at once, or asks what to record. */
@Injectable()
export class Saisie {
  private readonly absenceSms = inject(AbsenceSms);
  private readonly common = inject(Common);
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly deplacement = inject(Deplacement);
  private readonly direct = inject(Direct);
  private readonly gestes = inject(Gestes);
  private readonly heures = inject(Heures);
  private readonly jour = inject(Jour);
  private readonly navigation = inject(Navigation);
  private readonly ramassage = inject(Ramassage);
  private readonly rechargement = inject(Rechargement);
  private readonly lastTaps = new WeakMap<Personne, number>();

  async clickPersonne(
    personne: Personne,
    keys: { readonly ctrlKey: boolean; readonly shiftKey: boolean },
    annonce: Annonce,
  ): Promise<void> {
    if (this.deplacement.multiSelect() || keys.ctrlKey || keys.shiftKey) {
      this.deplacement.toggle(personne);
      if (this.deplacement.multiSelect()) return;
    }
    if (this.isDoubleTap(personne)) return;
    this.rechargement.checkDay();
    const { canEditPresence, currentPresenceInstallation } = this.jour.etat(personne);
    if (personne.personne_type_id === typePersonne.employe && !canEditPresence) {
      const message = `Une présence est débutée dans l'installation ${currentPresenceInstallation}. Vous devez inscrire une heure de départ dans cette installation.`;
      await this.confirmDialog.show({ message, okLabel: 'OK' });
    } else if (this.recordsAtOnce(personne)) await this.record(personne, annonce);
    else await this.showPresenceModal(personne);
  }

  /** The card answers the finger first: a cheap tablet needs a while for the rows and all that follows from them. */
  private async record(personne: Personne, annonce: Annonce): Promise<void> {
    const { present, canEditPresence } = this.jour.etat(personne);
    const isAsked = present ? this.ramassage.isAsked() : !canEditPresence;
    if (this.jour.allowEdit() && !isAsked) {
      const takeBack = annonce(present ? 'part' : 'arrive');
      // What the card shows already must not go with the page unasked.
      const release = holdPage();
      await painted();
      release();
      takeBack();
      // Somebody else was faster by that moment, and has recorded the same.
      if (this.jour.etat(personne).present !== present) return;
    }
    await this.gestes.notePresencePersonne(personne);
  }

  private isDoubleTap(personne: Personne): boolean {
    const now = performance.now();
    if (now - (this.lastTaps.get(personne) ?? -doubleTap) < doubleTap) return true;
    this.lastTaps.set(personne, now);
    return this.isJustRecorded(personne);
  }

  /** Two people who receive one child mean the same arrival. */
  private isJustRecorded(personne: Personne): boolean {
    return this.direct.sinceLastPunch(personne) < doubleTap;
  }

  private recordsAtOnce(personne: Personne): boolean {
    const { present, isPresenceConfirmer } = this.jour.etat(personne);
    const { simpleClickPresence, simpleClickDepart } = this.jour.options();
    return (
      (!present && simpleClickPresence) ||
      (this.jour.allowEdit() && simpleClickDepart && (present || isPresenceConfirmer)) ||
      personne.personne_type_id === typePersonne.employe
    );
  }

  /** Asks what to record of the person, and what else to do about her. */
  async showPresenceModal(personne: Personne): Promise<void> {
    const { PresenceModal } = await import('./presenceModal.ts');
    const params = { personne, jour: this.jour };
    const choice = await this.common.showUibModal(PresenceModal, params, { popover: true });
    if (choice === 'deplacer') await this.deplacement.moveDialog([personne]);
    else if (choice === 'horaire') this.goToHorairePersonne(personne);
    else if (choice === 'heures') await this.showEditHeuresPresencesWindow(personne);
    else if (choice === 'note') await this.showNoteWindow(personne);
    else if (choice === 'confirmer') await this.absenceSms.send(personne);
    // "Départ" takes the place of "Présent" once a colleague has recorded the arrival: the finger was on its way.
    else if (choice && !this.isJustRecorded(personne))
      await this.gestes.notePresenceHistoPersonne(personne, choice);
  }

  /** Today's punches of the person, to read and to correct. Where boards record them, only the notes. */
  async showEditHeuresPresencesWindow(personne: Personne): Promise<void> {
    if (!this.jour.allowEdit()) return this.showNoteWindow(personne);
    const { HeuresPresences } = await import('./heuresPresences.ts');
    const { heures, jour } = this;
    const choice = await this.common.showUibModal(
      HeuresPresences,
      { personne, jour, heures },
      { popover: true },
    );
    if (choice === 'horaire') this.goToHorairePersonne(personne);
  }

  private async showNoteWindow(personne: Personne): Promise<void> {
    const { Note } = await import('./note.ts');
    await this.common.showUibModal(Note, this.jour.etat(personne));
  }

  private goToHorairePersonne({ id }: Personne): void {
    if (this.jour.droits().hasAccesEnfants) this.navigation.go(`/horaireEnfantEcole/${id}`);
  }
}

/** Everything that recording needs; one of each lives with the screen. */
export const saisie = [
  AbsenceSms,
  Avis,
  Deplacement,
  Gestes,
  Heures,
  HorsConnexion,
  Pointages,
  Ramassage,
  Rechargement,
  ReponsesAvis,
  Saisie,
];

/*
 * Shows what can be recorded of one person and what else can be done about her, and closes with
 * the chosen value. It records nothing itself: `Saisie.showPresenceModal` acts on the answer. The
 * buttons are computed from the `Jour` handed in as a parameter, so they can change while the
 * dialog is open, for instance when a colleague records an arrival.
 */
import { Component, computed, inject } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { Avatar } from '#kit/avatar/avatar';
import { live } from '#kit/entities/live';
import { Icon } from '#kit/icons/icon';
import { ModalFrame } from '../../../common/modal/frame.ts';
import { Modal } from '../../../common/modal/modal.ts';
import { shortNames } from '../../../common/names.ts';
import { Database } from '../../../services/database.ts';
import { DeclarationSante } from '../carte/declaration.ts';
import { type Geste, choixOf, textes } from './choix.ts';
import { type Personne, display, getHoraireCodeByCode } from '../jour/etat.ts';
import type { Jour } from '../jour/jour.ts';
import { faceOf } from '../carte/visage.ts';

/**
 * Answers that are not records. `showPresenceModal` tests for each by name and takes everything
 * else for a gesture, so a new action needs its own branch there.
 */
type Action = 'deplacer' | 'heures' | 'horaire' | 'note' | 'confirmer';

/** What can be recorded of a person now, in buttons that are easily hit. */
@Component({
  selector: 'app-presence-modal',
  templateUrl: './presenceModal.html',
  styleUrl: './presenceModal.scss',
  imports: [Avatar, DeclarationSante, Icon, MatButton, ModalFrame],
})
export class PresenceModal {
  readonly modal = inject<Modal<{ readonly personne: Personne; readonly jour: Jour }, Geste | Action>>(Modal);
  /**
   * Taken off its object and later called on the dialog, so it must not depend on `this`.
   */
  private readonly isOnline = inject(Database).isOnline;
  private readonly jour = this.modal.params.jour;
  protected readonly personne = this.modal.params.personne;

  protected readonly etat = computed(() => this.jour.etat(this.personne));
  protected readonly face = live(() => faceOf(this.personne, this.jour.options()));
  protected readonly nom = live(
    () => shortNames(this.personne, this.jour.options().nomPrenomFirst).nomComplet,
  );
  protected readonly choix = computed(() =>
    choixOf(this.etat(), this.etat().presenceCourrante.horairecode, {
      allowEdit: this.jour.allowEdit(),
      isSchool: this.jour.isSchool(),
    }).map((geste) => {
      // A gesture for which no code is found is still offered, with `code` undefined.
      const code = getHoraireCodeByCode(this.jour.horaireCodes(), geste);
      return { geste, texte: textes[geste], code: code && display(code) };
    }),
  );

  /**
   * Each row ends with its condition, and the order of rows is the order of the result. With
   * `attente` true outside school, editing allowed, no note and moving switched off, `heures` and
   * `confirmer` remain. `horaire` needs school, the access right and a connection together.
   */
  protected readonly actions = computed(() => {
    const { attente, hasHoraireNote } = this.etat();
    const isSchool = this.jour.isSchool();
    const shown: [Action, string, string, boolean][] = [
      ['deplacer', 'Déplacer', 'fa-exchange', this.jour.options().presenceDeplacement],
      ['heures', 'Heures', 'fa-clock', this.jour.allowEdit()],
      [
        'horaire',
        'Horaire',
        'fa-calendar',
        isSchool && this.jour.droits().hasAccesEnfants && this.isOnline(),
      ],
      ['note', 'Note', 'fa-sticky-note', hasHoraireNote],
      ['confirmer', 'Demander aux parents', 'fa-comment', attente && !isSchool],
    ];
    return shown
      .filter(([, , , isShown]) => isShown)
      .map(([action, texte, icone]) => ({ action, texte, icone }));
  });
}

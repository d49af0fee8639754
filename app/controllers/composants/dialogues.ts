import { Component, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { html } from '#kit/markup/markup';
import { Choices } from '../../common/choices.ts';
import { Common } from '../../common/common.ts';
import { ConfirmDialog } from '../../common/confirmDialog.ts';
import { events } from '../../common/events.ts';
import { Logger } from '../../common/logger.ts';
import { SynchroService } from '../../services/synchroService.ts';
import { AddChildrenModal } from '../enfants/service/addChildrenModal.ts';

const items = ['Tremblay, Julie', 'Gagnon, Marc', 'Côté, Élodie', 'Roy, Noah'].map((description, id) => ({
  id,
  description,
}));

/** Every dialog and message that a screen can show. */
@Component({
  selector: 'app-dialogues',
  template: `
    @for (example of examples; track example.name) {
      <button matButton="outlined" type="button" (click)="show(example.open)">{{ example.name }}</button>
    }
    <p>{{ answer() }}</p>
  `,
  styles: `
    button {
      margin: 0 8px 8px 0;
    }
  `,
  imports: [MatButton],
})
export class Dialogues {
  private readonly choices = inject(Choices);
  private readonly common = inject(Common);
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly logger = inject(Logger);
  private readonly synchroService = inject(SynchroService);
  protected readonly answer = signal('');

  protected readonly examples: readonly { name: string; open: () => unknown }[] = [
    { name: 'Message', open: () => this.confirmDialog.show('Le code est invalide.') },
    {
      name: 'Question',
      open: () =>
        this.confirmDialog.show({
          message: html`Retirer <b>${'Léa <Tremblay>'}</b> du groupe?`,
          okLabel: 'Retirer',
          otherLabel: 'Retirer et aviser les parents',
          cancelLabel: 'Annuler',
        }),
    },
    {
      name: 'Texte à saisir',
      open: () => this.confirmDialog.prompt({ title: 'Suppression', message: 'Tapez « supprimer ».' }),
    },
    { name: 'Choix', open: () => this.choices.selectItem('Parent', items) },
    { name: 'Plusieurs choix', open: () => this.choices.selectMultipleItems('Parents', 'Nom', items) },
    { name: 'Liste', open: () => this.choices.showList('Historique', items, 'description') },
    { name: 'Date', open: () => this.choices.selectDate() },
    {
      name: 'Date et heure',
      open: () => this.choices.selectDate({ title: "Planifier l'envoi", time: true, min: new Date() }),
    },
    { name: 'Synchronisation', open: () => this.synchroService.open({ type: 'Data' }) },
    {
      name: "Ajout d'enfants",
      open: () =>
        this.common.showUibModal(AddChildrenModal, undefined, { windowClass: 'add-children-modal' }),
    },
    { name: 'Succès', open: () => this.logger.getLogFn('dialogues', 'success')('Courriel envoyé') },
    {
      name: 'Avertissement',
      open: () => this.logger.getLogFn('dialogues', 'warning')('Installation non-enregistrée.'),
    },
    { name: 'Erreur', open: () => Promise.reject(new Error('Le serveur a refusé la demande.')) },
    {
      name: 'Bouton flottant',
      open: () =>
        this.common.broadcast(events.fabButton, {
          fabButtonVisible: true,
          fabButtonType: 'mail',
          fabButtonSub1Type: 'mail',
          fabButtonSub1Label: 'Envoyer aux parents',
          fabButtonSub2Type: 'print',
          fabButtonSub2Label: 'Imprimer',
        }),
    },
  ];

  protected async show(open: () => unknown): Promise<void> {
    this.answer.set(JSON.stringify(await open()) ?? '');
  }
}

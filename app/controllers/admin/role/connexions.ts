import { Component, computed, inject } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { live } from '#kit/entities/live';
import { ProblemsOf } from '#kit/entities/problemsOf';
import { Field } from '#kit/fields/field';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { once } from '../../../layout/once.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { orTell } from '../../../services/failure.ts';
import { Questions } from '../../../services/questions.ts';
import { EtatDuCompte } from '../utilisateurs/etatCompte.ts';
import { DossierUtilisateur } from './dossier.ts';

/** Opens the communication notebook. */
const roleNorvise = 51;

/** The addresses by which a person signs in. */
@Component({
  selector: 'app-connexions-utilisateur',
  templateUrl: './connexions.html',
  styleUrl: './connexions.scss',
  imports: [EtatDuCompte, Field, MatButton, ProblemsOf],
})
export class Connexions {
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly datacontext = inject(Datacontext);
  private readonly questions = inject(Questions);
  protected readonly dossier = inject(DossierUtilisateur);

  protected readonly hasNorvise = live(
    () => !!this.datacontext.role_personne.base.getLocalById([roleNorvise, this.dossier.id]),
  );
  protected readonly placeholder = computed(() =>
    this.dossier.readonlyEmploye()
      ? "Aucune adresse courriel personnelle n'est indiquée"
      : "Aucune adresse courriel n'est indiquée",
  );

  protected readonly exportToNorvise = once(async () => {
    const message =
      "L'employé sera dorénavant exporté automatiquement vers le Norvise en utilisant l'adresse courriel professionnelle. Les adresses courriel utilisées par l'employé seront remplacées. Cette action est irréversible. Voulez-vous poursuivre ?";
    if (!(await this.confirmDialog.agrees(message, 'OK'))) return;
    const { id } = this.dossier;
    const done = this.questions.do('account/delexsyncnorvise', { id });
    this.dossier.useEmailWorkNorvise.set(
      await orTell(this.confirmDialog, "L'exportation n'a pas pu être activée", done),
    );
  });
}

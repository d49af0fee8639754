import { Component, computed, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { typePersonne } from '#domain/entities/codes';
import type { Entity } from '#domain/entities/index';
import { prenomNom } from '#domain/rules/noms';
import { adresseFixe } from '#domain/rules/registration';
import { ProblemsOf } from '#kit/entities/problemsOf';
import { CheckField } from '#kit/fields/check';
import { ChoiceField } from '#kit/fields/choice';
import { Field } from '#kit/fields/field';
import { Icon } from '#kit/icons/icon';
import { ConfirmDialog } from '../../../../common/confirmDialog.ts';
import { ModalFrame } from '../../../../common/modal/frame.ts';
import { Modal } from '../../../../common/modal/modal.ts';
import { color, sansEnvois } from '../../../../common/texts.ts';
import { once } from '../../../../layout/once.ts';
import { Datacontext } from '../../../../services/datacontext.ts';
import { NetworkManager } from '../../../../services/networkManager.ts';
import { AccountService } from '../../../account/service/accountService.ts';
import type { Dossier } from '../dossier.ts';
import { PuceAcces } from '../../../puces/service/puceAcces.ts';
import { porteurContact } from './porteur.ts';
import { relations } from './contacts.ts';

interface ContactParams {
  readonly dossier: Dossier;
  readonly lien: Entity<'personne_lien'>;
  readonly personne: Entity<'personne'>;
}

/** A contact of a child. What is written here waits for the save of the file; only a deletion happens at once. */
@Component({
  selector: 'app-contact-modal',
  templateUrl: './contactModal.html',
  styleUrl: './contactModal.scss',
  imports: [CheckField, ChoiceField, Field, Icon, MatButton, ModalFrame, ProblemsOf, PuceAcces],
})
export class ContactModal {
  private readonly accountService = inject(AccountService);
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly datacontext = inject(Datacontext);
  private readonly networkManager = inject(NetworkManager);
  readonly modal = inject<Modal<ContactParams, void>>(Modal);
  protected readonly dossier = this.modal.params.dossier;
  protected readonly lien = this.modal.params.lien;
  protected readonly personne = this.modal.params.personne;

  protected readonly porteur = porteurContact(this.personne);
  protected readonly relations = relations;
  protected readonly sansEnvois = sansEnvois;
  protected readonly isOld = this.dossier.bcSwitch().old_contact_system === 1;
  private readonly isChild = this.personne.personne_type_id === typePersonne.enfant;
  protected readonly fixe = computed(
    () => !this.dossier.bcSwitch().modif_contact || !this.dossier.canEditContacts() || this.isChild,
  );
  protected readonly adresseFixe = adresseFixe;
  /** As long as the server has not said that the address may be written, it may not. */
  private readonly isLibre = signal(false);
  protected readonly isAdresseFixe = computed(
    () => !this.dossier.isAdmin() && !this.personne.isNew && !this.isLibre(),
  );
  /** Parents change their own picture alone. */
  protected readonly canTakePhoto = computed(
    () => this.dossier.isEditableEduc || this.dossier.isSelf(this.personne),
  );
  protected readonly canDelete = computed(() => !this.personne.isNew && this.dossier.canEditContacts());
  protected readonly cadre = computed(() =>
    this.personne.couleur_photo ? color(this.personne.couleur_photo) : null,
  );

  /** Her phone is lost, and with it the codes by which she signs in. */
  protected readonly canResetOtp = computed(
    () => this.dossier.isAdmin() && !this.personne.isNew && !!this.personne.usager && !this.isChild,
  );
  protected readonly resetOtp = once(() => this.accountService.confirmResetOtp(this.personne.id!));

  constructor() {
    if (!this.fixe() && this.isAdresseFixe()) void this.askAdresse();
  }

  private async askAdresse(): Promise<void> {
    const request = { params: { contactId: this.personne.id }, isUnseen: true, noRetryDialog: true };
    const answer = this.networkManager.ask<boolean>('personne/adresseLibre', request);
    this.isLibre.set(await answer.catch(() => false));
  }

  protected readonly takePhoto = once(() => this.dossier.takePhoto(this.personne));

  protected readonly close = (): void => {
    if (this.datacontext.validate(['personne', 'personne_lien'])) this.modal.close();
  };

  /** Closing a contact without a name gives her up, as "Annuler" does. */
  protected readonly leave = (): void => {
    const { isNew, nom, prenom } = this.personne;
    if (isNew && !nom && !prenom) this.cancel();
    else this.close();
  };

  protected readonly cancel = (): void => {
    const { documents, personne, personne_lien } = this.datacontext;
    for (const { id } of [...this.personne.documents]) documents.base.forget(id!);
    personne_lien.base.forget(this.lien.id!);
    personne.base.forget(this.personne.id!);
    this.modal.close();
  };

  protected readonly supprimerContact = once(async () => {
    const { id: contactId } = this.personne;
    const question = `Voulez-vous vraiment supprimer ${prenomNom(this.personne)} de la liste des contacts?`;
    if (!(await this.confirmDialog.agrees(question))) return;
    const params = { contactId, enfantId: this.dossier.id };
    const isDone = await this.networkManager
      .ask<boolean>('personne/supprimerContact', { params })
      .catch(() => false);
    if (isDone) this.forgetLiens(contactId!);
    else
      await this.confirmDialog.show({
        message: 'Un problème est survenu lors de la suppression du contact.',
        okLabel: 'OK',
      });
    this.modal.close();
  });

  private forgetLiens(personne_liee_id: string): void {
    const { base } = this.datacontext.personne_lien;
    const predicate = { personne_id: this.dossier.id, personne_liee_id };
    for (const { id } of base.getAllLocalSync({ predicate })) base.forget(id!);
  }
}

/*
 * Shows the document types as cards and lets the client accept the terms, turn types on or off and
 * correct what stands in an activation. Until an activation of the terms exists, their card is the
 * only one. Ordinary types are switched by creating or removing a local row, which the edition
 * then saves. Drug authorisations go through calls to the server instead, after which the rows are
 * loaded again. Both paths end by having Security update its own view of the activations, so a new
 * path has to do so too.
 */
import { Component, computed, inject, signal, untracked } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { typeDocument } from '#domain/entities/codes';
import type { Entity } from '#domain/entities/index';
import { accords } from '#domain/rules/protocoles';
import { live } from '#kit/entities/live';
import { CheckField } from '#kit/fields/check';
import { Field } from '#kit/fields/field';
import { Dots } from '#kit/loading/dots';
import { lines } from '#kit/markup/markup';
import { Common } from '../../../common/common.ts';
import { isEmailValid } from '../../../common/texts.ts';
import { config } from '../../../common/config.ts';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { ModalFrame } from '../../../common/modal/frame.ts';
import { Modal } from '../../../common/modal/modal.ts';
import { working } from '../../../common/working.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { Security } from '../../../services/security.ts';
import { DocumentSignatureService } from '../service/documentSignatureService.ts';

type Activation = Entity<'enfant_document_type_defaut'>;

/** Which documents the client has signed online, and what stands in them. */
@Component({
  selector: 'app-document-settings-modal',
  templateUrl: './documentSettingsModal.html',
  styleUrl: './documentSettingsModal.scss',
  imports: [CheckField, Dots, Field, MatButton, ModalFrame],
})
export class DocumentSettingsModal {
  readonly modal = inject<Modal<void, void>>(Modal);
  private readonly common = inject(Common);
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly datacontext = inject(Datacontext);
  /**
   * Has to stay below the datacontext field, because initializers run in the order they are
   * written.
   */
  private readonly edition = this.datacontext.edit();
  private readonly security = inject(Security);
  private readonly service = inject(DocumentSignatureService);

  protected readonly codes = typeDocument;
  protected readonly accords = accords;
  /**
   * The service's own signal, not a copy. This class never loads it, and while it is null neither
   * accepting the terms nor activating an ordinary type does anything.
   */
  protected readonly office = this.service.cachedData.bureauCoord;
  protected readonly work = working();
  /** What is typed for the insurer is no address: reports go on leaving for the last one. */
  protected readonly isUnknownAddress = signal(false);
  private readonly types = live(() => this.service.getAllDocumentTypeSync(true));
  protected readonly acceptance = live(() => this.service.getDocumentTypeDefautSync(typeDocument.conditions));
  /**
   * Pairs each type with its activation, which is undefined for a type that is not in use. The
   * filter yields a new array, so sorting in place leaves the list behind types as it was.
   */
  protected readonly cartes = computed(() =>
    this.types()
      .filter(({ id }) => id === typeDocument.conditions || this.acceptance())
      .sort((a, b) => a.id! - b.id!)
      .map((type) => ({ type, activation: this.service.getDocumentTypeDefautSync(type.id!) })),
  );

  /**
   * Gives false when the type of the terms or the office is not loaded. Once the row is there,
   * acceptance finds it and the other cards pass the filter.
   */
  protected readonly accept = () => this.service.accept();

  /** Saves this row alone; what is not valid is shown and stays. */
  protected async write(
    activation: Activation,
    changes: Partial<Pick<Activation, 'element_autorise' | 'duree_autorisation'>>,
  ): Promise<void> {
    Object.assign(activation, changes);
    await this.edition.save();
  }

  protected async writeInsurer(activation: Activation, address: string | null): Promise<void> {
    // An emptied field, or one of blanks only, becomes null. That counts as a valid choice: the
    // flag is cleared and null is saved, which removes the address.
    const element_autorise = address?.trim() || null;
    this.isUnknownAddress.set(!!element_autorise && !isEmailValid(element_autorise));
    // The flag is set before this test, and an invalid address never reaches the row, so a later
    // save of the edition cannot carry it along.
    if (!untracked(this.isUnknownAddress)) await this.write(activation, { element_autorise });
  }

  protected async activer(type: Entity<'enfant_document_type'>): Promise<void> {
    // Drugs leave before any row is created, since the server makes that change itself.
    if (type.id === typeDocument.medicament) return this.activerMedicaments();
    const office = untracked(this.office);
    if (!office) return;
    const row = this.datacontext.enfant.createDocumentTypeDefaut(type, office.id!);
    row.nom_autorise = office.nom;
    // Only incident reports start with an address, the configured one, which writeInsurer can
    // replace; other types start with an empty text.
    row.element_autorise = type.id === typeDocument.incident ? config.defaultInsurerEmail : '';
    row.duree_autorisation = 'Toute la fréquentation';
    await this.saveActivation();
  }

  protected async desactiver(activation: Activation): Promise<void> {
    if (activation.enfant_document_type_id === typeDocument.medicament) return this.desactiverMedicaments();
    this.datacontext.enfant.removeDocumentTypeDefaut(activation);
    await this.saveActivation();
  }

  /** What the server does not take is as it was before. */
  private saveActivation(): Promise<void> {
    return this.work(async () => {
      // Security is updated only once the save has gone through; after one that was given up, the
      // activations are what they were.
      if (await this.edition.saveOrGiveUp()) await this.security.updateDocumentTypeDefaut();
    });
  }

  private async activerMedicaments(): Promise<void> {
    if (await this.isOnPhone()) return;
    const message =
      "Si vous activez l'autorisation d'administration pour les médicaments, les médicaments des dossiers des enfants présentement dans l'onglet Médicaments seront transférés dans l'onglet Médical  sous la section autorisation de médicaments.";
    // Without her agreement nothing is sent and nothing is reloaded.
    if (await this.confirmDialog.agrees(message, 'Activer'))
      await this.onServer(() => this.service.activateDoc(typeDocument.medicament));
  }

  private async desactiverMedicaments(): Promise<void> {
    if (await this.isOnPhone()) return;
    const answer = await this.confirmDialog.prompt({
      message: lines(
        "Vous êtes sur le point de désactiver l'autorisation des médicaments. \n\nSi vous souhaitez supprimer toutes les autorisations créées, saisir 'supprimer'. À la prochaine réactivation, les médicaments des dossiers des enfants de l'onglet Médicaments seront à nouveau transférés dans l'onglet Médical. \n\nPour désactiver sans suppression, c'est-à-dire que vous garderez les autorisations actuelles à la prochaine activation et qu'aucun transfert ne sera effectué, saisir 'désactiver'.",
      ),
    });
    // Undefined means the prompt gave no answer, so it ends without a message. An empty text goes
    // on and is told that it matches no choice.
    if (answer === undefined) return;
    // Only the exact word deletes. 'supprimer' gives true; 'désactiver', with or without its
    // accent, gives false; anything else stops below, so a typing error never reaches the server.
    const deleteAll = answer === 'supprimer';
    if (!deleteAll && answer !== 'désactiver' && answer !== 'desactiver') {
      await this.confirmDialog.show(
        "Votre réponse ne correspond pas à un des choix suivants 'supprimer' ou 'désactiver'. Aucune action n'a été effectuée.",
      );
      return;
    }
    await this.onServer(() => this.service.desactivateDoc(typeDocument.medicament, deleteAll));
  }

  /**
   * True means the action must stop, and comes after the user has closed the explanation. Both
   * drug actions ask this first, before any question of their own.
   */
  private async isOnPhone(): Promise<boolean> {
    if (!this.common.isMobile()) return false;
    await this.confirmDialog.show({
      title: 'Fonctionnalité non-disponible',
      message:
        "L'activation ou la désactivation des autorisations des médicaments n'est pas disponible sur les appareils mobiles.",
      okLabel: 'OK',
    });
    return true;
  }

  /** The server changes the children's files too; the rows then tell where the type stands. */
  private onServer(action: () => Promise<unknown>): Promise<void> {
    return this.work(async () => {
      try {
        await action();
      } catch (error) {
        await this.service.tellChange("L'autorisation des médicaments n'a pas été modifiée", error);
      }
      // Reached after a failure too, as the catch does not rethrow: a change without an answer may
      // have been made all the same. Security comes last, once the rows are loaded again.
      this.datacontext.clearCached('enfant_document_type_defaut');
      await this.service.getAllDocumentTypeDefaut();
      await this.security.updateDocumentTypeDefaut();
    });
  }
}

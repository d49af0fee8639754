import { inject, untracked } from '@angular/core';
import { typeDocument } from '#domain/entities/codes';
import { de } from '#domain/rules/noms';
import { type Text, html } from '#kit/markup/markup';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { DocumentSignatureService, type Lot } from '../service/documentSignatureService.ts';
import { IncidentEditor, missingRole } from '../service/incidentEditor.ts';
import type { Ligne } from './lignesDocuments.ts';
import type { ListeDocuments } from './liste.ts';
import {
  bilanRappel,
  confirmerRappel,
  confirmerSuppression,
  familleDe,
  nonSignes,
  rienDeChoisi,
} from './textes.ts';

const idsNames = {
  fiche: 'enfantDocumentFicheIds',
  rapport: 'enfantDocumentIncidentIds',
  document: 'enfantDocumentIds',
} as const;

/** What an office does with the documents of a list. Each action checks the right, then asks, then acts. */
export class ActionsDocuments {
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly incidentEditor = inject(IncidentEditor);
  private readonly service = inject(DocumentSignatureService);
  private readonly liste: ListeDocuments;
  /** The chosen rows that the grid lets through. */
  private readonly prises: () => readonly Ligne[];
  private readonly famille;

  constructor(liste: ListeDocuments, prises: () => readonly Ligne[]) {
    this.liste = liste;
    this.prises = prises;
    this.famille = familleDe(liste.type);
  }

  async deleteAll(): Promise<void> {
    const lot = await this.lot('supprimer', 'Suppression');
    if (!lot) return;
    const message = confirmerSuppression(this.famille, this.isAll(lot));
    if (!(await this.confirmDialog.promptDeletion({ message }, { exact: true }))) return;
    await this.liste.change("La suppression n'a pas été effectuée", () =>
      this.famille === 'fiche' ? this.service.deleteAllFiche(lot) : this.service.deleteAllDoc(lot),
    );
  }

  async printAll(): Promise<void> {
    const lot = await this.lot('imprimer', 'Impression');
    if (!lot) return;
    const { printAllFiche, printAllIncident, printAllDoc } = this.service;
    const print = { fiche: printAllFiche, rapport: printAllIncident, document: printAllDoc }[this.famille];
    try {
      await print(lot);
    } catch (error) {
      await this.service.tell("Le document à imprimer n'a pas pu être préparé", error);
    }
  }

  /** Adds the documents that are missing. */
  async refreshAll(): Promise<void> {
    if (!(await this.isAllowed('actualiser la liste'))) return;
    const failure = "Les documents manquants n'ont pas pu être ajoutés";
    if (this.famille === 'fiche') {
      const isSure = await this.confirmDialog.agrees(
        "Toutes les fiches d'assiduité manquantes seront ajoutées et les fiches d'assiduité des enfants sans entente de services pour cette période seront supprimées. Les fiches signées sont conservées.",
        'Mettre à jour',
      );
      if (isSure) await this.liste.change(failure, () => this.service.refreshAllFiche(this.liste.demande));
      return;
    }
    const isSure = await this.confirmDialog.agrees(
      'Des documents seront ajoutés pour tous les enfants ayant une entente de service en vigueur. Voulez-vous poursuivre ?',
      'OK',
    );
    const lot = this.lotDe(untracked(this.liste.montrees));
    if (isSure) await this.liste.change(failure, () => this.service.refreshAllDoc(lot));
  }

  /** Reminds the parents. */
  async sendAll(): Promise<void> {
    const lot = await this.lot('envoyer de rappel', 'Envoi du rappel');
    if (!lot || !(await this.confirmDialog.agrees(confirmerRappel(this.famille, this.isAll(lot)), 'OK')))
      return;
    const { sendAllFiche, sendAllIncident, sendAllDoc } = this.service;
    const send = { fiche: sendAllFiche, rapport: sendAllIncident, document: sendAllDoc }[this.famille];
    await this.liste.change("Le rappel n'a pas été envoyé", async () => {
      const bilan = await send(lot);
      if (bilan?.sansCourriel) await this.say(bilanRappel(bilan));
    });
  }

  async sendAllInsurance(): Promise<void> {
    if (!(await this.isAllowed("envoyer les rapports à votre compagnie d'assurance"))) return;
    const address = this.service.getDocumentTypeDefautSync(typeDocument.incident)?.element_autorise;
    if (!address) {
      return this.say(
        "L'adresse courriel de votre compagnie d'assurance n'est pas définie dans les paramètres.",
      );
    }
    const prises = this.prises();
    if (!prises.length) return this.say(rienDeChoisi('Envoi', 'rapport'));
    const lot = this.lotDe(prises);
    const which = this.isAll(lot) ? '' : ' sélectionnés';
    const warning = nonSignes(prises.filter(({ signature }) => !signature).length);
    const question = html`Tous les rapports d'incidents${which} seront envoyés à votre compagnie d'assurance à
    l'adresse courriel suivante: ${address}. ${warning && html`<br /><b> ${warning} </b>`}Voulez-vous
    poursuivre ?`;
    if (!(await this.confirmDialog.agrees(question, 'OK'))) return;
    await this.liste.change("Les rapports n'ont pas été envoyés à la compagnie d'assurance", () =>
      this.service.sendAllIncidentInsurance(lot),
    );
  }

  async signPaperAll(): Promise<void> {
    if (this.liste.type === typeDocument.medicament) {
      return this.say(
        'Fonctionnalité non-disponible pour ce type de document.',
        'Fonctionnalité non-disponible',
      );
    }
    const chosen = await this.lot('marquer comme signé papier', 'Signature');
    if (!chosen) return;
    const { ids, ...lot } = chosen;
    const isSure = await this.confirmDialog.agrees(
      // Every row begins ticked: nobody signs more of them than she means to.
      `Documents concernés : ${ids.length}. Le ou les document(s) sélectionnés seront marqués comme étant signés papier. Vous devez conserver la ou les copies papier. Voulez-vous poursuivre ?`,
      'Signer',
    );
    if (!isSure) return;
    await this.liste.change("Les documents n'ont pas été marqués comme signés", () =>
      this.service.signPaper({ ...lot, [idsNames[this.famille]]: ids }),
    );
  }

  async deleteSignature(ligne: Ligne): Promise<void> {
    if (!(await this.isAllowed('supprimer une signature parent')) || !ligne.signature) return;
    const again =
      ' Vous devrez renvoyer de nouveau le rapport au parent pour obtenir une nouvelle signature.';
    const isSure = await this.confirmDialog.agrees(
      `Voulez-vous vraiment supprimer la signature du parent ${de(ligne.nom)}?${this.famille === 'rapport' ? again : ''}`,
      'Supprimer',
    );
    if (!isSure) return;
    const { ids, ...lot } = this.lotDe([ligne]);
    await this.liste.change("La signature n'a pas été supprimée", () =>
      this.service.deleteSignature({
        ...lot,
        [idsNames[this.famille]]: ids,
        enfantDocumentIds: [ligne.documentId],
      }),
    );
  }

  async addIncident(): Promise<void> {
    if (untracked(this.liste.filtre) === 'signed') {
      return this.say(
        "Vous devez être positionné dans la section 'Tous' ou 'Non-signé' pour être en mesure d'ajouter un nouveau rapport.",
        'Autorisation',
      );
    }
    if (await this.incidentEditor.add(undefined, this.limites())) await this.liste.load();
  }

  async editIncident({ id }: Ligne): Promise<void> {
    const incident = this.liste.incident(id);
    if (incident && (await this.incidentEditor.edit(incident, this.limites()))) await this.liste.load();
  }

  private limites() {
    const { dateDebut, dateFin } = this.liste.demande;
    return { min: dateDebut, max: dateFin };
  }

  /** What an action is about; nothing when it may not run, or nothing is chosen. */
  private async lot(action: string, name: string): Promise<Lot | null> {
    if (!(await this.isAllowed(action))) return null;
    const prises = this.prises();
    if (prises.length) return this.lotDe(prises);
    await this.say(rienDeChoisi(name, this.famille));
    return null;
  }

  private lotDe(lignes: readonly Ligne[]): Lot {
    const { dateDebut, dateFin, statut, enfantDocumentTypeId } = this.liste.demande;
    const ids = lignes.map(({ id, documentId }) => (this.famille === 'document' ? documentId : id));
    return { dateDebut, dateFin, statut, enfantDocumentTypeId, ids };
  }

  private readonly isAll = ({ ids }: Lot) => ids.length >= untracked(this.liste.montrees).length;

  private async isAllowed(action: string): Promise<boolean> {
    if (untracked(this.service.cachedData.canEditFiche) ?? (await this.service.canEditFiche())) return true;
    await this.say(missingRole(action, 'Accès gestionnaire'), 'Autorisation');
    return false;
  }

  private async say(message: Text, title?: string): Promise<void> {
    await this.confirmDialog.show({ message, title, okLabel: 'OK' });
  }
}

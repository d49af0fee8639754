import { NgTemplateOutlet } from '@angular/common';
import { Component, computed, inject, viewChild } from '@angular/core';
import { MatButton, MatIconButton } from '@angular/material/button';
import { MatButtonToggle, MatButtonToggleGroup } from '@angular/material/button-toggle';
import { typeDocument } from '#domain/entities/codes';
import { de } from '#domain/rules/noms';
import { Avatar } from '#kit/avatar/avatar';
import { Grid } from '#kit/grid/grid';
import { GridCell, GridHeader } from '#kit/grid/templates';
import { Tools } from '#kit/grid/tools';
import { Icon } from '#kit/icons/icon';
import { Common } from '../../../common/common.ts';
import { ModalFrame } from '../../../common/modal/frame.ts';
import { Modal } from '../../../common/modal/modal.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { faceOf } from '../../../services/grids.ts';
import { DocumentSignatureService } from '../service/documentSignatureService.ts';
import { ActionsDocuments } from './actions.ts';
import { colonnesDe } from './colonnes.ts';
import { DrugEditModal } from './drugEditModal.ts';
import type { Filtre, Ligne } from './lignesDocuments.ts';
import { type ListeDemandee, ListeDocuments } from './liste.ts';
import { PoidsInitialesEditModal } from './poidsInitialesEditModal.ts';

/** A button above the list. */
interface Outil {
  readonly text: string;
  readonly icon: string;
  readonly run: () => Promise<void>;
}

/** The children's documents of one type and period, with what the office does with them. */
@Component({
  selector: 'app-document-signature-modal',
  templateUrl: './documentSignatureModal.html',
  styleUrl: './documentSignatureModal.scss',
  imports: [
    Avatar,
    Grid,
    GridCell,
    GridHeader,
    Icon,
    MatButton,
    MatButtonToggle,
    MatButtonToggleGroup,
    MatIconButton,
    ModalFrame,
    NgTemplateOutlet,
    Tools,
  ],
})
export class DocumentSignatureModal {
  protected readonly de = de;
  readonly modal = inject<Modal<ListeDemandee, void>>(Modal);
  private readonly common = inject(Common);
  private readonly service = inject(DocumentSignatureService);
  protected readonly grid = viewChild<Grid<Ligne>>(Grid);

  protected readonly liste = new ListeDocuments(this.modal.params);
  protected readonly actions = new ActionsDocuments(this.liste, () => this.prises());
  protected readonly isIncident = this.liste.type === typeDocument.incident;
  protected readonly isFiche = this.liste.type === typeDocument.assiduite;
  /** Cells with a button that leads to more. */
  protected readonly suites = [
    {
      field: 'incident',
      titre: 'Incident\u00a0:',
      label: 'Modifier le rapport ',
      icon: 'fa-pencil',
      open: (ligne: Ligne) => this.actions.editIncident(ligne),
    },
    {
      field: 'poids',
      titre: 'Poids\u00a0:',
      label: 'Tous les poids ',
      icon: 'fa-list',
      open: (ligne: Ligne) => this.showPoidsDetailsModal(ligne),
    },
    {
      field: 'medicaments',
      titre: '',
      label: 'Médicaments ',
      icon: 'fa-list',
      open: (ligne: Ligne) => this.showDrugDetailsModal(ligne),
    },
  ] as const;
  protected readonly faceOf = faceOf;
  protected readonly filtres = this.filtresOfferts();
  protected readonly outils = computed(() => this.outilsOfferts());
  protected readonly grille = inject(Datacontext).getGridOptions<Ligne>({
    columns: colonnesDe(this.liste.type),
    selectable: 'multiple',
    avatar: true,
    showCadreCouleur: true,
    sort: { field: 'nom' },
    excelFileName: this.modal.params.title,
    pdfFileName: this.modal.params.title,
  });

  constructor() {
    void this.liste.load();
  }

  protected async openPdfDoc({ id, documentId, personneId }: Ligne): Promise<void> {
    try {
      await this.service.editForm({
        personneId,
        enfantDocumentId: documentId,
        enfantDocumentFicheId: this.isFiche ? id : 0,
        ...(this.isIncident && { enfantDocumentIncidentId: id }),
      });
    } catch (error) {
      await this.service.tell("Le document n'a pas pu être ouvert", error);
    }
  }

  private async showPoidsDetailsModal({ documentId }: Ligne): Promise<void> {
    const params = { enfantDocumentId: documentId, title: 'Détails des poids' };
    if (await this.common.showUibModal(PoidsInitialesEditModal, params)) await this.liste.load();
  }

  private async showDrugDetailsModal({ documentId }: Ligne): Promise<void> {
    const params = { enfantDocumentId: documentId, title: 'Détails des médicaments' };
    await this.common.showUibModal(DrugEditModal, params);
  }

  /** The chosen rows that search and column filters let through. */
  private prises(): readonly Ligne[] {
    const chosen = new Set(this.liste.selection().map(({ id }) => id));
    return (this.grid()?.found() ?? []).filter(({ id }) => chosen.has(id));
  }

  private filtresOfferts(): readonly {
    readonly filtre: Filtre;
    readonly text: string;
    readonly icon: string;
  }[] {
    const e = this.isFiche ? 'e' : '';
    const filtres = [
      { filtre: 'all', text: this.isFiche ? 'Toutes' : 'Tous', icon: 'fa-table-cells' },
      { filtre: 'signed', text: `Signé${e}`, icon: 'fa-signature' },
      { filtre: 'unsigned', text: `Non-signé${e}`, icon: 'fa-pencil' },
      { filtre: 'notrequired', text: 'Non-requis', icon: 'fa-circle-xmark' },
    ] as const;
    return this.liste.type === typeDocument.medicament ? filtres : filtres.slice(0, 3);
  }

  private outilsOfferts(): readonly Outil[] {
    const { actions, isIncident } = this;
    const assurance = {
      text: "Envoyer à la compagnie d'assurance",
      icon: 'fa-at',
      run: () => actions.sendAllInsurance(),
    };
    const completer = {
      text: 'Ajouter les documents manquants',
      icon: 'fa-file-circle-plus',
      run: () => actions.refreshAll(),
    };
    // The director signs the sheets of earlier periods too.
    const canComplete = this.isFiche ? this.liste.isActive : this.liste.isExpected;
    const supprimer = { text: 'Supprimer', icon: 'fa-trash', run: () => actions.deleteAll() };
    return [
      { text: 'Imprimer', icon: 'fa-print', run: () => actions.printAll() },
      { text: 'Marquer comme signé papier', icon: 'fa-file-signature', run: () => actions.signPaperAll() },
      { text: 'Envoyer un rappel aux parents', icon: 'fa-envelope', run: () => actions.sendAll() },
      ...(isIncident ? [assurance] : canComplete ? [completer] : []),
      ...(this.modal.params.canDelete && this.service.cachedData.canEditFiche() ? [supprimer] : []),
      { text: 'Actualiser', icon: 'fa-arrows-rotate', run: () => this.liste.load() },
    ];
  }
}

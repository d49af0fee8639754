import { NgTemplateOutlet } from '@angular/common';
import { Component, computed, inject, signal } from '@angular/core';
import { MatButton, MatIconButton } from '@angular/material/button';
import { typeDocument } from '#domain/entities/codes';
import type { Entity } from '#domain/entities/index';
import { live } from '#kit/entities/live';
import { Grid } from '#kit/grid/grid';
import { GridCell } from '#kit/grid/templates';
import { Icon } from '#kit/icons/icon';
import { today } from '#kit/timing/house';
import { Common } from '../../../../common/common.ts';
import { Datacontext } from '../../../../services/datacontext.ts';
import { DocumentSignatureService } from '../../service/documentSignatureService.ts';
import { ChargementFrame, charger } from '../chargement.ts';
import { Dossier } from '../dossier.ts';
import { DocumentsEnfant } from '../signatures/documents.ts';
import { type Ligne, acetaminopheneOf, autorisationsOf } from '../signatures/lignesSignatures.ts';
import { ListeDocuments, signature } from '../signatures/liste.ts';
import { Signataire } from '../signatures/signataire.ts';
import { HistoriquePoids } from './historiquePoids.ts';
import { SanteModal, type SanteParams } from './santeModal.ts';

interface LigneSante {
  readonly id: number | null;
  readonly description: string;
  readonly note: string | null;
}
const wide = '(min-width: 922px)';

/** A child's allergies and drugs, and what her parents allow to be given. */
@Component({
  selector: 'app-medical',
  templateUrl: './section.html',
  styleUrl: './section.scss',
  imports: [
    ChargementFrame,
    Grid,
    GridCell,
    Icon,
    ListeDocuments,
    MatButton,
    MatIconButton,
    NgTemplateOutlet,
  ],
})
export class Medical {
  private readonly common = inject(Common);
  private readonly datacontext = inject(Datacontext);
  private readonly service = inject(DocumentSignatureService);
  protected readonly dossier = inject(Dossier);
  protected readonly signataire = new Signataire(this.dossier);
  protected readonly loaded = new DocumentsEnfant(this.dossier.id);

  protected readonly types = typeDocument;
  protected readonly canEdit = computed(() => this.dossier.isEditableEduc || this.dossier.isEditable19());
  private readonly isActive = (type: number) =>
    this.dossier.activations().filter(({ enfant_document_type_id: id }) => id === type).length === 1;
  protected readonly hasAcetaminophene = computed(() => this.isActive(typeDocument.acetaminophene));
  protected readonly hasAutorisations = computed(() => this.isActive(typeDocument.medicament));

  protected readonly choixAllergies = live(() => this.datacontext.allergie.base.getAllLocalSync());
  protected readonly allergies = live(() =>
    this.datacontext.allergie_personne.base
      .getAllLocalSync({ predicate: { personne_id: this.dossier.id } })
      .map(({ id, allergie, note }) => ({ id, description: allergie?.description ?? '', note })),
  );
  protected readonly medicaments = live(() =>
    this.datacontext.medicament
      .getAllPersonneSync(this.dossier.id)
      .map(({ id, medicament, note }) => ({ id, description: medicament?.description ?? '', note })),
  );
  protected readonly grilles = {
    allergies: this.grilleOf('Allergie', 'Détails allergies'),
    medicaments: this.grilleOf('Médicament', 'Détails'),
  };

  private readonly poids = signal<readonly Entity<'enfant_document_poids'>[]>([]);
  private readonly autorisations = signal<readonly Entity<'enfant_document_autorisation_medicament'>[]>([]);
  protected readonly acetaminophene = computed(() =>
    acetaminopheneOf(this.loaded.details(), this.poids(), this.loaded.titleOf()),
  );
  protected readonly autorises = computed(() =>
    autorisationsOf(this.autorisations(), this.dossier.enfant()!, today()),
  );
  protected readonly colonnes = {
    acetaminophene: [
      { field: 'poids', title: 'Poids', width: 200 },
      { field: 'initiales', title: 'Initiales', width: 240, sortable: false, filterable: false },
      { field: 'initialeLe', title: 'Initialé le' },
      ...signature,
    ],
    autorisations: [
      { field: 'titre', title: 'Médicaments', width: 200, wraps: true },
      { field: 'echeance', title: 'Échéance', width: 170 },
      { field: 'statut', title: 'Autorisation', width: 150, filterable: 'multiple' as const },
      // A dose that is cut off is none.
      { field: 'instructions', title: 'Instructions', wraps: true },
      ...signature,
    ],
  };

  protected readonly chargement = charger(3, async () => {
    const { id } = this.dossier;
    const { allergie, allergie_personne, enfant, medicament } = this.datacontext;
    await this.service.checkDefault(id).catch(() => undefined);
    const [poids, autorisations] = await Promise.all([
      enfant.getAllPoidsEnfant(id),
      enfant.getAllAutorisationMedicament(id),
      this.loaded.load(),
      allergie.base.getAll(),
      // A colleague may have entered one since this page was opened.
      allergie_personne.getAll({ forceRemote: true, predicate: { personne_id: id }, expands: 'allergie' }),
      medicament.getAll({ forceRemote: true }),
      medicament.getAllSystem(),
      enfant.getAllMedicamentsPersonne(id, true),
    ]);
    this.poids.set(poids);
    this.autorisations.set(autorisations);
  });

  protected open(kind: SanteParams['kind'], ligne?: LigneSante): void {
    if (!this.canEdit()) return;
    const params: SanteParams = {
      kind,
      enfantId: this.dossier.id,
      id: ligne?.id,
      aideListe: this.dossier.aideListe(),
    };
    void this.common.showUibModal(SanteModal, params);
  }

  /** The page on which parents write what drugs may be given. */
  protected async addMedicament(): Promise<void> {
    const document = this.loaded
      .details()
      .find(({ enfant_document }) => enfant_document?.enfant_document_type_id === typeDocument.medicament);
    if (document) await this.signataire.sign({ aSigner: { enfantDocumentId: document.enfant_document_id! } });
  }

  protected showPoids({ aSigner: { enfantDocumentId } }: Ligne): void {
    const { signataire } = this;
    void this.common.showUibModal(HistoriquePoids, { enfantDocumentId, signataire });
  }

  private grilleOf(title: string, details: string) {
    return this.datacontext.getGridOptions<LigneSante>({
      hideToolbar: true,
      sort: { field: 'description' },
      columns: [
        { field: 'description', title, width: 200, wraps: true, media: wide },
        { field: 'note', title: 'Notes', wraps: true, media: wide },
        {
          field: 'details',
          title: details,
          value: ({ description, note }) => `${title} : ${description}` + (note ? `, notes : ${note}` : ''),
          media: `not all and ${wide}`,
        },
      ],
    });
  }
}

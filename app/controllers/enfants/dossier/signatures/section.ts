import { Component, computed, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { typeDocument } from '#domain/entities/codes';
import type { Entity } from '#domain/entities/index';
import { Icon } from '#kit/icons/icon';
import { Choices } from '../../../../common/choices.ts';
import { Datacontext } from '../../../../services/datacontext.ts';
import { DocumentSignatureService } from '../../service/documentSignatureService.ts';
import { IncidentEditor } from '../../service/incidentEditor.ts';
import { ChargementFrame, charger } from '../chargement.ts';
import { Dossier } from '../dossier.ts';
import { type Ligne, documentsOf, fichesOf, incidentsOf } from './lignesSignatures.ts';
import { ListeDocuments, signature } from './liste.ts';
import { DocumentsEnfant } from './documents.ts';
import { Signataire } from './signataire.ts';

const notNew: readonly (number | null)[] = [
  typeDocument.acetaminophene,
  typeDocument.assiduite,
  typeDocument.medicament,
];

/** What a child's parents sign: forms, incident reports and attendance sheets. */
@Component({
  selector: 'app-signatures',
  template: `
    <app-chargement [of]="chargement">
      @if (!dossier.isParent) {
        <button matButton="filled" type="button" (click)="addForm()">
          <app-icon name="fa-plus" /> Nouveau
        </button>
      }
      @if (documents().length) {
        <app-liste-documents
          label="Document"
          [lignes]="documents()"
          [columns]="colonnes.documents"
          (sign)="signataire.sign($event)"
        />
      }
      @if (rapports().length) {
        <app-liste-documents
          label="Incidents"
          [lignes]="rapports()"
          [columns]="colonnes.incidents"
          [canEdit]="!dossier.isParent"
          [inerts]="['titre', 'carte']"
          (sign)="signataire.sign($event)"
          (edit)="editIncident($event)"
        />
      }
      @if (assiduite().length) {
        <app-liste-documents
          label="Fiche"
          [lignes]="assiduite()"
          [columns]="colonnes.fiches"
          (sign)="signataire.sign($event)"
        />
      }
      @if (!documents().length && !rapports().length && !assiduite().length) {
        <p class="vide">Aucun document à signer.</p>
      }
    </app-chargement>
  `,
  styles: `
    app-liste-documents {
      margin-top: 16px;
    }
    .vide {
      color: var(--app-quiet);
    }
  `,
  imports: [ChargementFrame, Icon, ListeDocuments, MatButton],
})
export class Signatures {
  private readonly choices = inject(Choices);
  private readonly datacontext = inject(Datacontext);
  private readonly incidentEditor = inject(IncidentEditor);
  private readonly service = inject(DocumentSignatureService);
  protected readonly dossier = inject(Dossier);
  protected readonly signataire = new Signataire(this.dossier);
  private readonly loaded = new DocumentsEnfant(this.dossier.id);

  protected readonly colonnes = {
    documents: [{ field: 'titre', title: 'Document' }, ...signature],
    incidents: [
      { field: 'titre', title: 'Incident', wraps: true },
      { field: 'moment', title: 'Date', width: 160 },
      ...signature,
    ],
    fiches: [{ field: 'titre', title: "Fiche d'assiduité" }, ...signature],
  };

  private readonly fiches = signal<readonly Entity<'enfant_document_fiche'>[]>([]);
  private readonly incidents = signal<readonly Entity<'enfant_document_incident'>[]>([]);
  protected readonly documents = computed(() => documentsOf(this.loaded.details(), this.loaded.titleOf()));
  protected readonly rapports = computed(() => incidentsOf(this.incidents()));
  protected readonly assiduite = computed(() => fichesOf(this.fiches(), this.loaded.titleOf()));

  protected readonly chargement = charger(16, async () => {
    // The server completes the documents that the child lacks; without it the others still show.
    await this.service.checkDefault(this.dossier.id).catch(() => undefined);
    const query = { forceRemote: true, parameters: { enfantId: this.dossier.id } };
    const [fiches, incidents] = await Promise.all([
      this.datacontext.enfant.getAllFiches(query),
      this.datacontext.enfant.getAllIncidents(query),
      this.loaded.load(),
    ]);
    this.fiches.set(fiches);
    this.incidents.set(incidents);
  });

  protected async addForm(): Promise<void> {
    const types = this.loaded
      .types()
      .filter(({ id }) => id! > 0 && !notNew.includes(id))
      .map(({ id, description }) => ({ id: id!, description: description ?? '' }));
    const type = await this.choices.selectItem('Nouveau', types);
    if (type?.id !== typeDocument.incident) return type && this.signataire.add(type.id);
    if (await this.incidentEditor.add(this.dossier.id)) await this.chargement.reload();
  }

  protected async editIncident({ incident }: Ligne): Promise<void> {
    if (incident && (await this.incidentEditor.edit(incident))) await this.chargement.reload();
  }
}

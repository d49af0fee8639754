import { computed, inject, signal, untracked } from '@angular/core';
import { etat, typeDocument } from '#domain/entities/codes';
import { rentree } from '#domain/rules/anneeScolaire';
import { writeDate } from '#kit/fields/write';
import { houseTime } from '#kit/timing/house';
import { Datacontext } from '../../../services/datacontext.ts';
import { Security } from '../../../services/security.ts';
import { DocumentSignatureService, type Etendue } from '../service/documentSignatureService.ts';
import { type Documents, type Filtre, type Ligne, filtrer, lignesDe } from './lignesDocuments.ts';

export interface ListeDemandee extends Required<Etendue> {
  readonly title: string;
  readonly filter: Filtre;
  readonly enfantDocumentTypeId: number;
  readonly canDelete: boolean;
}

/** The documents of one type and period: what the server has, what the filter shows, and what is chosen. */
export class ListeDocuments {
  private readonly datacontext = inject(Datacontext);
  private readonly security = inject(Security);
  private readonly service = inject(DocumentSignatureService);
  readonly demande: ListeDemandee;
  readonly type: number;

  /** Its children are still here. */
  readonly isActive: boolean;
  /** They are to have this document now: it can be added where it is missing. */
  readonly isExpected: boolean;

  private readonly documents = signal<Documents | null>(null);
  private loads = 0;
  readonly loading = signal(true);
  readonly hasFailed = signal(false);
  readonly filtre = signal<Filtre>('all');
  readonly selection = signal<readonly Ligne[]>([]);
  /** The chosen rows that showed last. A filter without any row forgets none of them. */
  private retenues: ReadonlySet<number> = new Set();

  readonly lignes = computed(() => {
    const documents = this.documents();
    return documents ? lignesDe(this.type, documents, this.service.cachedData.incidentSentStatus()) : [];
  });
  readonly montrees = computed(() => filtrer(this.lignes(), this.filtre()));
  readonly totaux = computed(() => {
    const count = (filtre: Filtre) => filtrer(this.lignes(), filtre).length;
    return {
      all: count('all'),
      signed: count('signed'),
      unsigned: count('unsigned'),
      notrequired: count('notrequired'),
    };
  });

  constructor(demande: ListeDemandee) {
    this.demande = demande;
    this.type = demande.enfantDocumentTypeId;
    this.filtre.set(demande.filter);
    this.isActive = demande.statut === etat.actif;
    this.isExpected = this.isActive && demande.dateFin >= writeDate(rentree(houseTime()));
  }

  montrer(filtre: Filtre): void {
    this.retenir();
    this.filtre.set(filtre);
  }

  /** The first time all rows are chosen; afterwards those that show and were chosen stay so. */
  async load(): Promise<void> {
    const load = ++this.loads;
    const isFirst = !untracked(this.documents);
    this.loading.set(true);
    this.hasFailed.set(false);
    this.retenir();
    try {
      const documents = await this.ask();
      if (load !== this.loads) return;
      this.documents.set(documents);
      const lignes = untracked(this.lignes);
      this.selection.set(isFirst ? lignes : lignes.filter(({ id }) => this.retenues.has(id)));
    } catch (error) {
      if (load !== this.loads) return;
      console.error(error);
      this.hasFailed.set(true);
    }
    this.loading.set(false);
  }

  /** Runs an action that changes the documents, then loads them anew. A failure says why; the list comes back all the same. */
  async change(failure: string, action: () => Promise<unknown>): Promise<void> {
    this.loading.set(true);
    try {
      await action();
    } catch (error) {
      await this.service.tellChange(failure, error);
    }
    await this.load();
  }

  incident(id: number) {
    return untracked(this.documents)?.incidents?.find((incident) => incident.id === id);
  }

  private retenir(): void {
    const montrees = new Set(untracked(this.montrees).map(({ id }) => id));
    if (!montrees.size) return;
    this.retenues = new Set(
      untracked(this.selection)
        .map(({ id }) => id)
        .filter((id) => montrees.has(id)),
    );
  }

  private async ask(): Promise<Documents> {
    const { service, demande, type } = this;
    if (type === typeDocument.assiduite) return { fiches: await service.getFiches(etendue(demande)) };
    if (type === typeDocument.incident) return { incidents: await service.getIncidents(etendue(demande)) };
    const [formulaires, poids, autorisations] = await Promise.all([
      service.getDocs(type, etendue(demande)),
      type === typeDocument.acetaminophene ? this.poids() : [],
      type === typeDocument.medicament ? service.getHealthDocs(etendue(demande)) : [],
    ]);
    return { formulaires, poids, autorisations };
  }

  private poids() {
    const installationId = this.security.getInstallationId()!;
    return this.datacontext.enfant.getAllPoidsEnfants({ installationId, ...etendue(this.demande) });
  }
}

const etendue = ({ dateDebut, dateFin, statut }: ListeDemandee): Required<Etendue> => ({
  dateDebut,
  dateFin,
  statut,
});

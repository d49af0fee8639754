import type { Entity } from '#domain/entities/index';
import type { Where } from '#domain/entities/where';
import { timeNow } from '#kit/timing/clock';
import { AbstractRepository } from './abstract.ts';

/** What the screens ask for of a period. */
interface PeriodeDocuments {
  readonly installationId: number;
  /** `YYYY-MM-DD` */
  readonly dateDebut: string;
  readonly dateFin: string;
  /** Of the child. */
  readonly statut: number;
}

/** Children's records, and the documents of their files: protocols, attendance sheets, incidents, authorisations. */
export class EnfantRepository {
  readonly base = new AbstractRepository('enfant');
  private readonly activations = new AbstractRepository('enfant_document_type_defaut');
  private readonly autorisations = new AbstractRepository('enfant_document_autorisation_medicament');
  private readonly details = new AbstractRepository('enfant_document_detail');
  private readonly documents = new AbstractRepository('enfant_document');
  private readonly fiches = new AbstractRepository('enfant_document_fiche');
  private readonly incidents = new AbstractRepository('enfant_document_incident');
  private readonly medicaments = new AbstractRepository('medicament_personne');
  private readonly modifs = new AbstractRepository('enfant_modif', { order: 'date_modif desc' });
  private readonly poids = new AbstractRepository('enfant_document_poids');
  private readonly types = new AbstractRepository('enfant_document_type');

  // Protocols for acetaminophen, insect repellent and sunscreen.
  readonly docAcetId = 1;
  readonly docInsectId = 2;
  readonly docSolaireId = 3;

  // A query names its child or its period in `parameters`.
  readonly getEnfants = this.base.getAll.bind(this.base);
  readonly getAllPoids = this.poids.getAll.bind(this.poids);
  readonly getAllDocuments = this.documents.getAll.bind(this.documents);
  readonly getAllDocumentDetails = this.details.getAll.bind(this.details);
  readonly getAllFiches = this.fiches.getAll.bind(this.fiches);
  readonly getAllIncidents = this.incidents.getAll.bind(this.incidents);
  readonly getAllAutorisationMedicamentDetails = this.autorisations.getAll.bind(this.autorisations);
  readonly getAllDocumentType = this.types.getAll.bind(this.types);
  readonly getAllDocumentTypeDefaut = this.activations.getAll.bind(this.activations);

  /** The cached record of a child, or a new one. */
  getOrCreate(personne_id: string): Entity<'enfant'> {
    return (
      this.base.getLocalById(personne_id, true) ?? this.base.create({ personne_id, id: 1, csg_statut: 0 })
    );
  }

  /** The records of children whom the server has just added. */
  getEnfantByIds(personneIds: readonly string[]): Promise<Entity<'enfant'>[]> {
    return this.base.getRemoteResourceByIds('personne_id', personneIds);
  }

  /** What was changed in a child's file, the newest first. */
  async getAllEnfantModif(personne_id: string, forceRemote = false): Promise<Entity<'enfant_modif'>[]> {
    await this.modifs.getAllByFilter({
      filterField: 'personne_id',
      filterValue: personne_id,
      forceRemote,
    });
    return this.getAllEnfantModifSync(personne_id);
  }

  /** The same from the cache. */
  getAllEnfantModifSync(personne_id: string): Entity<'enfant_modif'>[] {
    return this.modifs.getAllLocalSync({ predicate: { personne_id } });
  }

  /** Notes a change in a child's file, in a sentence; the next save sends it. */
  createEnfantModif(personne_id: string, usager: string, modifications: string): Entity<'enfant_modif'> {
    return this.modifs.create({ personne_id, date_modif: new Date(timeNow()), usager, modifications });
  }

  /** The weights or initials of a child, as the server has them now. */
  getAllPoidsEnfant(enfantId: string): Promise<Entity<'enfant_document_poids'>[]> {
    return this.poids.getAll(ofChild(enfantId));
  }

  /** Those of an installation's children. */
  getAllPoidsEnfants(periode: PeriodeDocuments): Promise<Entity<'enfant_document_poids'>[]> {
    return this.poids.getAll({ forceRemote: true, parameters: { ...periode } });
  }

  /** Those of one document. */
  getEnfantsPoidsDetails(docId: number): Promise<Entity<'enfant_document_poids'>[]> {
    return this.poids.getAll(ofDocument(docId));
  }

  /** A weight of 0 on a document, to be filled in. */
  createDocumentPoids(enfant_document_id: number, parent_id: string | null): Entity<'enfant_document_poids'> {
    return this.poids.create({
      enfant_document_id,
      date: new Date(timeNow()),
      parent_id,
      poids: 0,
      poidsCalc: 0,
    });
  }

  /** A child's drug authorisations, as the server has them now. */
  getAllAutorisationMedicament(
    enfantId: string,
  ): Promise<Entity<'enfant_document_autorisation_medicament'>[]> {
    return this.autorisations.getAll(ofChild(enfantId));
  }

  getAllAutorisationMedicamentByDocId(
    docId: number,
  ): Promise<Entity<'enfant_document_autorisation_medicament'>[]> {
    return this.autorisations.getAll(ofDocument(docId));
  }

  /** The medications of a person. */
  getAllMedicamentsPersonne(
    personneId: string,
    forceRemote = false,
  ): Promise<Entity<'medicament_personne'>[]> {
    return this.medicaments.getAllByFilter({
      filterField: 'personne_id',
      filterValue: personneId,
      forceRemote,
      parameters: { personneId },
    });
  }

  /** How many signatures and initials the cached documents of a child bear; one that forbids a drug again counts too. */
  countSignatures(personne_id: string): number {
    const documents = this.documents.getAllLocalSync({ predicate: { personne_id } });
    const predicate = { enfant_document_id: { in: documents.map(({ id }) => id) } };
    const forms = [this.fiches, this.incidents, this.poids, this.autorisations].flatMap((repository) =>
      (repository as typeof this.fiches).getAllLocalSync({ predicate }),
    );
    const revoked = this.autorisations.getAllLocalSync({
      predicate: { and: [predicate, { revocated: true }] },
    });
    return [...documents, ...forms].filter(({ signature }) => signature).length + revoked.length;
  }

  /** By itself, the protocols and forms that parents sign. */
  getAllDocumentTypeSync(
    predicate: Where<'enfant_document_type'> = {
      and: [{ id: { gt: 0 } }, ...[4, 5, 7].map((id) => ({ id: { ne: id } }))],
    },
  ): Entity<'enfant_document_type'>[] {
    return this.types.getAllLocalSync({ predicate });
  }

  /** What the client has activated; by itself, all but the terms, attendance sheets and incident reports. */
  getAllDocumentTypeDefautSync(
    predicate: Where<'enfant_document_type_defaut'> = {
      and: [
        { enfant_document_type_id: { gt: 0 } },
        ...[4, 5].map((id) => ({ enfant_document_type_id: { ne: id } })),
      ],
    },
  ): Entity<'enfant_document_type_defaut'>[] {
    return this.activations.getAllLocalSync({ predicate });
  }

  createDocumentTypeDefaut(
    { id }: Pick<Entity<'enfant_document_type'>, 'id'>,
    bc_id: number,
  ): Entity<'enfant_document_type_defaut'> {
    return this.activations.create({ enfant_document_type_id: id, bc_id });
  }

  removeDocumentTypeDefaut(activation: Entity<'enfant_document_type_defaut'>): void {
    this.activations.remove(activation);
  }

  /** A new document of a child with its form, as the client has set it; none for a type that is not activated. */
  createDocumentEnfant(
    personne_id: string,
    enfant_document_type_id: number,
  ): Entity<'enfant_document_detail'> | null {
    const [activation] = this.getAllDocumentTypeDefautSync({ enfant_document_type_id });
    if (!activation) return null;
    const { nom_autorise, element_autorise, duree_autorisation } = activation;
    const date = new Date(timeNow());
    const { id } = this.documents.create({ personne_id, date, poids: 0, enfant_document_type_id });
    return this.details.create({
      enfant_document_id: id,
      nom_autorise,
      element_autorise,
      duree_autorisation,
    });
  }
}

type FormOfDocument = 'enfant_document_autorisation_medicament' | 'enfant_document_poids';

const ofChild = (enfantId: string) => ({
  forceRemote: true,
  predicate: { enfant_document: { personne_id: enfantId } } satisfies Where<FormOfDocument>,
  parameters: { enfantId },
});

const ofDocument = (docId: number) => ({
  forceRemote: true,
  predicate: { enfant_document_id: docId } satisfies Where<FormOfDocument>,
  parameters: { docId },
});

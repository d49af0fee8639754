import { Injectable, inject, signal, untracked } from '@angular/core';
import { typeDocument } from '#domain/entities/codes';
import type { Entity } from '#domain/entities/index';
import { writeDateTime } from '#kit/fields/write';
import { unanswered } from '#kit/requests/failures';
import { houseTime } from '#kit/timing/house';
import { Common } from '../../../common/common.ts';
import { config } from '../../../common/config.ts';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { Conflicts } from '../../../services/conflicts/conflicts.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { tellFailure } from '../../../services/failure.ts';
import { NetworkManager, type NetworkRequest } from '../../../services/networkManager.ts';
import { SignaturePoids } from '../../../services/pads/signaturePoids.ts';
import { Security } from '../../../services/security.ts';

/** How many characters the texts of an incident report may have. */
export const longestTexts = { lieu: 50, blessure: 250, comment: 250, temoins: 250, soins: 250 } as const;

/** How many documents of one type, or of one of its periods, are signed. */
export interface Summary {
  readonly enfant_document_type_id: number;
  readonly debut: string | null;
  readonly signed: number;
  readonly not_signed: number;
  readonly not_required: number;
}

export interface Periode {
  readonly id: number;
  readonly date_debut: string;
  readonly date_fin: string;
}

/** What has left for the parents and for the insurer: 1 asked for, 2 sent. */
export interface SentStatus {
  readonly id: number;
  readonly parent: number | null;
  readonly insurance: number | null;
}

/** From one day to another, as `YYYY-MM-DD`, and the status of the children. */
export interface Etendue {
  readonly dateDebut: string;
  readonly dateFin: string;
  readonly statut?: number;
}

/** Documents of one type and period that an action is about. */
export interface Lot extends Etendue {
  readonly enfantDocumentTypeId: number;
  readonly ids: readonly number[];
}

/** What a reminder to the parents came to. */
export interface Rappel {
  readonly envoyes: number;
  /** Parents who had one today already. */
  readonly dejaEcrits: number;
  /** Children of whom no parent has an address. */
  readonly sansCourriel: readonly string[];
}

/** The same for signatures, whose lists stand apart. */
interface LotSignatures extends Etendue {
  readonly enfantDocumentTypeId: number;
  readonly enfantDocumentIds?: readonly number[];
  readonly enfantDocumentFicheIds?: readonly number[];
  readonly enfantDocumentIncidentIds?: readonly number[];
}

interface Incident {
  /** Absent for a new report. */
  readonly id?: number;
  readonly personneId: string;
  readonly installationId: number;
  /** `YYYY-MM-DD HH:mm` */
  readonly date: string;
  readonly lieu: string;
  readonly blessure: string;
  readonly blessure_image: string;
  readonly comment: string;
  readonly temoins: string;
  readonly soins: string;
  readonly signature?: string;
  readonly employeId: string;
}

/** A document to sign, or one of its attendance sheets or incident reports. */
export interface ASigner {
  readonly enfantDocumentId: number;
  readonly personneId: string;
  readonly enfantDocumentFicheId?: number;
  readonly enfantDocumentIncidentId?: number;
  /** Who signs; a parent signs herself. */
  readonly parentId?: string;
}

/** Children's documents and their electronic signature. A call that fails says why with its error. */
@Injectable({ providedIn: 'root' })
export class DocumentSignatureService {
  private readonly common = inject(Common);
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly conflicts = inject(Conflicts);
  private readonly datacontext = inject(Datacontext);
  private readonly networkManager = inject(NetworkManager);
  private readonly security = inject(Security);

  /** What the screens of documents share; the next load replaces it. */
  readonly cachedData = {
    summaries: signal<readonly Summary[]>([]),
    incidentSentStatus: signal<readonly SentStatus[]>([]),
    responsable: signal<Entity<'personne'> | null>(null),
    bureauCoord: signal<Entity<'bureau_coord'> | null>(null),
    /** May manage the documents; unknown before the first check. */
    canEditFiche: signal<boolean | undefined>(undefined),
    /** May write incident reports. */
    canEditIncident: signal<boolean | undefined>(undefined),
  };

  private summariesAsked = 0;

  async getSummary(etendue: Etendue): Promise<readonly Summary[]> {
    const asked = ++this.summariesAsked;
    const summaries = await this.read<Summary[]>('summary', etendue);
    // The counts of an earlier choice may come after those of the last one.
    if (asked === this.summariesAsked) this.cachedData.summaries.set(summaries);
    return summaries;
  }

  getSummaryFicheInCache(debut: string): Summary | undefined {
    return this.summaryOf(typeDocument.assiduite, debut);
  }

  getSummaryIncidentInCache(debut: string): Summary | undefined {
    return this.summaryOf(typeDocument.incident, debut);
  }

  getSummaryDocInCache(enfantDocumentTypeId: number): Summary | undefined {
    return this.summaryOf(enfantDocumentTypeId);
  }

  /** Periods of attendance sheets, the newest first. */
  getFaDates(etendue: Etendue): Promise<readonly Periode[]> {
    return this.read('getFaDates', etendue);
  }

  /** Periods of incident reports, the newest first. */
  getIncidentDates(etendue: Etendue): Promise<readonly Periode[]> {
    return this.read('getIncidentDates', etendue);
  }

  async getIncidentSentStatuts(etendue: Etendue): Promise<readonly SentStatus[]> {
    const statuses = await this.read<SentStatus[]>('incidentSentStatus', etendue);
    this.cachedData.incidentSentStatus.set(statuses);
    return statuses;
  }

  /** Who is signed in. */
  async getResponsable(): Promise<Entity<'personne'> | null> {
    const { personne, user_option } = this.datacontext;
    const [responsable] = await Promise.all([personne.getResponsableConnected(), user_option.base.getAll()]);
    this.cachedData.responsable.set(responsable);
    return responsable;
  }

  async getBureauCoord(): Promise<void> {
    const [office] = await this.datacontext.bureau_coord.base.getAll();
    if (office) this.cachedData.bureauCoord.set(office);
  }

  async canEditFiche(): Promise<boolean> {
    const may = await this.datacontext.role_personne.hasGestionDocuments();
    this.cachedData.canEditFiche.set(may);
    return may;
  }

  async canEditIncident(): Promise<boolean> {
    const may = await this.datacontext.role_personne.hasRapportIncident();
    this.cachedData.canEditIncident.set(may);
    return may;
  }

  /** What the client has activated, but for the terms, attendance sheets and incident reports. */
  async getAllDocumentType(): Promise<Entity<'enfant_document_type_defaut'>[]> {
    const { enfant } = this.datacontext;
    await Promise.all([enfant.getAllDocumentType({ forceRemote: true }), this.getAllDocumentTypeDefaut()]);
    return enfant.getAllDocumentTypeDefautSync();
  }

  getAllDocumentTypeDefaut(): Promise<Entity<'enfant_document_type_defaut'>[]> {
    return this.datacontext.enfant.getAllDocumentTypeDefaut({ forceRemote: true });
  }

  /** All types, or those of protocols and forms. */
  getAllDocumentTypeSync(all = false): Entity<'enfant_document_type'>[] {
    return this.datacontext.enfant.getAllDocumentTypeSync(all ? { id: { ge: 0 } } : undefined);
  }

  getDocumentTypeSync(id: number): Entity<'enfant_document_type'> | undefined {
    return this.datacontext.enfant.getAllDocumentTypeSync({ id })[0];
  }

  /** The client's activation of a type; none for a type that is not in use. */
  getDocumentTypeDefautSync(
    enfant_document_type_id: number,
  ): Entity<'enfant_document_type_defaut'> | undefined {
    return this.datacontext.enfant.getAllDocumentTypeDefautSync({ enfant_document_type_id })[0];
  }

  /** Accepts the terms of electronic signatures for the client. */
  async accept(): Promise<boolean> {
    const type = this.getDocumentTypeSync(typeDocument.conditions);
    const office = untracked(this.cachedData.bureauCoord);
    if (!type || !office) return false;
    const row = this.datacontext.enfant.createDocumentTypeDefaut(type, office.id!);
    row.nom_autorise = untracked(this.cachedData.responsable)?.usager ?? null;
    const now = houseTime();
    row.element_autorise = `${writeDateTime(now)}:${String(now.getSeconds()).padStart(2, '0')}`;
    row.duree_autorisation = '';
    return this.datacontext.saveOrGiveUp([row]);
  }

  activateDoc(enfantDocumentTypeId: number): Promise<unknown> {
    return this.post('activateDoc', { enfantDocumentTypeId });
  }

  /** `deleteAll`: what parents have signed goes too. */
  desactivateDoc(enfantDocumentTypeId: number, deleteAll: boolean): Promise<unknown> {
    return this.post('desactivateDoc', { enfantDocumentTypeId, deleteAll });
  }

  getFiches(etendue: Etendue): Promise<Entity<'enfant_document_fiche'>[]> {
    return this.datacontext.enfant.getAllFiches(this.listed(etendue));
  }

  async getIncidents(etendue: Etendue): Promise<Entity<'enfant_document_incident'>[]> {
    const [incidents] = await Promise.all([
      this.datacontext.enfant.getAllIncidents(this.listed(etendue)),
      this.getIncidentSentStatuts(etendue),
    ]);
    return incidents;
  }

  getDocs(enfantDocumentTypeId: number, etendue: Etendue): Promise<Entity<'enfant_document_detail'>[]> {
    return this.datacontext.enfant.getAllDocumentDetails(this.listed({ ...etendue, enfantDocumentTypeId }));
  }

  /** The drugs that the documents of drug authorisations are about. */
  getHealthDocs(etendue: Etendue): Promise<Entity<'enfant_document_autorisation_medicament'>[]> {
    return this.datacontext.enfant.getAllAutorisationMedicamentDetails(this.listed(etendue));
  }

  /** Sent once: a second one would be a second report. */
  addIncident(incident: Incident): Promise<unknown> {
    const { personneId } = incident;
    const data = { enfantDocumentTypeId: typeDocument.incident, personneId, sign: false, incident };
    return this.post('add', data, { once: true });
  }

  /** `former`: the report as its writer found it. False: she goes back to it. */
  editIncident(incident: Incident, former: Partial<Entity<'enfant_document_incident'>>): Promise<boolean> {
    const { lieu, description_blessure: blessure, comment, temoins, soins } = former;
    const found = {
      ...{ lieu, blessure, comment, temoins, soins, estSigne: !!former.signature_employe },
      installationId: former.installation_id,
      date: former.date && writeDateTime(former.date),
      blessure_image: former.image_emplacement,
    };
    const send = (incident: Incident) =>
      this.post('edit', { enfantDocumentTypeId: typeDocument.incident, sign: false, incident });
    return this.conflicts.sent(incident, found, send, longestTexts);
  }

  /** The parents of a child who can be asked to sign. */
  async getParents(
    enfantId: string,
  ): Promise<readonly { readonly id: string; readonly description: string }[]> {
    return this.networkManager.ask('ficheprotocole/parents', { params: { enfantId } });
  }

  /** Has the server add the documents that a child lacks. */
  checkDefault(personneId: string): Promise<unknown> {
    return this.post('checkDefault', { personneId });
  }

  /** Makes a new document for a child and gives the address of its signing page. */
  addForm(form: {
    readonly enfantDocumentTypeId: number;
    readonly personneId: string;
    readonly parentId?: string;
  }): Promise<string> {
    return this.post('add', { ...form, sign: true }, { once: true });
  }

  /** The address of a document's signing page. */
  signForm(form: ASigner): Promise<string> {
    return this.post('sign', form);
  }

  /** Opens a document's signing page. */
  editForm(form: ASigner): Promise<string | undefined> {
    return this.common.openAsked(this.signForm({ enfantDocumentFicheId: 0, ...form }));
  }

  deleteAllFiche = (lot: Lot) => this.ofLot('deleteallfiche', 'enfantDocumentFicheIds', lot, { clear: true });
  deleteAllIncident = (lot: Lot) =>
    this.ofLot('deleteallincident', 'enfantDocumentIncidentIds', lot, { clear: true });
  deleteAllDoc = (lot: Lot) => this.ofLot('deletealldoc', 'enfantDocumentIds', lot, { clear: true });
  /** Adds the documents of children who have an agreement and none yet. */
  refreshAllDoc = (lot: Lot) => this.ofLot('refreshalldoc', 'enfantDocumentIds', lot);

  // Reminders to the parents of what is not signed.
  sendAllFiche = (lot: Lot) => this.ofLot<Rappel>('sendallfiche', 'enfantDocumentFicheIds', lot);
  sendAllIncident = (lot: Lot) => this.ofLot<Rappel>('sendallincident', 'enfantDocumentIncidentIds', lot);
  sendAllDoc = (lot: Lot) => this.ofLot<Rappel>('sendalldoc', 'enfantDocumentIds', lot);
  sendAllIncidentInsurance = (lot: Lot) =>
    this.ofLot('sendallincidentinsurance', 'enfantDocumentIncidentIds', lot);

  // One document to print, which opens.
  printAllFiche = (lot: Lot) =>
    this.common.openAsked(this.ofLot('printallfiche', 'enfantDocumentFicheIds', lot));
  printAllIncident = (lot: Lot) =>
    this.common.openAsked(this.ofLot('printallincident', 'enfantDocumentIncidentIds', lot));
  printAllDoc = (lot: Lot) => this.common.openAsked(this.ofLot('printalldoc', 'enfantDocumentIds', lot));

  deleteSignature(lot: LotSignatures): Promise<unknown> {
    return this.post('deleteSignature', this.signatures(lot));
  }

  /** The documents count as signed; the office keeps the paper. */
  signPaper(lot: LotSignatures): Promise<unknown> {
    return this.post('signPaper', this.signatures(lot));
  }

  /** Initials of weights. */
  deleteInitiales(ids: readonly number[]): Promise<unknown> {
    return this.post('deleteInitiales', { ids });
  }

  /** A new period of attendance sheets, each signed by the director. */
  createFaDates(debut: string, fin: string, signature: string): Promise<unknown> {
    return this.post('createFaDatesSignature', this.periode(debut, fin, signature), { once: true });
  }

  updateFaDates(debut: string, fin: string, signature: string): Promise<unknown> {
    return this.post('updateFaDates', this.periode(debut, fin, signature));
  }

  /** The signature that the user draws, begun with an earlier one; null when she closes the pad. */
  async askSignature(begun: string | null = null): Promise<string | null> {
    const signature = { signature: begun };
    const isSigned = await this.common.showUibModal(SignaturePoids, { signature }, { forceFullscreen: true });
    return isSigned ? signature.signature : null;
  }

  /** Adds the sheets that a period lacks, under the director's signature. False: she has not signed. */
  async refreshAllFiche({ dateDebut, dateFin }: Etendue): Promise<boolean> {
    let signature: string | null = null;
    while ((signature = await this.askSignature(signature))) {
      try {
        await this.updateFaDates(dateDebut, dateFin, signature);
        return true;
      } catch (error) {
        // The pad opens again with what she has drawn.
        await this.tell("Les fiches d'assiduité n'ont pas pu être mises à jour", error);
      }
    }
    return false;
  }

  /** Says that something has failed, with the server's reason. */
  tell(what: string, error: unknown): Promise<void> {
    return tellFailure(this.confirmDialog, what, error);
  }

  /** The same of a change, which the server may have made although no answer came. */
  async tellChange(what: string, error: unknown): Promise<void> {
    const { status } = error as { status?: number };
    if (status === undefined || !unanswered.includes(status)) return this.tell(what, error);
    console.error(error);
    await this.confirmDialog.show({
      message:
        "Le serveur n'a pas confirmé l'opération, mais l'a peut-être faite. Vérifiez avant de recommencer.",
      okLabel: 'OK',
    });
  }

  private summaryOf(type: number, debut?: string): Summary | undefined {
    return this.cachedData
      .summaries()
      .find(
        (summary) =>
          summary.enfant_document_type_id === type &&
          (debut === undefined || summary.debut?.slice(0, 10) === debut),
      );
  }

  private read<T>(name: string, { dateDebut, dateFin, statut }: Etendue): Promise<T> {
    const params = { installationId: this.security.getInstallationId(), dateDebut, dateFin, statut };
    return this.networkManager.ask(`ficheprotocole/${name}`, { params, timeout: 120_000 });
  }

  private post<T = string>(
    name: string,
    data: object,
    options: Pick<NetworkRequest, 'once'> = {},
  ): Promise<T> {
    const timeout = config.defaultTimeout;
    return this.networkManager.ask(`ficheprotocole/${name}`, { data, timeout, ...options });
  }

  private ofLot<T = string>(name: string, idsName: string, lot: Lot, last?: object) {
    const { ids, statut, ...rest } = lot;
    const installationId = this.security.getInstallationId();
    return this.post<T>(name, { installationId, ...rest, [idsName]: ids, ...(last ?? { statut }) });
  }

  private signatures({ statut: _, ...lot }: LotSignatures) {
    const empty = { enfantDocumentFicheIds: [], enfantDocumentIds: [], enfantDocumentIncidentIds: [] };
    return { installationId: this.security.getInstallationId(), ...empty, ...lot };
  }

  private periode(debut: string, fin: string, signature: string) {
    const installationId = this.security.getInstallationId();
    return { installationId, debut: `${debut}T00:00:00`, fin: `${fin}T00:00:00`, signature };
  }

  private listed(given: Etendue & { readonly enfantDocumentTypeId?: number }) {
    const parameters = {
      installationId: this.security.getInstallationId(),
      ...given,
      filterSigned: 'all',
    };
    return { forceRemote: true, expands: 'enfant_document.personne', parameters };
  }
}

import { inject, untracked } from '@angular/core';
import type { Entity as EntityOfClient } from 'breeze-client';
import type { Entity } from '#domain/entities/index';
import { type Proprietaire, cleRapport, reponsesInitiales, resumeRapports } from '#domain/rules/rapports';
import { sendAlong, takeBack } from '#kit/entities/saves';
import { timeNow } from '#kit/timing/clock';
import { Database } from '../database.ts';
import { Security } from '../security.ts';
import { AbstractRepository } from './abstract.ts';
import type { RemoteQuery } from './query.ts';

type Modele = Entity<'rapport_visite'>;
type Resultat = Entity<'rapport_visite_resultat'>;

/** What visits change; without a connection, these changes stay on the device. */
const changeTypes = [
  'rapport_visite_resultat',
  'rapport_visite_resultat_detail',
  'rapport_visite_resultat_signature',
  'C_rapport_visite_liste',
] as const;

interface Changed {
  readonly id: string | number | null;
  readonly rapport_visite_resultat_id?: string | null;
}

/** Templates of visit and inspection reports, and the reports made from them. */
export class RapportVisiteRepository {
  readonly base = new AbstractRepository('rapport_visite', { order: 'description' });
  readonly getAllLocalRapport = this.base.getAllLocalSync.bind(this.base);
  private readonly categories = new AbstractRepository('rapport_visite_categorie');
  private readonly choix = new AbstractRepository('rapport_visite_choix');
  private readonly liste = new AbstractRepository('C_rapport_visite_liste', { order: 'date desc' });
  private readonly questions = new AbstractRepository('rapport_visite_detail');
  private readonly reponses = new AbstractRepository('rapport_visite_reponse');
  private readonly reponsesDonnees = new AbstractRepository('rapport_visite_resultat_detail');
  private readonly resultats = new AbstractRepository('rapport_visite_resultat', {
    order: 'date_rapport desc',
  });
  private readonly signatures = new AbstractRepository('rapport_visite_resultat_signature');
  private readonly database = inject(Database);
  private readonly security = inject(Security);

  readonly getAllDetail = this.questions.getAll.bind(this.questions);
  readonly getAllCategorie = this.categories.getAll.bind(this.categories);
  readonly getAllLocalCategorie = this.categories.getAllLocalSync.bind(this.categories);
  /** Lists of answers of the client's own. */
  readonly getAllChoix = this.choix.getAll.bind(this.choix);
  readonly getAllReponse = this.reponses.getAll.bind(this.reponses);
  readonly getAllSignatureResultat = this.signatures.getAll.bind(this.signatures);
  readonly getAllLocalResultatSignature = this.signatures.getAllLocalSync.bind(this.signatures);
  readonly getAllLocalResultat = this.resultats.getAllLocalSync.bind(this.resultats);
  readonly getAllLocalResultatDetail = this.reponsesDonnees.getAllLocalSync.bind(this.reponsesDonnees);
  readonly getLocalResultatById = this.resultats.getLocalById.bind(this.resultats);

  /** Loads everything that work with reports needs. */
  primePromises(
    query: Pick<RemoteQuery<'rapport_visite'>, 'forceRemote' | 'inBackground'> = {},
    offline = false,
  ): Promise<unknown>[] {
    const reports = offline ? { ...query, parameters: { offline: true } } : query;
    return [
      this.getAll(query),
      this.questions.getAll(query),
      this.categories.getAll(query),
      this.choix.getAll(query),
      this.reponses.getAll(query),
      this.liste.getAll(reports),
      this.resultats.getAll(reports),
      this.reponsesDonnees.getAll(reports),
      this.signatures.getAll(reports),
    ];
  }

  /** The templates, with their categories and questions. */
  getAll(query: RemoteQuery<'rapport_visite'> = {}): Promise<Modele[]> {
    return this.base.getAll({ expands: 'rapport_visite_categorie,rapport_visite_detail', ...query });
  }

  /** The templates that stand and those of which an owner has reports, deleted ones too; each by its last name. */
  async getModelesArchives(proprietaire: Proprietaire): Promise<Pick<Modele, 'id' | 'description'>[]> {
    const used = await this.resultats.getFromSelect<
      Pick<Resultat, 'rapport_visite_id' | 'rapport_description'>
    >({ forceRemote: true, predicate: proprietaire, select: 'rapport_visite_id,rapport_description' });
    const names = new Map(
      used.map(({ rapport_visite_id: id, rapport_description }) => [id, rapport_description]),
    );
    for (const { id, description } of this.base.getAllLocalSync()) names.set(id, description);
    return [...names]
      .map(([id, description]) => ({ id, description }))
      .sort((a, b) => (a.description ?? '').localeCompare(b.description ?? '', 'fr'));
  }

  /** All that a new report is made of, as its authors have it now. */
  refreshModeles(inBackground = false): Promise<unknown> {
    const query = { forceRemote: true, inBackground };
    return Promise.all([this.getAll(query), this.getAllChoix(query), this.getAllReponse(query)]);
  }

  /** One line for each home daycare or installation that has reports, the last visited first. */
  async getRapportListe(query: RemoteQuery<'C_rapport_visite_liste'> = {}) {
    await this.liste.getAll(query);
    return this.getRapportListeLocal(query);
  }
  readonly getRapportListeLocal = this.liste.getAllLocalSync.bind(this.liste);

  /** The reports of a home daycare or installation that are not archived, the newest first. */
  async getResultatListe(
    proprietaire: Proprietaire,
    query: Pick<RemoteQuery<'rapport_visite_resultat'>, 'forceRemote' | 'inBackground'> = {},
  ): Promise<Resultat[]> {
    await this.load(proprietaire, query);
    return this.getResultatListeLocal(proprietaire);
  }
  getResultatListeLocal(proprietaire: Proprietaire): Resultat[] {
    return this.resultats.getAllLocalSync({
      predicate: { and: [proprietaire, { or: [{ archived: 0 }, { archived: null }] }] },
    });
  }

  /** All reports of a home daycare, with their answers and signatures. */
  getAllResultat(mf_id: string, forceRemote = false): Promise<Resultat[]> {
    const expands = 'rapport_visite_resultat_signature,rapport_visite_resultat_detail';
    return this.load({ mf_id }, { forceRemote, expands });
  }

  async getResultatById(
    id: string,
    query: Pick<RemoteQuery<'rapport_visite_resultat'>, 'expands' | 'forceRemote' | 'inBackground'> = {},
  ): Promise<Resultat | null> {
    await this.resultats.getAllByFilter({ ...query, filterField: 'id', filterValue: id });
    // The server doesn't know one whose first save is still to come.
    return this.resultats.getLocalById(id);
  }

  /** The answers of one report, also those that are not saved yet. */
  async getAllDetailResultat(
    resultatId: string,
    query: Omit<RemoteQuery<'rapport_visite_resultat_detail'>, 'predicate'> = {},
  ): Promise<Entity<'rapport_visite_resultat_detail'>[]> {
    const filterField = 'rapport_visite_resultat_id';
    await this.reponsesDonnees.getAllByFilter({ ...query, filterField, filterValue: resultatId });
    return this.getAllLocalResultatDetail({
      order: query.order,
      predicate: { [filterField]: resultatId },
    });
  }

  /** A new report by the signed-in user, with an answer to fill in for each question of the template. */
  create(modele: Modele, proprietaire: Proprietaire): Resultat {
    const now = new Date(timeNow());
    const resultat = this.resultats.create({
      ...proprietaire,
      id: cleRapport(proprietaire, now.getTime()),
      rapport_visite_id: modele.id,
      personne_id: this.security.getUserId(),
      date_rapport: now,
      rapport_description: modele.description,
      archived: 0,
    });
    for (const reponse of reponsesInitiales(modele.rapport_visite_detail)) {
      this.reponsesDonnees.create({ rapport_visite_resultat_id: resultat.id, ...reponse });
    }
    this.updateListe(resultat);
    return resultat;
  }

  /**
   * Files the signatures of the report's two pads. They stand under every answer as it was read: all of them go along,
   * and the server holds to them.
   */
  updateSignature({ id, signature, signature2, rapport_visite_resultat_signature: former }: Resultat): void {
    for (const row of [...former]) this.signatures.remove(row);
    this.signatures.create({ rapport_visite_resultat_id: id, signature, type: 1 });
    this.signatures.create({ rapport_visite_resultat_id: id, signature: signature2, type: 2 });
    const predicate = { rapport_visite_resultat_id: id };
    for (const reponse of this.getAllLocalResultatDetail({ predicate }))
      sendAlong(reponse, ['text_value', 'note']);
  }

  /** Archives a report. */
  deleteResultat(resultat: Resultat): void {
    resultat.archived = 1;
    this.updateListe(resultat);
  }

  /** Nobody has saved the report yet: the server doesn't know it. */
  isNew(resultat: Resultat): boolean {
    return (resultat as unknown as EntityOfClient).entityAspect.entityState.isAdded();
  }

  /** A colleague has signed the report since it was loaded: it is closed, and what is not in it is taken back. */
  async closeIfSigned(id: string | null): Promise<boolean> {
    const [known] = await this.resultats.getFromSelect<{ readonly signature: string | null }>({
      select: 'signature',
      predicate: { id },
      forceRemote: true,
    });
    if (!known?.signature) return false;
    takeBack(this.getChangesOf(id));
    const query = { forceRemote: true };
    await Promise.all([this.getResultatById(id!, query), this.getAllDetailResultat(id!, query)]);
    return true;
  }

  /** What is not saved of a report, deleted rows included. */
  getChangesOf(id: string | null): readonly object[] {
    const changes = this.base.manager.getChanges([...changeTypes]) as unknown as Changed[];
    return changes.filter((row) => row.id === id || row.rapport_visite_resultat_id === id);
  }

  /** Keeps the pending changes of reports on the device; true while some wait there to be sent. */
  saveLocal(): Promise<boolean> {
    return this.database.saveAllEntityOfTypes(changeTypes, this.base.manager);
  }

  /** Changes of the report wait on the device, made without a connection: the server knows an older one, or none. */
  async isWaiting(id: string): Promise<boolean> {
    const rows = await this.waiting();
    return rows.some((row) => row['id'] === id || row['rapport_visite_resultat_id'] === id);
  }

  /** The reports that were signed on this device without a connection, and wait to be sent. */
  async getSignedWaiting(): Promise<unknown[]> {
    const rows = await this.waiting();
    return rows.filter((row) => row['rapport_visite_id'] && row['signature']).map((row) => row['id']);
  }

  private async waiting() {
    const sets = await this.database.readAll('save');
    return sets
      .filter(({ problem }) => !problem)
      .flatMap(({ data }) => Object.values(data.entityGroupMap).flatMap(({ entities }) => entities))
      .filter(({ entityAspect }) => entityAspect.entityState !== 'Unchanged');
  }

  /** Takes back the changes of reports that were not kept on the device yet. */
  cancelLocal(): Promise<void> {
    return this.database.cancelAllEntityOfTypes(changeTypes, this.base.manager);
  }

  private load(
    proprietaire: Proprietaire,
    query: Pick<RemoteQuery<'rapport_visite_resultat'>, 'expands' | 'forceRemote' | 'inBackground'>,
  ): Promise<Resultat[]> {
    return 'mf_id' in proprietaire
      ? this.resultats.getAllByFilter({ ...query, filterField: 'mf_id', filterValue: proprietaire.mf_id })
      : this.resultats.getAllByFilter({
          ...query,
          filterField: 'installation_id',
          filterValue: proprietaire.installation_id,
        });
  }

  /** Without a connection nobody else keeps the list of reports; otherwise the server does. */
  private updateListe({ mf_id, installation_id }: Resultat): void {
    if (untracked(this.database.isOnline)) return;
    const predicate = { mf_id, installation_id };
    const line = this.liste.getFirstLocal({ predicate }) ?? this.liste.create(predicate);
    Object.assign(line, resumeRapports(this.resultats.getAllLocalSync({ predicate })));
  }
}

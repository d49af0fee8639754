import { inject } from '@angular/core';
import { etat, typePersonne } from '#domain/entities/codes';
import type { Entity } from '#domain/entities/index';
import type { Where } from '#domain/entities/where';
import { estFerme, estFini } from '#domain/rules/arriveeDepart';
import { today } from '#kit/timing/house';
import { Security } from '../security.ts';
import { AbstractRepository } from './abstract.ts';
import { sorted } from './order.ts';
import type { Projected, Projection, RemoteQuery } from './query.ts';

type Personne = Entity<'personne'>;
type Condition = Where<'personne'>;
type Asked = Pick<RemoteQuery<'personne'>, 'forceRemote' | 'predicate'>;

const byName = 'nom, prenom';
const presence = [typePersonne.enfant, typePersonne.employe];
/** By which a card of attendance finds its place. */
const surLaCarte = ['nom', 'prenom', 'statut', 'mf_id', 'installation_id', 'personne_type_id'] as const;
/** Milliseconds for which nobody asks again who has a card. */
const fresh = 60_000;

/** Persons: children, parents, employees, providers and users. */
export class PersonneRepository {
  private readonly security = inject(Security);
  readonly base = new AbstractRepository('personne', { order: byName });
  private readonly milieux = new AbstractRepository('personne_mf');
  private readonly groupes = new AbstractRepository('milieu_familial');
  private presenceAsked = -Infinity;

  /** A new person, whose key is made on the device. */
  create(): Personne {
    return this.base.create({ id: crypto.randomUUID() });
  }

  /** The person of an account that the server has just made: in the cache, and nothing to send. */
  createUser(account: Pick<Personne, 'id' | 'statut' | 'personne_type_id'>): Personne {
    return this.base.receive(account);
  }

  /** Who has a card on the attendance screen, and the user herself. */
  async getAllPresence(): Promise<Personne[]> {
    const predicate = {
      or: [{ personne_type_id: { in: presence } }, { id: this.security.getUserId() ?? '' }],
    };
    const personnes = await this.base.getAll({ forceRemote: true, predicate });
    this.presenceAsked = performance.now();
    return personnes;
  }

  /** Brings those of them who were entered or moved since: the lists may be of this morning. True: there are some. */
  async getNewPresence(inBackground = false, isCertain = false): Promise<boolean> {
    if (!isCertain && performance.now() - this.presenceAsked < fresh) return false;
    const rows = await this.base.getFromSelect<Pick<Personne, 'id' | (typeof surLaCarte)[number]>>({
      predicate: { personne_type_id: { in: presence } },
      select: ['id', ...surLaCarte].join(),
      inBackground,
    });
    const isNew = (row: (typeof rows)[number]) => {
      const known = this.getByIdSync(row.id!);
      return !known || surLaCarte.some((field) => (known[field] ?? null) !== (row[field] ?? null));
    };
    const ids = rows.filter(isNew).map(({ id }) => id!);
    // The group may be as new as the child.
    const groupes = { forceRemote: true, inBackground, predicate: { statut: etat.actif } };
    if (ids.length) {
      await Promise.all([this.groupes.getAll(groupes), this.base.getRemoteResourceByIds('id', ids)]);
    }
    this.presenceAsked = performance.now();
    return ids.length > 0;
  }

  /** Once those are there: the others, so that everybody is. */
  async getAllOthers(query: RemoteQuery<'personne'>): Promise<void> {
    const [enfant, employe] = presence.map((type) => ({ personne_type_id: { ne: type } }));
    const predicate = { or: [{ personne_type_id: null }, { and: [enfant!, employe!] }] };
    await this.base.getAll({ ...query, predicate });
    this.base.noteAll();
  }

  /** The links of persons to groups and home daycares. */
  getAllPersonneMf(query?: RemoteQuery<'personne_mf'>): Promise<Entity<'personne_mf'>[]> {
    return this.milieux.getAll(query);
  }

  /** The cached person, also one that is marked deleted. */
  getByIdSync(id: string): Personne | null {
    return this.base.getLocalById(id, true);
  }

  /** The signed-in user's own record. */
  async getResponsableConnected(): Promise<Personne | null> {
    const id = this.security.getUserId();
    return id ? this.base.getById(id) : null;
  }

  /** The active children in the cache, and those who still come though their files are closed. */
  getAllEnfantSync(predicate?: Condition): Personne[] {
    const enfants = { personne_type_id: typePersonne.enfant };
    return this.base
      .getAllLocalSync({ predicate: predicate ? { and: [enfants, predicate] } : enfants })
      .filter((enfant) => enfant.statut === etat.actif || (estFerme(enfant) && !estFini(enfant, today())));
  }

  /** The active employees or providers in the cache. */
  getAllEmployeSync(predicate?: Condition): Personne[] {
    return this.base.getAllLocalSync({ predicate: active(typePersonne.employe, predicate) });
  }

  /** The cached employees whose files were closed. */
  getAnciensEmployesSync(): Personne[] {
    const predicate = {
      personne_type_id: typePersonne.employe,
      statut: { in: [etat.inactif, etat.archive] },
    };
    return this.base.getAllLocalSync({ predicate });
  }

  /** The cached employees whose timesheets somebody looks at: the active ones, and these, who may have left. */
  getAllEmployeFtSync(ids: readonly string[]): Personne[] {
    const predicate = {
      personne_type_id: typePersonne.employe,
      or: [{ statut: etat.actif }, { id: { in: ids } }],
    };
    return this.base.getAllLocalSync({ predicate });
  }

  /** The active providers, with the size of their home daycares. */
  async getRsgListe({ forceRemote, predicate }: Asked = {}) {
    await this.base.getAll({ forceRemote, predicate: active(typePersonne.employe, predicate) });
    return this.getAllEmployeSync(predicate).map(
      ({ id, nomcomplet, telephone1, usager, secteur, milieu_familial }) => ({
        id,
        nomcomplet,
        telephone1,
        usager,
        secteur,
        milieu_familial_place_total: milieu_familial?.place_total ?? null,
        milieu_familial_date_reconnaissance: milieu_familial?.date_reconnaissance ?? null,
      }),
    );
  }

  /** The active employees, each with the letter under which a directory lists them. */
  async getEmployeListe({ forceRemote, predicate }: Asked = {}) {
    await this.base.getAll({ forceRemote, predicate: active(typePersonne.employe, predicate) });
    return this.getAllEmployeSync(predicate).map(({ id, nomcomplet, nom, prenom, couleur_photo }) => ({
      id,
      nomcomplet,
      nom,
      prenom,
      couleur_photo,
      letter: nomcomplet ? nomcomplet[0]!.toUpperCase() : null,
    }));
  }

  /** Who picked children up from one day to another, both as `YYYY-MM-DD`. */
  getPickupParent(startDate: string, endDate: string, forceRemote = false): Promise<Personne[]> {
    return this.base.getFromSelect<Personne>({ forceRemote, parameters: { startDate, endDate } });
  }

  /** The parents who answered a survey of the schedule. */
  getParentReponseFromHoraireSondage(horaireSondageId: number): Promise<Personne[]> {
    return this.base.getFromSelect<Personne>({ forceRemote: true, parameters: { horaireSondageId } });
  }

  /** Whether a person belongs to the selected installation; `includeNull`: or to none. */
  filtrerPersonneInstallation(
    personne: Pick<Personne, 'installation_id'> | null | undefined,
    includeNull = false,
  ): boolean {
    if (!personne) return false;
    const { installation_id } = personne;
    return installation_id ? installation_id === this.security.getInstallationId() : includeNull;
  }

  /** A person who may be archived. */
  getArchiveById(
    id: string,
    forceRemote = false,
    parameters?: RemoteQuery<'personne'>['parameters'],
  ): Promise<Personne | null> {
    return this.base.getById(id, forceRemote, { resource: 'personne_archive', parameters });
  }

  /** Some fields of all persons, the archived ones too, by name. */
  async getAllArchiveSelect<Row extends object = Projected>({
    order = byName,
    ...query
  }: RemoteQuery<'personne'> & Projection): Promise<Row[]> {
    return sorted(await this.base.getFromSelect<Row>({ ...query, resource: 'personne_archive' }), order);
  }

  /** A person as the owner of a user account. */
  getUtilisateurById(
    id: string,
    forceRemote = false,
    parameters?: RemoteQuery<'personne'>['parameters'],
  ): Promise<Personne | null> {
    return this.base.getById(id, forceRemote, { resource: 'personne_utilisateur', parameters });
  }

  /** The user accounts of a status, by name; 0: of all. */
  async getAllUtilisateurs(statut: number) {
    const rows = await this.base.getFromSelect<Pick<Personne, 'id' | 'nom' | 'prenom' | 'usager'>>({
      forceRemote: true,
      resource: 'personne_utilisateur',
      select: 'id,nom,prenom,usager',
      parameters: { statut },
    });
    return sorted(rows, byName);
  }
}

function active(personne_type_id: number, predicate?: Condition): Condition {
  const fixed = { personne_type_id, statut: etat.actif };
  return predicate ? { and: [fixed, predicate] } : fixed;
}

import { inject } from '@angular/core';
import { droit, typePersonne } from '#domain/entities/codes';
import type { Entity, TypeName } from '#domain/entities/index';
import { rightsOf } from '#domain/rights/index';
import { Security } from '../security.ts';
import { AbstractRepository } from './abstract.ts';

/** Roles held by persons, and the checks by which screens decide what a user may see and do. */
export class RolePersonneRepository {
  private readonly security = inject(Security);
  readonly base = new AbstractRepository('role_personne');
  /** Screens ask for many rights in one breath: one look at all roles answers them. */
  private looked?: { readonly personneId: string | null; readonly rows: Promise<Entity<'role_personne'>[]> };

  readonly hasAdmin = this.holds(droit.administration);
  readonly hasPresenceEnfant = this.holds(droit.presences);
  readonly hasAccesEnfants = this.holds(droit.enfants);
  readonly hasAccesJournal = this.holds(droit.journal);
  readonly hasHoraireAllEmploye = this.holds(droit.tousHoraires);
  readonly hasListeRappel = this.holds(droit.listeRappel);
  readonly hasAccesGestionnaireFt = this.holds(droit.feuillesTemps, droit.gererFeuillesTemps);
  readonly hasAccesGestionnaireDC = this.holds(droit.gererConges);
  readonly hasPresenceEmploye = this.holds(droit.presencesEmployes);
  readonly hasPresenceEmployeAll = this.holds(droit.tousPresencesEmployes);
  readonly hasBureau = this.holds(droit.bureau);
  readonly hasDepartEnLot = this.holds(droit.departEnLot);
  readonly hasArriveEnLot = this.holds(droit.arriveeEnLot);
  readonly hasPresenceEnfantEdit = this.holds(droit.heuresEnfants);
  readonly hasPresenceEmployeEdit = this.holds(droit.heuresEmployes);
  readonly hasGestionDocuments = this.holds(droit.gererDocuments);
  readonly hasAccesEmployes = this.holds(droit.tousEmployes);
  readonly hasRapportIncident = this.holds(droit.incidents);
  readonly hasEventChild = this.holds(droit.evenementsEnfants);
  readonly hasEventEmploye = this.holds(droit.evenementsEmployes);

  /** Gives a person a role; the next save sends it. */
  create(role_id: number, personne_id: string): Entity<'role_personne'> {
    return this.base.createOrRestore({ role_id, personne_id });
  }

  /** The roles as they are on the server now. */
  refreshAll(): Promise<Entity<'role_personne'>[]> {
    return this.base.getAll({ forceRemote: true });
  }

  /** The user's own roles as they are on the server now. */
  refreshOwn(): Promise<Entity<'role_personne'>[]> {
    return this.base.getAll({ forceRemote: true, predicate: { personne_id: this.security.getUserId() } });
  }

  /** Whether the user may change rows of a type, or one of their fields; rows of other persons may still be refused. */
  async mayChange(type: TypeName, field = ''): Promise<boolean> {
    const held = await this.base.getAll({ predicate: { personne_id: this.security.getUserId() } });
    const holder = {
      isParent: this.security.getPersonneType() === typePersonne.parent,
      roles: new Set(held.map(({ role_id }) => role_id!)),
    };
    return rightsOf[type].change.some((grant) => grant.isHeldBy(holder) && grant.covers(field));
  }

  /** A check of one person, else of the signed-in user, who must hold all of the roles. */
  private holds(...roles: number[]) {
    return async (personneId = this.security.getUserId()): Promise<boolean> => {
      const rows = await this.heldBy(personneId);
      return roles.every((role) => rows.some(({ role_id }) => role_id === role));
    };
  }

  private heldBy(personneId: string | null): Promise<Entity<'role_personne'>[]> {
    if (this.looked?.personneId === personneId) return this.looked.rows;
    const rows = this.base.getAll({ predicate: { personne_id: personneId } });
    const looked = (this.looked = { personneId, rows });
    const forget = () => {
      if (this.looked === looked) this.looked = undefined;
    };
    rows.then(forget, forget);
    return rows;
  }
}

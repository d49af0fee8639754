import { Component, inject } from '@angular/core';
import { MatCheckbox } from '@angular/material/checkbox';
import { droit } from '#domain/entities/codes';
import type { Entity } from '#domain/entities/index';
import { numberedRoles } from '#domain/rules/numberedRoles';
import { roles } from '#domain/rules/roles';
import { live } from '#kit/entities/live';
import { config } from '../../../common/config.ts';
import { opensAnything } from '../../../common/menus.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { Security } from '../../../services/security.ts';
import { DossierUtilisateur } from './dossier.ts';

type Role = Entity<'role'>;

/** Its menus are not for this kind of house, or there are none. Norvise has its own. */
const opensNothing = (id: number, clientType: string): boolean => {
  const opens = numberedRoles.find((role) => role.id === id)?.opens?.map((name) => roles[name]);
  // Events have a section in the employees' files, too.
  if (id === droit.evenementsEmployes) opens?.push(roles.employe);
  return !!opens && !opensAnything(opens, clientType);
};

/** What a person may do: roles, each with permissions that refine it. */
@Component({
  selector: 'app-roles-utilisateur',
  templateUrl: './roles.html',
  styleUrl: './tableau.scss',
  imports: [MatCheckbox],
})
export class Roles {
  private readonly datacontext = inject(Datacontext);
  private readonly dossier = inject(DossierUtilisateur);
  private readonly security = inject(Security);

  protected readonly roles = live(() => {
    const all = this.datacontext.role.base.getAllLocalSync({ order: 'description' });
    // Administrators see all employees anyway.
    const isOffered = ({ id }: Role) => id !== droit.tousEmployes || !this.dossier.hasAdmin();
    const marked = (role: Role) => ({ role, selected: !!this.held(role) });
    const type = this.security.getType();
    return all
      .filter(({ id, role_id }) => !role_id && !config.hiddenRolesList.includes(id!))
      .map((role) => ({
        ...marked(role),
        isIdle: opensNothing(role.id!, type),
        permissions: all.filter((sub) => sub.role_id === role.id && isOffered(sub)).map(marked),
      }));
  });

  /** A role that is taken away takes its permissions along; given again, it comes without them. */
  protected toggle(role: Role): void {
    const { role: roles, role_personne } = this.datacontext;
    if (!this.held(role)) {
      role_personne.create(role.id!, this.dossier.id);
      return;
    }
    const permissions = roles.base.getAllLocalSync({ predicate: { role_id: role.id } });
    for (const one of [role, ...permissions]) {
      const held = this.held(one);
      if (held) role_personne.base.remove(held);
    }
  }

  private held({ id }: Role): Entity<'role_personne'> | null {
    return this.datacontext.role_personne.base.getLocalById([id!, this.dossier.id]);
  }
}

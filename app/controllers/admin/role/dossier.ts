import { Injectable, computed, inject, signal } from '@angular/core';
import { etat, typePersonne } from '#domain/entities/codes';
import type { Entity } from '#domain/entities/index';
import { prenomNom } from '#domain/rules/noms';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { Navigation, routeParams } from '../../../common/navigation.ts';
import { edit } from '../../../layout/edit.ts';
import { Tiroir } from '../../../layout/fiche/tiroir.ts';
import { Accounts, type UserAccount } from '../../../services/accounts.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { Questions } from '../../../services/questions.ts';
import { Security } from '../../../services/security.ts';
import { sectionsOf } from './sections.ts';

/** Whose file is being opened to give her access again. */
let returning: string | null = null;

/** An open file: a user or an employee as somebody who signs in. Every section works with it. */
@Injectable()
export class DossierUtilisateur {
  private readonly accounts = inject(Accounts);
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly datacontext = inject(Datacontext);
  private readonly navigation = inject(Navigation);
  private readonly questions = inject(Questions);
  private readonly security = inject(Security);

  readonly id = routeParams()['id']!;
  readonly tiroir = new Tiroir('userAffName');
  readonly personne = signal<Entity<'personne'> | null>(null);
  /** Employees are kept in their own files. */
  readonly readonlyEmploye = computed(() => this.personne()?.personne_type_id === typePersonne.employe);
  readonly sections = computed(() => sectionsOf(this.readonlyEmploye()));
  readonly comptes = signal<readonly UserAccount[]>([]);
  /** Held when the file was opened: what it includes is then not offered. */
  readonly hasAdmin = signal(false);
  /** What an employee's file changes goes to the communication notebook by itself. */
  readonly useEmailWorkNorvise = signal(true);
  /** Not saved yet. */
  private isNew = false;
  private asked = '';
  /** Counts the changes that were taken back. */
  readonly cancels = signal(0);

  readonly activation = edit({
    title: 'Utilisateur',
    showDrawerButton: true,
    load: () => this.load(),
    saved: async () => {
      this.isNew = false;
      // Otherwise her menus follow at the next start.
      if (this.id === this.security.getUserId()) await this.security.updateRoles().catch(console.error);
      await this.loadComptes();
    },
    cancelled: () => this.cancelled(),
    back: () => this.back(),
    drawer: () => this.tiroir.toggle(),
  });

  leave(): void {
    this.activation.leave(this.readonlyEmploye() ? '/admin/2' : '/admin/3');
  }

  /** Somebody who worked here before comes back by her own file: a second person would share her address. */
  async offerFormer(): Promise<void> {
    const adresse = this.personne()?.usager?.trim().toLowerCase();
    if (!this.isNew || !adresse || adresse === this.asked) return;
    this.asked = adresse;
    const { personne } = this.datacontext;
    const former = await Promise.all(
      [etat.inactif, etat.archive].map((one) => personne.getAllUtilisateurs(one)),
    );
    const found = former.flat().find(({ usager }) => usager?.trim().toLowerCase() === adresse);
    if (!found) return;
    const message = `Cette adresse est celle de ${prenomNom(found)}, dont le dossier n'est plus actif. Pour lui redonner accès, ouvrez-le et enregistrez-le\u00a0: le statut « Actif » y sera déjà choisi.`;
    if (!(await this.confirmDialog.agrees(message, 'Ouvrir son dossier'))) return;
    await this.activation.cancel();
    returning = found.id;
    this.navigation.go(`/role/${found.id}`);
  }

  private back(): void {
    if (!this.tiroir.back()) this.leave();
  }

  private cancelled(): void {
    this.cancels.update((count) => count + 1);
    // Nothing is left of a new user: saved from here, she would be in no list.
    if (this.personne()?.statut === etat.nouveau) this.leave();
  }

  private async load(): Promise<void> {
    const { id } = this;
    const { dispo, documents, personne, rappel, role, role_personne } = this.datacontext;
    const [found] = await Promise.all([
      personne.getUtilisateurById(id, true, { statut: 0 }),
      role.base.getAll({ forceRemote: true }),
      role_personne.refreshAll(),
      rappel.getAll({ forceRemote: true }),
      rappel.getRappelPersonneById(id),
      dispo.getAllEducatriceInstallationFromPersonne(id, true),
    ]);
    const opened = found ?? personne.base.getLocalById(id);
    if (!opened) return;
    this.hasAdmin.set(await role_personne.hasAdmin(id));
    if (opened.personne_type_id === typePersonne.employe) {
      this.useEmailWorkNorvise.set(!(await this.questions.isTrue('account/exsyncnorvise', { id })));
    }
    await this.loadComptes();
    this.isNew = opened.statut === etat.nouveau;
    if (this.isNew) opened.statut = etat.actif;
    this.personne.set(opened);
    // Once all is loaded, it is a change that nobody leaves behind unasked.
    if (returning === id) setTimeout(() => (opened.statut = etat.actif));
    returning = null;
    // The picture comes by itself.
    documents.getDocumentsOfPersonne(opened).catch(console.error);
  }

  private async loadComptes(): Promise<void> {
    this.comptes.set((await this.accounts.getUsers(this.id)) ?? []);
  }
}

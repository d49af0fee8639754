import { NgTemplateOutlet } from '@angular/common';
import { Component, computed, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MatButtonToggle, MatButtonToggleGroup } from '@angular/material/button-toggle';
import { MatMenu, MatMenuItem, MatMenuTrigger } from '@angular/material/menu';
import { etat, typePersonne } from '#domain/entities/codes';
import type { Entity } from '#domain/entities/index';
import { live } from '#kit/entities/live';
import { Grid } from '#kit/grid/grid';
import { GridCell } from '#kit/grid/templates';
import { Tools } from '#kit/grid/tools';
import { Icon } from '#kit/icons/icon';
import { media } from '#kit/media/media';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { getPersonneInitiales } from '../../../common/names.ts';
import { Navigation, routeParams } from '../../../common/navigation.ts';
import { activate } from '../../../layout/activate.ts';
import { once } from '../../../layout/once.ts';
import { Accounts, type UserAccount } from '../../../services/accounts.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { orTell } from '../../../services/failure.ts';
import { NetworkManager } from '../../../services/networkManager.ts';
import { Security } from '../../../services/security.ts';
import { SynchroDataInterne } from '../../../services/synchroDataInterne.ts';
import { EtatDuCompte, etatCompte } from './etatCompte.ts';

type Personne = Pick<Entity<'personne'>, 'id' | 'nom' | 'prenom' | 'usager'> &
  Partial<Pick<Entity<'personne'>, 'email_work'>>;

interface Ligne {
  readonly id: string;
  readonly nomComplet: string;
  readonly usager: string | null;
  readonly email_work: string | null;
  readonly photo: string | null | undefined;
  readonly initial: string;
}

const { employe, utilisateur } = typePersonne;

/** The addresses that show: in columns of their own, or on narrow windows under the name. */
const champsUtilisateur = [{ field: 'usager', title: 'Adresse courriel', genre: '' }] as const;
const champsEmploye = [
  { field: 'usager', title: 'Adresse courriel personnelle', genre: 'Personnelle: ' },
  { field: 'email_work', title: 'Adresse courriel professionnelle', genre: 'Professionnelle: ' },
] as const;

/** Who may sign in: users, or employees with an e-mail address. */
@Component({
  selector: 'app-admin',
  templateUrl: './admin.html',
  styleUrl: './admin.scss',
  host: { class: 'list-page' },
  imports: [
    EtatDuCompte,
    Grid,
    GridCell,
    Icon,
    MatButton,
    MatButtonToggle,
    MatButtonToggleGroup,
    MatMenu,
    MatMenuItem,
    MatMenuTrigger,
    NgTemplateOutlet,
    Tools,
  ],
})
export class Admin {
  private readonly accounts = inject(Accounts);
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly datacontext = inject(Datacontext);
  private readonly navigation = inject(Navigation);
  private readonly networkManager = inject(NetworkManager);
  private readonly security = inject(Security);
  private readonly synchroDataInterne = inject(SynchroDataInterne);

  protected readonly types = { employe, utilisateur };
  protected readonly filteredPersonneType = signal(
    Number.parseInt(routeParams()['type'] ?? '') === employe ? employe : utilisateur,
  );
  protected readonly isEmployes = computed(() => this.filteredPersonneType() === employe);
  protected readonly champs = computed(() => (this.isEmployes() ? champsEmploye : champsUtilisateur));
  protected readonly hasTools = !this.security.isBC();
  protected readonly isSchool = this.security.isSchool();
  protected readonly canExport = signal(false);
  protected readonly isWide = media('(min-width: 768px)');

  protected readonly comptes = signal<readonly UserAccount[]>([]);
  private readonly personnes = signal<readonly Personne[]>([]);
  protected readonly lignes = live(() => this.personnes().map((personne) => this.ligneOf(personne)));

  protected readonly grille = computed(() =>
    this.datacontext.getGridOptions<Ligne>({
      empty: this.isEmployes()
        ? "Aucun employé n'a d'adresse courriel. Elle se saisit dans le dossier de l'employé."
        : 'Aucun utilisateur. Ajoutez le premier avec « Ajouter ».',
      avatar: true,
      excelFileName: 'Utilisateurs',
      pdfFileName: 'Utilisateurs',
      sort: { field: 'nomComplet' },
      rowHeight: ({ usager, email_work }) =>
        this.isWide() ? 60 : 40 + 44 * [usager, email_work].filter((adresse) => adresse).length,
      columns: [
        { field: 'nomComplet', title: 'Nom' },
        ...this.champs().map(({ field, title }) => ({
          field,
          title,
          media: '(min-width: 768px)',
          value: ({ [field]: adresse }: Ligne) =>
            adresse ? `${adresse} ${etatCompte(this.comptes(), adresse)}` : '',
        })),
      ],
    }),
  );

  protected readonly activation = activate({
    title: 'Utilisateurs',
    autosave: true,
    showOfflineMode: false,
    load: () => this.load(),
    back: () => this.navigation.go('/settingsMenu'),
  });

  protected open({ id }: Pick<Ligne, 'id'>): void {
    this.navigation.go(`/role/${id}`);
  }

  protected async select(type: typeof employe | typeof utilisateur): Promise<void> {
    this.filteredPersonneType.set(type);
    await this.show();
  }

  protected readonly add = once(async () => {
    const user = await this.networkManager.ask<Entity<'personne'>>('personne/createUser', { method: 'POST' });
    this.datacontext.personne.createUser(user);
    this.activation.leave(`/role/${user.id}`);
  });

  protected readonly forceExport = once(async () => {
    const message =
      "L'exportation des utilisateurs est automatique lorsque des changements sont détectés. Il n'est donc normalement pas nécessaire de les exporter. Par contre, si certaines informations ne s'exportent pas automatiquement, il est possible de forcer l'exportation.";
    if (!(await this.confirmDialog.agrees(message, "Forcer l'exportation"))) return;
    const done = this.synchroDataInterne.force('norvise', 'users');
    await orTell(this.confirmDialog, "L'exportation n'a pas pu être lancée", done);
  });

  private async load(): Promise<void> {
    void this.synchroDataInterne.active('norvise').then((active) => this.canExport.set(active));
    await this.show(this.accounts.getUsers());
  }

  /** The answer for a kind that was left meanwhile shows nothing. */
  private async show(accounts?: Promise<readonly UserAccount[]>): Promise<void> {
    const type = this.filteredPersonneType();
    const [personnes, comptes] = await Promise.all([
      type === employe ? this.employes() : this.utilisateurs(),
      accounts,
    ]);
    if (accounts) this.comptes.set(comptes ?? []);
    if (type === this.filteredPersonneType()) this.personnes.set(personnes);
  }

  private utilisateurs(): Promise<readonly Personne[]> {
    return this.datacontext.personne.getAllUtilisateurs(etat.actif);
  }

  private employes(): Promise<readonly Personne[]> {
    const given = { gt: '' };
    return this.datacontext.personne.base.getAll({
      predicate: {
        personne_type_id: employe,
        statut: { gt: 0 },
        or: [{ usager: given }, { email_work: given }],
      },
    });
  }

  private ligneOf({ id, nom, prenom, usager, email_work }: Personne): Ligne {
    return {
      id: id!,
      nomComplet: `${nom ?? ''} ${prenom ?? ''}`,
      usager,
      email_work: email_work ?? null,
      photo: this.datacontext.personne.getByIdSync(id!)?.documentPhoto?.photo,
      initial: getPersonneInitiales({ nom, prenom }),
    };
  }
}

import { Component, DestroyRef, computed, inject, signal } from '@angular/core';
import { MatButton, MatIconButton } from '@angular/material/button';
import { etat, typePersonne } from '#domain/entities/codes';
import type { Entity } from '#domain/entities/index';
import { de } from '#domain/rules/noms';
import { live } from '#kit/entities/live';
import { ChoiceMenu } from '#kit/fields/choiceMenu';
import { Field } from '#kit/fields/field';
import { Grid } from '#kit/grid/grid';
import { GridCell } from '#kit/grid/templates';
import { Tools } from '#kit/grid/tools';
import { Icon } from '#kit/icons/icon';
import { Tick } from '#kit/icons/tick';
import { wait } from '#kit/timing/wait';
import { Common } from '../../../common/common.ts';
import { config } from '../../../common/config.ts';
import { Navigation } from '../../../common/navigation.ts';
import { edit } from '../../../layout/edit.ts';
import { once } from '../../../layout/once.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { NetworkManager } from '../../../services/networkManager.ts';
import { quietly } from '../../../services/networkRules.ts';
import { Security } from '../../../services/security.ts';
import { JournalCsg, MessagesCsg } from './journalCsg.ts';
import { type LogCsg, getStatutDesc, logsOf, statutCsg } from './transferts.ts';

type Personne = Entity<'personne'>;

const actions = {
  field: 'actions',
  title: 'Actions',
  width: 140,
  sortable: false,
  filterable: false,
} as const;
const vues = [
  { value: 1, text: 'Liste des enfants' },
  { value: 2, text: "Informations de l'installation" },
  { value: 3, text: 'Journal de transfert' },
  { value: 4, text: "Liste des codes d'erreurs" },
] as const;
const pause = 10_000;

/** Children's files on their way to the provincial system, which the server sends. */
@Component({
  selector: 'app-csgs',
  templateUrl: './csgs.html',
  styleUrl: './csgs.scss',
  imports: [ChoiceMenu, Field, Grid, GridCell, Icon, JournalCsg, MatButton, MatIconButton, Tick, Tools],
})
export class Csgs {
  protected readonly de = de;
  private readonly common = inject(Common);
  private readonly datacontext = inject(Datacontext);
  private readonly navigation = inject(Navigation);
  private readonly networkManager = inject(NetworkManager);
  private readonly security = inject(Security);

  protected readonly vues = vues;
  protected readonly vue = signal<number>(1);
  protected readonly editNirec = signal(false);
  protected readonly inProgress = signal(false);
  /** Others read how the installation is known there. */
  protected readonly isAdmin = signal(false);
  protected readonly logs = signal<readonly LogCsg[]>([]);
  protected readonly codes = signal<readonly Entity<'csg_log_code'>[]>([]);
  private readonly owner = inject(DestroyRef);
  /** Counts the watches over a transfer: only the last one goes on. */
  private readonly watch = signal(0);

  protected readonly enfants = live(() =>
    this.datacontext.personne.base.getAllLocalSync({
      predicate: {
        personne_type_id: typePersonne.enfant,
        installation_id: this.security.getInstallationId(),
        statut: etat.actif,
      },
    }),
  );
  protected readonly installation = live(() => {
    const id = this.security.getInstallationId();
    return id ? this.datacontext.installation.base.getLocalById(id) : null;
  });
  protected readonly grille = computed(() =>
    this.datacontext.getGridOptions<Personne>({
      empty: 'Aucun enfant à transférer.',
      hideToolbar: true,
      selectable: 'cell',
      columns: [
        ...(this.editNirec() ? [] : [actions]),
        { field: 'nom', title: 'Nom', width: 160 },
        { field: 'prenom', title: 'Prénom' },
        { field: 'date_naissance', title: 'Date de naissance', width: 130 },
        { field: 'sexe', title: 'Sexe', width: 100 },
        { field: 'enfant.nee_hors_quebec', title: 'Né hors Québec', width: 110 },
        {
          field: 'nirec',
          title: 'NIREC/NECSG',
          value: ({ enfant }) => [enfant?.icsge_nirec, enfant?.icsge_necsg].filter(Boolean).join(' '),
        },
        {
          field: 'statut',
          title: 'Statut',
          width: 150,
          value: ({ enfant }) => getStatutDesc(enfant?.csg_statut),
        },
        { field: 'enfant.id_csg', title: 'Dossier CSG', width: 120 },
      ],
    }),
  );
  protected readonly grilleCodes = this.datacontext.getGridOptions<Entity<'csg_log_code'>>({
    hideToolbar: true,
    key: 'code',
    columns: [
      { field: 'code', title: 'Code', width: 140 },
      { field: 'description', title: 'Description' },
    ],
  });

  protected readonly fiche = edit({
    title: 'CSG',
    showOfflineMode: false,
    // The header then offers to save what is written.
    editMode: () => this.editNirec() || (this.vue() === 2 && this.isAdmin()),
    load: (forceRemote) => this.load(forceRemote),
    saved: () => this.editNirec.set(false),
    cancelled: () => this.editNirec.set(false),
    back: () => this.back(),
  });

  protected icon({ enfant }: Personne): string | null {
    const icons: Readonly<Record<number, string>> = {
      [statutCsg.preparation]: 'fa-list',
      [statutCsg.transfere]: 'fa-circle-check',
      [statutCsg.erreur]: 'fa-triangle-exclamation',
    };
    return icons[enfant?.csg_statut ?? -1] ?? null;
  }

  protected editEnfant({ id }: Personne): void {
    if (!this.editNirec()) this.navigation.go(`/csg/${id}`);
  }

  protected showErrorDialog({ id }: Personne): void {
    const logs = this.logs().filter(({ personneId }) => personneId === id);
    void this.common.showUibModal(MessagesCsg, logs);
  }

  protected transfert(enfant: Personne): Promise<boolean> {
    return this.mark([enfant], statutCsg.attente);
  }

  protected transferAll(): Promise<boolean> {
    const ready: readonly number[] = [statutCsg.preparation, statutCsg.erreur];
    return this.mark(
      // Files of earlier years may have no status yet.
      this.enfants().filter(({ enfant }) => ready.includes(enfant?.csg_statut ?? statutCsg.preparation)),
      statutCsg.attente,
    );
  }

  protected readonly cancelTransfert = once(async () => {
    const waiting = this.enfants().filter(({ enfant }) => enfant?.csg_statut === statutCsg.attente);
    if (await this.mark(waiting, statutCsg.preparation)) await this.fiche.reload(true);
  });

  protected async toggleEditNirec(): Promise<void> {
    if (this.editNirec()) await this.fiche.cancel();
    else this.editNirec.set(true);
  }

  /** Marks that were not saved go back: the server sends nothing of them. */
  private async mark(enfants: readonly Personne[], statut: number): Promise<boolean> {
    const fiches = enfants.flatMap(({ enfant }) => enfant ?? []);
    const before = fiches.map(({ csg_statut }) => csg_statut);
    for (const fiche of fiches) fiche.csg_statut = statut;
    let isSaved = false;
    try {
      isSaved = await this.fiche.save();
    } finally {
      if (!isSaved) fiches.forEach((fiche, i) => (fiche.csg_statut = before[i]!));
    }
    if (isSaved) void this.follow();
    return isSaved;
  }

  private back(): void {
    if (this.vue() !== 1) this.vue.set(1);
    else void this.toggleEditNirec();
  }

  private async load(forceRemote: boolean): Promise<void> {
    const { csg_log, role_personne } = this.datacontext;
    const query = { forceRemote, expands: 'contrat' };
    const [codes, details, added, updated, isAdmin] = await Promise.all([
      csg_log.base.getAll({ forceRemote, order: 'code' }),
      csg_log.getAllCsgLogDetail({ forceRemote }),
      csg_log.getAllCsgLogParentenfantAdd(query),
      csg_log.getAllCsgLogParentenfantUpd(query),
      role_personne.hasAdmin(),
    ]);
    this.isAdmin.set(isAdmin);
    this.codes.set(codes);
    this.logs.set(logsOf([...added, ...updated], details));
    config.generateNewRandom();
    void this.follow();
  }

  /** While children wait, asks the server again and again whether it still sends; then everything is read anew. */
  private async follow(): Promise<void> {
    this.watch.update((count) => count + 1);
    const watch = this.watch();
    const isWaiting = this.enfants().some(({ enfant }) => enfant?.csg_statut === statutCsg.attente);
    if (!isWaiting) return this.inProgress.set(false);
    const isNeeded = () => watch === this.watch() && !this.owner.destroyed;
    while (isNeeded()) {
      const answer = await this.isSending();
      if (!isNeeded()) return;
      if (answer !== undefined) this.inProgress.set(answer);
      if (answer === false) return this.fiche.reload(true);
      await wait(pause);
    }
  }

  /** Undefined without an answer: nothing is known then. */
  private async isSending(): Promise<boolean | undefined> {
    try {
      return (await this.networkManager.ask('csg/inprogress', quietly)) === 1;
    } catch {
      return undefined;
    }
  }
}

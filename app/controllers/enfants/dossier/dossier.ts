import { Injectable, computed, inject, signal } from '@angular/core';
import { dossierOuvert, etat, typePersonne } from '#domain/entities/codes';
import { memeNom } from '#domain/rules/memeNom';
import type { Entity } from '#domain/entities/index';
import { Choices } from '../../../common/choices.ts';
import { Common } from '../../../common/common.ts';
import { config } from '../../../common/config.ts';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { Logger } from '../../../common/logger.ts';
import { Navigation, routeParams } from '../../../common/navigation.ts';
import { edit } from '../../../layout/edit.ts';
import { Tiroir } from '../../../layout/fiche/tiroir.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { Security } from '../../../services/security.ts';
import { SynchroService } from '../../../services/synchroService.ts';
import { creerEntente } from '../service/ententes.ts';
import { type Section, sectionsOf } from './sections.ts';

type Personne = Entity<'personne'>;

/** An open file: the child, and what its user may see and change. Every section works with it. */
@Injectable()
export class Dossier {
  private readonly choices = inject(Choices);
  private readonly common = inject(Common);
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly datacontext = inject(Datacontext);
  private readonly navigation = inject(Navigation);
  private readonly security = inject(Security);
  private readonly synchroService = inject(SynchroService);
  private readonly warn = inject(Logger).getLogFn('enfant', 'warning');

  readonly id = routeParams()['id']!;
  readonly tiroir = new Tiroir('enfantAffName');
  readonly enfant = signal<Personne | null>(null);
  /** Who works with the file: the history and changes of the schedule name her. */
  readonly responsable = signal<Personne | null>(null);
  readonly bcSwitch = signal<Partial<Entity<'bc_switch'>>>({});
  readonly activations = signal<readonly Entity<'enfant_document_type_defaut'>[]>([]);
  readonly showCadreCouleur = signal(true);

  /** The parent who looks: each of her children's files has a record of her. */
  isSelf(personne: Personne): boolean {
    const self = this.responsable();
    const address = self?.usager?.toLowerCase();
    return (
      personne.id === self?.id ||
      (this.isParent && !!address && personne.usager?.toLowerCase() === address && memeNom(personne, self))
    );
  }

  /** The first agreement of a new child, until it is saved. */
  readonly entente = signal<Entity<'contrat'> | null>(null);
  /** Its group was asked for in vain. */
  readonly isGroupeAsked = signal(false);

  readonly isParent = this.security.getPersonneType() === 1;
  readonly isSchool = config.isSchool || this.security.isSchool();
  readonly isAdmin = signal(false);
  readonly isSynchro = signal(true);
  private readonly roles = signal({ hasJournal: false, hasEventRole: false });

  readonly isEditable = computed(() => !this.isParent && this.isAdmin() && !this.isSynchro());
  readonly isEditable19 = computed(() => !!this.enfant()?.import_key?.includes(dossierOuvert));
  /** Education, photo and badge are every educator's. */
  readonly isEditableEduc = !this.isParent;
  readonly canEditIdentity = computed(
    () => !!this.bcSwitch().modif_enfant && (this.isEditable() || this.isEditable19()),
  );
  /** Who may fetch a child is the staff's to write. */
  readonly canEditContacts = computed(() => this.isEditable() || (!this.isParent && this.isEditable19()));
  readonly canEditFile = computed(() => !!this.bcSwitch().modif_enfant && this.isEditable());

  /** What to do where a list of the house is still empty: its screen is for administrators. */
  readonly aideListe = computed(() =>
    this.isAdmin()
      ? 'ajoutez le premier dans «\u00a0Réglages\u00a0», «\u00a0Listes\u00a0».'
      : `${this.isParent ? 'le service de garde' : 'un administrateur'} peut ajouter le premier.`,
  );

  readonly sections = computed((): readonly Section[] =>
    this.enfant()
      ? sectionsOf({
          ...this.roles(),
          isSchool: this.isSchool,
          isMobile: this.common.isMobile(),
          isParent: this.isParent,
          isAdmin: this.isAdmin(),
          activations: this.activations().length,
        })
      : [],
  );

  /** What the sections load again, by their number. */
  private readonly loaders = new Map<number, () => Promise<void>>();
  private readonly savedHooks = new Set<() => unknown>();

  readonly activation = edit({
    title: () => this.enfant()?.nomcomplet || 'Enfant',
    showDrawerButton: true,
    load: (forceRemote) => this.load(forceRemote),
    saving: () => this.hasGroupe(),
    saved: () => this.afterSave(),
    cancelled: () => this.afterCancel(),
    back: () => this.back(),
    drawer: () => this.tiroir.toggle(),
  });

  /** A section says how its data are loaded; the result forgets it. */
  register(id: number, load: () => Promise<void>): () => void {
    this.loaders.set(id, load);
    return () => void (this.loaders.get(id) === load && this.loaders.delete(id));
  }

  /** Runs after each save of the file that arrived. */
  afterSaves(work: () => unknown): () => void {
    this.savedHooks.add(work);
    return () => void this.savedHooks.delete(work);
  }

  /** Loads sections again that were shown; by itself, all of them. */
  async reload(...ids: readonly number[]): Promise<void> {
    const chosen = ids.length ? ids : [...this.loaders.keys()];
    await Promise.all(chosen.map((id) => this.loaders.get(id)?.()));
  }

  save(): Promise<boolean> {
    return this.activation.save();
  }

  /** A new photo, which the file's save sends. */
  async takePhoto(personne: Personne): Promise<boolean> {
    return !!(await this.datacontext.documents.takePhotoPersonne(personne));
  }

  async updateColor(personne: Personne): Promise<void> {
    const color = await this.choices.selectColor(personne.couleur_photo);
    if (color !== undefined) personne.couleur_photo = color;
  }

  private async load(forceRemote: boolean): Promise<void> {
    const { bc_switch, enfant, groupe_age, personne, role_personne, user_option } = this.datacontext;
    const { id } = this;
    // What is known shows at once; its fields open when the rights have come.
    const known = personne.getByIdSync(id);
    if (known?.enfant && known.statut !== etat.nouveau) this.enfant.set(known);
    let child: Personne | null;
    try {
      const [found, isAdmin, isSynchro, hasJournal, hasEventRole, bcSwitch, activations, responsable] =
        await Promise.all([
          this.read(),
          role_personne.hasAdmin(),
          this.synchroService.isSynchro(),
          role_personne.hasAccesJournal(),
          role_personne.hasEventChild(),
          bc_switch.getBcSwitch(),
          enfant.getAllDocumentTypeDefaut({ forceRemote: true }),
          personne.getResponsableConnected(),
          groupe_age.getAll({ forceRemote }),
          user_option.base.getAll({ forceRemote }),
          // This device may know nothing yet of a child who is new, or archived.
          enfant.base.getById(id, true),
        ]);
      child = found;
      this.isAdmin.set(isAdmin);
      this.isSynchro.set(isSynchro);
      this.roles.set({ hasJournal, hasEventRole });
      this.bcSwitch.set(bcSwitch);
      this.activations.set(activations);
      this.responsable.set(responsable);
    } catch (error) {
      // A file that is open stays so when it can't be read again.
      if (!forceRemote) this.activation.leave('/enfants');
      throw error;
    }
    if (child?.personne_type_id !== typePersonne.enfant) {
      this.warn(`Personne introuvable: ${id}`);
      this.activation.leave('/enfants');
      return;
    }
    const option = user_option.getLocal();
    this.showCadreCouleur.set(!option || option.presence_cadre_couleur === 1);
    config.generateNewRandom();
    if (child.statut === etat.nouveau) this.complete(child);
    if (!this.isParent) enfant.getOrCreate(id);
    this.enfant.set(child);
    // Pictures come by themselves.
    this.datacontext.documents.getDocumentsOfPersonne(child, true).catch(console.error);
    if (forceRemote) await this.reload();
  }

  /** As the server has her, archived or not. */
  private read(): Promise<Personne | null> {
    return this.datacontext.personne.getArchiveById(this.id, true, { installationId: 0 });
  }

  /** A child whom the server has just made: active, and expected from Monday to Friday. Saving keeps it. */
  private complete(enfant: Personne): void {
    enfant.statut = etat.actif;
    const installation_id = this.security.getInstallationId();
    this.entente.set(creerEntente(this.datacontext, enfant.id!, { installation_id }, this.isSchool));
  }

  /** Without a group a child would stand on no list of her day. A house that has none yet begins without. */
  private async hasGroupe(): Promise<boolean> {
    const entente = this.entente();
    const { contrat, milieu_familial } = this.datacontext;
    // Its user may have taken it back.
    const isOpen = !!entente && !entente.mf_id && !!contrat.base.getLocalById(entente.id!);
    if (!isOpen || !milieu_familial.getActiveLocal().length) return true;
    this.isGroupeAsked.set(true);
    await this.confirmDialog.show("Choisissez le groupe de l'enfant dans « Informations générales ».");
    return false;
  }

  private async afterSave(): Promise<void> {
    this.entente.set(null);
    // Who may pick a child up is asked of the server again.
    this.datacontext.personne_lien.clearAllV();
    // Her agreement decides to which group and installation the child belongs.
    const enfant = this.read().catch(console.error);
    await Promise.all([enfant, ...[...this.savedHooks].map((work) => work())]);
  }

  private async afterCancel(): Promise<void> {
    const enfant = this.datacontext.personne.getByIdSync(this.id);
    if (!enfant || enfant.statut === etat.nouveau) return this.navigation.go('/enfants');
    await this.reload();
  }

  private back(): void {
    if (!this.tiroir.back()) this.navigation.go('/enfants');
  }
}

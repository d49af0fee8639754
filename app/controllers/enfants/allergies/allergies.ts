import { Component, inject, signal, untracked } from '@angular/core';
import { typePersonne } from '#domain/entities/codes';
import type { Entity } from '#domain/entities/index';
import { live } from '#kit/entities/live';
import { momentOf } from '#kit/hubs/silence';
import { lookAgain } from '#kit/timing/lookAgain';
import { Common } from '../../../common/common.ts';
import { config } from '../../../common/config.ts';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { Navigation } from '../../../common/navigation.ts';
import { activate } from '../../../layout/activate.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { Security } from '../../../services/security.ts';
import { AllergieModal } from './allergieModal.ts';
import { type AllergieEnfant, type GroupeInstallation, figuresOf, lignesDuGroupe } from './figures.ts';

/** An allergic child must stand on the sheet before somebody has given her a group, and after hers has closed. */
const sansGroupe = { id: null, nom: 'Sans groupe' } as const;
const vues = ["Aujourd'hui", 'Allergies', 'Groupes'] as const;

/** The allergies of the children who come today: the sheet that hangs in the kitchen. */
@Component({ selector: 'app-allergies', templateUrl: './allergies.html', styleUrl: './allergies.scss' })
export class Allergies {
  private readonly common = inject(Common);
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly datacontext = inject(Datacontext);
  private readonly navigation = inject(Navigation);
  private readonly security = inject(Security);

  protected readonly vues = vues;
  protected readonly vue = signal<(typeof vues)[number]>(vues[0]);
  protected readonly isSchool = config.isSchool || this.security.isSchool();
  protected readonly hasAccesEnfants = signal(false);

  private readonly day = signal<{
    readonly presences: readonly Entity<'presence_histo'>[];
    readonly ententes: readonly Entity<'C_current_contrat_service'>[];
  } | null>(null);
  protected readonly figures = live(() => {
    const day = this.day();
    if (!day) return null;
    const groupes = [...this.datacontext.milieu_familial.base.getAllLocalSync({ order: 'nom' }), sansGroupe];
    const types = [typePersonne.enfant, typePersonne.employe];
    return figuresOf(
      this.datacontext.presence_histo.getPresenceEnfant({ groupes, types, ...day }),
      this.security.getInstallationId(),
    );
  });
  protected readonly totalEmploye = live(
    () =>
      this.day()?.presences.filter(
        ({ personne }) =>
          personne?.personne_type_id === typePersonne.employe &&
          personne.installation_id === this.security.getInstallationId(),
      ).length ?? 0,
  );
  protected readonly parGroupe = live(() => {
    const lignes = this.figures()?.allergies.flatMap((one) => one.lignes) ?? [];
    return [...Map.groupBy(lignes, ({ personne }) => personne?.milieu_familial ?? sansGroupe)]
      .map(([groupe, own]) => ({ groupe, lignes: own }))
      .sort((a, b) => (a.groupe.nom ?? '').localeCompare(b.groupe.nom ?? '', 'fr'));
  });

  /** The sheet stays open all day. */
  protected readonly silentSince = lookAgain(async () => {
    if (untracked(this.datacontext.database.isOnline)) await this.loadDay(true);
  });
  protected readonly momentOf = momentOf;

  protected readonly activation = activate({
    title: 'Allergies',
    autosave: true,
    showOfflineMode: false,
    load: () => this.load(),
  });

  protected openAllergie(allergie: Entity<'allergie'>): Promise<void> {
    const data = this.lignes().filter(({ allergie_id }) => allergie_id === allergie.id);
    return this.open({ title: allergie.description ?? '', type: 'Groupe', data });
  }

  protected openGroupe(groupe: GroupeInstallation): Promise<void> {
    const data = lignesDuGroupe(groupe, this.lignes());
    return this.open({ title: groupe.nom, type: 'Allergie', data });
  }

  protected gotoEnfant(id: string | null): void {
    if (id && this.hasAccesEnfants()) this.navigation.go(`/enfant/${id}`);
  }

  private readonly lignes = (): readonly AllergieEnfant[] =>
    this.figures()?.allergies.flatMap(({ lignes }) => lignes) ?? [];

  private async open(params: {
    readonly title: string;
    readonly type: 'Groupe' | 'Allergie';
    readonly data: readonly AllergieEnfant[];
  }): Promise<void> {
    if (params.data.length) await this.common.showUibModal(AllergieModal, params);
    else await this.confirmDialog.show('Aucune donnée à afficher.');
  }

  private async load(): Promise<void> {
    const { role_personne } = this.datacontext;
    await Promise.all([this.loadDay(), role_personne.refreshAll()]);
    this.hasAccesEnfants.set(await role_personne.hasAccesEnfants());
  }

  /** With the children and the allergies that the office has entered since the lists were loaded. */
  private async loadDay(inBackground = false): Promise<void> {
    const { allergie_personne, personne, presence_histo } = this.datacontext;
    const query = { forceRemote: true, inBackground };
    const [presences, ententes] = await Promise.all([
      presence_histo.base.getAll(query),
      presence_histo.getAllContrat(query),
      allergie_personne.getAll({ ...query, expands: 'allergie' }),
      personne.getNewPresence(inBackground),
    ]);
    this.day.set({ presences, ententes });
  }
}

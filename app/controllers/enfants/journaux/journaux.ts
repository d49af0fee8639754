import { Component, computed, inject, signal } from '@angular/core';
import { etat, typePersonne } from '#domain/entities/codes';
import type { Entity } from '#domain/entities/index';
import { estIci } from '#domain/rules/arriveeDepart';
import { live } from '#kit/entities/live';
import { ChoiceMenu } from '#kit/fields/choiceMenu';
import { EmptyIcon } from '#kit/icons/emptyIcon';
import { Icon } from '#kit/icons/icon';
import { today } from '#kit/timing/house';
import { onNewDay } from '#kit/timing/newDay';
import { config } from '../../../common/config.ts';
import { Logger } from '../../../common/logger.ts';
import { Navigation } from '../../../common/navigation.ts';
import { color } from '../../../common/texts.ts';
import { activate } from '../../../layout/activate.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { all } from '../../../services/filters/groups.ts';
import { PersonFilter } from '../../../services/filters/personFilter.ts';
import { Security } from '../../../services/security.ts';

/** The children of a group: who has a journal today, and whose has gone to the parents. */
@Component({
  selector: 'app-journaux',
  templateUrl: './journaux.html',
  styleUrl: './journaux.scss',
  imports: [ChoiceMenu, EmptyIcon, Icon],
})
export class Journaux {
  private readonly datacontext = inject(Datacontext);
  private readonly navigation = inject(Navigation);
  private readonly logger = inject(Logger);
  private readonly security = inject(Security);

  /** Parents find all of their children at once, in whatever group and installation, and begin no journal. */
  protected readonly isParent = this.security.getPersonneType() === typePersonne.parent;

  private readonly jour = signal(today(), { equal: (a, b) => a.getTime() === b.getTime() });
  private readonly enfants = live(() => {
    const { personne, presence_histo } = this.datacontext;
    return personne.base
      .getAllLocalSync({ predicate: { personne_type_id: typePersonne.enfant } })
      .filter((enfant) => enfant.statut !== etat.nouveau && estIci(enfant, this.jour()))
      .filter(({ id }) => !presence_histo.isWithOthers(id) || this.journaux().has(id))
      .filter((enfant) => this.isParent || personne.filtrerPersonneInstallation(enfant));
  });
  /** Those with a child here, and everybody. */
  private readonly groupesPresents = live(() => {
    if (this.isParent) return [all];
    const present = new Set(this.enfants().map(({ mf_id }) => mf_id));
    const groupes = this.datacontext.milieu_familial.base
      .getAllLocalSync({ predicate: { statut: etat.actif }, order: 'nom' })
      .filter(({ id }) => present.has(id))
      .map(({ id, nom }) => ({ id: id!, nom: nom ?? '' }));
    // Who has one group alone, as at a provider's home, finds there whoever was brought to her for the day.
    return groupes.length > 1 ? [...groupes, all] : [all];
  });
  /** The group is that of the attendance screen, and the other way round. */
  protected readonly filtre = new PersonFilter<Entity<'personne'>>({
    groups: () => (this.activation.loading() ? [] : this.groupesPresents()),
    items: () => this.enfants(),
    isPartOfGroup: ({ mf_id }, groupe) => mf_id === groupe,
    isPartOfAll: () => true,
  });
  protected readonly groupes = computed(() =>
    this.filtre.groups().map((groupe) => ({ value: groupe, text: groupe.nom })),
  );

  private readonly journaux = live(() => {
    const rows = this.datacontext.journal.base.getAllLocalSync({
      predicate: { date_journal: { ge: this.jour() } },
      order: 'date_journal',
    });
    return new Map(rows.toReversed().map((journal) => [journal.personne_id, journal]));
  });
  private readonly showCadreCouleur = live(
    () => (this.datacontext.user_option.getLocal()?.presence_cadre_couleur ?? 1) === 1,
  );
  protected readonly cartes = computed(() =>
    this.filtre.filtered().map((enfant) => {
      const journal = this.journaux().get(enfant.id);
      return {
        enfant,
        journal,
        etat: !journal ? 'Aucun journal' : journal.fait === 1 ? 'Envoyé aux parents' : 'Commencé',
        icon: !journal
          ? !this.isParent && 'fa-circle-plus'
          : journal.fait === 1
            ? 'fa-envelope'
            : 'fa-circle-check',
        cadre: this.showCadreCouleur() && enfant.couleur_photo ? color(enfant.couleur_photo) : null,
      };
    }),
  );

  protected readonly activation = activate({
    title: 'Journal de bord',
    autosave: true,
    allInstallation: this.isParent,
    load: (forceRemote) => this.load(forceRemote),
  });

  constructor() {
    // Left open overnight it would go on with yesterday's children and journals.
    onNewDay(() => {
      this.jour.set(today());
      void this.activation.reload(true);
    });
  }

  protected open({ enfant, journal }: { enfant: Entity<'personne'>; journal?: Entity<'journal'> }): void {
    if (journal || !this.isParent) this.navigation.go(`/journal/${journal?.id ?? `new-${enfant.id}`}`);
    else this.logger.getLogFn('journaux')("Pas encore de journal aujourd'hui.");
  }

  private async load(forceRemote: boolean): Promise<void> {
    const { journal, milieu_familial, personne, presence_histo, user_option } = this.datacontext;
    this.jour.set(today());
    await Promise.all([
      journal.base.getAll({
        forceRemote: true,
        predicate: { date_journal: { ge: today() } },
      }),
      user_option.base.getAll({ forceRemote: true }),
      milieu_familial.getAll({ forceRemote }),
      personne.base.getAll({ predicate: { personne_type_id: typePersonne.enfant } }),
      this.isParent ? undefined : personne.getNewPresence(),
      ...(this.security.isProvider()
        ? [
            presence_histo.getPresenceLieu({ forceRemote: true }),
            presence_histo.getAllContratDetail({ forceRemote: true }),
          ]
        : []),
    ]);
    config.generateNewRandom();
  }
}

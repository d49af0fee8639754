/*
 * Keeps the state behind a weekly history page: the chosen week, its rows, the groups and the
 * filter over them. Activation runs `load`, which fetches groups and children first, hands the
 * children to the page's own loader, and then fills the signals from which `filtre` and `rows` are
 * derived. `showWeek` changes the week and runs the same path again. Because the fields call
 * `inject`, an instance must be created in an injection context, as the pages do in a field
 * initializer.
 */
import { computed, inject, signal, untracked } from '@angular/core';
import type { Entity } from '../../../../domain/entities/index.ts';
import { typePersonne } from '../../../../domain/entities/codes.ts';
import { writeDate } from '../../../../kit/fields/write.ts';
import { houseTime } from '../../../../kit/timing/house.ts';
import { getMonday } from '../../../common/dates.ts';
import { shortNames } from '../../../common/names.ts';
import { activate } from '../../../layout/activate.ts';
import { BetaService } from '../../../services/betaService.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import type { FilterGroup, FilterItem } from '../../../services/filters/groups.ts';
import { PageHeaderFilterHelper } from '../../../services/filters/pageHeaderFilterHelper.ts';
import { PersonFilter } from '../../../services/filters/personFilter.ts';
import type { WeekRange } from '../../../services/filters/weekFilter.ts';
import { Security } from '../../../services/security.ts';

type Champs = 'id' | 'nom' | 'prenom' | 'couleur_photo' | 'mf_id';
export type Enfant = Pick<Entity<'personne'>, Champs>;
/**
 * More fields are requested than `Enfant` exposes; code that needs another one has to widen
 * `Champs` as well.
 */
const champs = [
  ...['id', 'nom', 'prenom', 'personne_type_id', 'statut', 'import_key', 'date_naissance'],
  ...['couleur_photo', 'mf_id', 'installation_id'],
].join(',');

/** A line of a week's history. */
export interface Ligne extends FilterItem {
  readonly mf_id: string | null;
}

interface Options<T> {
  readonly title: string;
  /** As the server knows it among the pages that are still being tried. */
  readonly ecran: string;
  /** What happened from Monday to Sunday, both as `YYYY-MM-DD`. */
  readonly load: (
    debut: string,
    fin: string,
    enfants: ReadonlyMap<string | null, Enfant>,
  ) => Promise<readonly T[]>;
}

/** What both histories share: a week, the children of the installation, their groups and the filter. */
export class SemaineHistorique<T extends Ligne> {
  private readonly betaService = inject(BetaService);
  private readonly datacontext = inject(Datacontext);
  private readonly helper = inject(PageHeaderFilterHelper);
  private readonly security = inject(Security);
  private readonly options: Options<T>;

  /**
   * Any day of the week will do, since the Monday is worked out wherever this is read.
   */
  private readonly date = signal(houseTime());
  private readonly groups = signal<readonly FilterGroup[]>([]);
  private readonly lignes = signal<readonly T[]>([]);
  readonly isBeta = signal(false);
  /**
   * The functions read signals, so the filter follows each load. Under "all" each row passes,
   * because `load` has already dropped those of unknown groups.
   */
  readonly filtre = new PersonFilter<T>({
    groups: () => this.groups(),
    items: () => this.lignes(),
    isPartOfGroup: ({ mf_id }, groupe) => mf_id === groupe,
    isPartOfAll: () => true,
  });
  readonly rows = computed(() => this.filtre.filtered());
  private readonly activation;
  readonly loading;

  constructor(options: Options<T>) {
    // Set before `activate`, whose callback reads it.
    this.options = options;
    this.activation = activate({
      title: options.title,
      autosave: true,
      load: (force) => this.load(force),
    });
    this.loading = this.activation.loading;
  }

  /**
   * Compares Mondays as text: going from 2026-01-07 to 2026-01-09 gives 2026-01-05 twice, so
   * nothing is reloaded. Without `mustLoad` the new week is not even stored.
   */
  showWeek({ start, mustLoad }: WeekRange): void {
    const lundi = writeDate(getMonday(start));
    if (!mustLoad || lundi === writeDate(getMonday(untracked(this.date)))) return;
    // Must come before the reload, which takes its week from this signal.
    this.date.set(start);
    void this.activation.reload();
  }

  showBetaWarning(): void {
    this.betaService.warning(this.options.ecran);
  }

  /** In the order that the user has chosen for names. */
  nomDe(enfant: Enfant | undefined): string {
    // With no option set, or with `NOM_PRENOM`, the last name leads; another value puts the first
    // name in front.
    const order = this.datacontext.user_option.getLocal()?.presence_affichage_nom;
    return enfant ? shortNames(enfant, order && order !== 'NOM_PRENOM' ? 'prenom' : 'nom').nomComplet : '';
  }

  private async load(forceRemote: boolean): Promise<void> {
    const { personne, user_option } = this.datacontext;
    const monday = getMonday(untracked(this.date));
    // The date constructor carries over month ends: Monday 29 December 2025 plus 6 is day 35,
    // which becomes 4 January 2026.
    const sunday = new Date(monday.getFullYear(), monday.getMonth(), monday.getDate() + 6);
    const installationId = this.security.getInstallationId();
    // The last two results are not kept here. They are awaited so that the cache is filled before
    // the page's loader runs, as `nomDe` needs the user options.
    const [{ Groups, GroupsPlusAll }, enfants, isBeta] = await Promise.all([
      this.helper.loadGroups(installationId, false, monday, sunday),
      personne.getAllArchiveSelect<Enfant>({
        predicate: { personne_type_id: typePersonne.enfant },
        parameters: { installationId: installationId! },
        select: champs,
      }),
      this.betaService.trace(this.options.ecran),
      personne.getResponsableConnected(),
      user_option.getAll({ forceRemote }),
    ]);
    const known = new Map(enfants.map((enfant) => [enfant.id, enfant]));
    const lignes = await this.options.load(writeDate(monday), writeDate(sunday), known);
    // Records of groups of other installations and school years drop out.
    const ids = new Set(Groups.map(({ id }) => id));
    // Nothing is set until each request has succeeded, so a failed load leaves the previous rows
    // and groups in place.
    this.groups.set(GroupsPlusAll);
    this.lignes.set(lignes.filter(({ mf_id }) => mf_id !== null && ids.has(mf_id)));
    this.isBeta.set(isBeta);
  }
}

import { Component, inject, signal, untracked } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { typePersonne } from '#domain/entities/codes';
import type { Entity } from '#domain/entities/index';
import { Avatar } from '#kit/avatar/avatar';
import { writeDate, writeDateTime } from '#kit/fields/write';
import { Grid } from '#kit/grid/grid';
import { GridCell } from '#kit/grid/templates';
import { Tools } from '#kit/grid/tools';
import { houseTime } from '#kit/timing/house';
import { getMonday } from '../../../common/dates.ts';
import { getPersonneInitiales } from '../../../common/names.ts';
import { Navigation } from '../../../common/navigation.ts';
import { activate } from '../../../layout/activate.ts';
import { BetaService } from '../../../services/betaService.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import type { FilterGroup } from '../../../services/filters/groups.ts';
import { PageHeaderFilter } from '../../../services/filters/pageHeaderFilter.ts';
import { PageHeaderFilterHelper } from '../../../services/filters/pageHeaderFilterHelper.ts';
import { PersonFilter } from '../../../services/filters/personFilter.ts';
import { WeekFilter, type WeekRange } from '../../../services/filters/weekFilter.ts';
import { faceOf } from '../../../services/grids.ts';
import { Security } from '../../../services/security.ts';
import { departs } from './departs.ts';
import { deplacements } from './deplacements.ts';

type Champs = 'id' | 'nom' | 'prenom' | 'couleur_photo' | 'mf_id';
export type Enfant = Pick<Entity<'personne'>, Champs>;
const champs = [
  ...['id', 'nom', 'prenom', 'personne_type_id', 'statut', 'import_key', 'date_naissance'],
  ...['couleur_photo', 'mf_id', 'installation_id'],
].join(',');

/** Something that happened to a child. */
interface Evenement {
  readonly id: number | null;
  readonly personne_id: string | null;
  readonly mf_id: string | null;
  readonly moment: Date | null;
  /** What there is to tell, the most important first. */
  readonly faits: readonly string[];
}
interface Ligne extends Evenement {
  readonly nomcomplet: string;
  /** With her photo, as long as her file is open. */
  readonly personne: Enfant | undefined;
}

/** What one history tells of a week. */
export interface Genre {
  readonly title: string;
  /** The name of its route, by which the server knows the pages that are still being tried. */
  readonly ecran: 'historyLeave' | 'historyMove';
  /** Headings: of the one column of narrow windows, and of `faits`. */
  readonly detail: string;
  readonly fait: string;
  /** What leads to the first of the facts where they stand in one column. */
  readonly phrase: string;
  readonly empty: string;
  /** From one day to another, both as `YYYY-MM-DD`. */
  readonly load: (datacontext: Datacontext, debut: string, fin: string) => Promise<readonly Evenement[]>;
  readonly nomDe: (enfant: Enfant, datacontext: Datacontext) => string;
}

const [large, small] = ['(min-width: 1025px)', '(max-width: 1024.98px)'];

/** What happened to the children, week by week: who left with whom, or who went to which group. */
@Component({
  selector: 'app-mouvements',
  templateUrl: './mouvements.html',
  styleUrl: './mouvements.scss',
  host: { class: 'list-page scrolls' },
  imports: [Avatar, Grid, GridCell, MatButton, PageHeaderFilter, Tools, WeekFilter],
})
export class Mouvements {
  private readonly betaService = inject(BetaService);
  private readonly datacontext = inject(Datacontext);
  private readonly helper = inject(PageHeaderFilterHelper);
  private readonly security = inject(Security);

  protected readonly genre =
    inject(Navigation).current().route.name === departs.ecran ? departs : deplacements;
  protected readonly aujourdhui = houseTime();
  private readonly date = signal(this.aujourdhui);
  private readonly groups = signal<readonly FilterGroup[]>([]);
  private readonly lignes = signal<readonly Ligne[]>([]);
  private readonly enfants = signal<ReadonlyMap<string | null, Enfant> | null>(null);
  protected readonly isBeta = signal(false);
  protected readonly filtre = new PersonFilter<Ligne>({
    groups: () => this.groups(),
    items: () => this.lignes(),
    isPartOfGroup: ({ mf_id }, groupe) => mf_id === groupe,
    isPartOfAll: () => true,
  });
  protected readonly grille = this.datacontext.getGridOptions<Ligne>({
    hideSearch: true,
    excelFileName: this.genre.title,
    pdfFileName: this.genre.title,
    empty: this.filtre.orNone(this.genre.empty),
    columns: [
      {
        field: 'detail',
        title: this.genre.detail,
        media: small,
        value: ({ nomcomplet }) => nomcomplet,
        exportable: false,
      },
      { field: 'nomcomplet', title: 'Nom', media: large },
      {
        field: 'faits',
        title: this.genre.fait,
        media: large,
        value: ({ faits }) => faits.filter(Boolean).join(', '),
      },
      {
        field: 'date',
        title: 'Date',
        media: large,
        width: 120,
        value: ({ moment }) => (moment ? writeDate(moment) : ''),
      },
      {
        field: 'heure',
        title: 'Heure',
        media: large,
        width: 120,
        value: ({ moment }) => (moment ? writeDateTime(moment).slice(11) : ''),
      },
    ],
  });
  protected readonly activation = activate({
    title: this.genre.title,
    autosave: true,
    load: (force) => this.load(force),
  });
  protected readonly writeDateTime = writeDateTime;

  protected faceOf(ligne: Ligne) {
    return { ...faceOf(ligne, true), initials: getPersonneInitiales(ligne.personne) };
  }

  protected showWeek({ start, mustLoad }: WeekRange): void {
    const lundi = writeDate(getMonday(start));
    if (!mustLoad || lundi === writeDate(getMonday(untracked(this.date)))) return;
    this.date.set(start);
    this.lignes.set([]);
    void this.activation.reload();
  }

  protected showBetaWarning(): void {
    this.betaService.warning(this.genre.ecran);
  }

  private async load(forceRemote: boolean): Promise<void> {
    const monday = getMonday(untracked(this.date));
    const sunday = new Date(monday.getFullYear(), monday.getMonth(), monday.getDate() + 6);
    const known = forceRemote ? null : untracked(this.enfants);
    const [{ Groups, GroupsPlusAll }, evenements, enfants] = await Promise.all([
      this.helper.loadGroups(this.security.getInstallationId(), false, monday, sunday),
      this.genre.load(this.datacontext, writeDate(monday), writeDate(sunday)),
      known ?? this.loadEnfants(forceRemote),
    ]);
    this.enfants.set(enfants);
    // Records of groups of other installations and school years drop out, but not those of children who have no group yet.
    const ids = new Set(Groups.map(({ id }) => id));
    const lignes = evenements
      .filter(({ mf_id, personne_id }) => (mf_id ? ids.has(mf_id) : enfants.has(personne_id)))
      .map((evenement) => {
        const enfant = enfants.get(evenement.personne_id);
        const personne = (enfant?.id && this.datacontext.personne.base.getLocalById(enfant.id)) || enfant;
        const nomcomplet = enfant ? this.genre.nomDe(enfant, this.datacontext) : '';
        return { ...evenement, personne, nomcomplet };
      });
    this.groups.set(GroupsPlusAll);
    this.lignes.set(lignes.sort(byTime));
  }

  /** The children of the installation, those who have left included, and how the user wants to read their names. */
  private async loadEnfants(forceRemote: boolean): Promise<ReadonlyMap<string | null, Enfant>> {
    const { personne, user_option } = this.datacontext;
    const [enfants, isBeta] = await Promise.all([
      personne.getAllArchiveSelect<Enfant>({
        predicate: { personne_type_id: typePersonne.enfant },
        parameters: { installationId: this.security.getInstallationId()! },
        select: champs,
      }),
      this.betaService.trace(this.genre.ecran),
      personne.getResponsableConnected(),
      user_option.getAll({ forceRemote }),
    ]);
    this.isBeta.set(isBeta);
    return new Map(enfants.map((enfant) => [enfant.id, enfant]));
  }
}

const byTime = (a: Ligne, b: Ligne): number =>
  (a.moment?.getTime() ?? 0) - (b.moment?.getTime() ?? 0) || a.nomcomplet.localeCompare(b.nomcomplet, 'fr');

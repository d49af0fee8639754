import { Injectable, inject, signal } from '@angular/core';
import { today } from '#kit/timing/house';
import { config } from '../../common/config.ts';
import { getYearParameter } from '../../common/dates.ts';
import { type ShortNames, shortNames } from '../../common/names.ts';
import { Datacontext } from '../datacontext.ts';
import { NetworkManager } from '../networkManager.ts';
import { Security } from '../security.ts';
import { type FilterGroup, all, allAlpha } from './groups.ts';

/** A child as the server lists it. */
interface ChildRecord {
  readonly id: string;
  readonly nom: string | null;
  readonly prenom: string | null;
  /** Ids of the groups. */
  readonly groups: readonly string[];
}

interface ListedChild extends ChildRecord {
  readonly importKey: string | null;
  readonly statut: number | null;
  readonly dateNaissance: string | null;
  readonly groupeAge: string | null;
}

export interface FoundChild extends ChildRecord {
  /** What the search has found. */
  readonly description: string;
}

/** Names as the user wants them shown, and a picture as soon as there is one. */
interface Shown extends ShortNames {
  readonly nomcomplet: string;
  readonly photo: string | null;
  readonly couleurPhoto: string | null;
}

export interface LoadedChildren {
  readonly groups: readonly FilterGroup[];
  readonly persons: readonly (ListedChild & Shown)[];
}

export const primaryFilters = [
  { filter: 'Past', description: 'Terminé' },
  { filter: 'Current', description: 'En cours' },
  { filter: 'Future', description: 'À venir' },
] as const;

/** Reads the children for their filter, and remembers what the user chose until the application is left. */
@Injectable({ providedIn: 'root' })
export class PageHeaderFilterHelperNew {
  private readonly datacontext = inject(Datacontext);
  private readonly networkManager = inject(NetworkManager);
  private readonly security = inject(Security);

  readonly archiveYears = getYearParameter(today());
  readonly archiveYear = signal(this.archiveYears[0]);
  readonly currentPrimaryFilter = signal<(typeof primaryFilters)[number]>(primaryFilters[1]);

  async loadData(): Promise<LoadedChildren> {
    const { year, currentYear } = this.archiveYear();
    const [{ data }] = await Promise.all([
      this.networkManager.http<{ groups: FilterGroup[]; persons: ListedChild[] }>({
        method: 'POST',
        url: `${config.getApiUrl}enfant/get`,
        data: {
          installationId: this.security.getInstallationId(),
          primaryFilter: this.currentPrimaryFilter().filter,
          archiveYear: year,
          currentYear,
        },
      }),
      // The order of names, and the group that the user chose last.
      this.datacontext.user_option.getAll(),
    ]);
    return { groups: [allAlpha, ...data.groups, all], persons: data.persons.map(this.shown) };
  }

  /** By child, parent, contact, e-mail, file number or badge number. */
  async advSearch(term: string, signal?: AbortSignal): Promise<(FoundChild & Shown)[]> {
    const url = `${config.getApiUrl}enfant/search`;
    const { data } = await this.networkManager.http<FoundChild[]>({ url, params: { term }, signal });
    return data.map(this.shown);
  }

  private readonly shown = <T extends ChildRecord>(child: T): T & Shown => {
    const { personne } = this.datacontext;
    const order = this.datacontext.user_option.getLocal()?.presence_affichage_nom ?? 'NOM_PRENOM';
    const names = shortNames(child, order === 'NOM_PRENOM' ? 'nom' : 'prenom');
    return {
      ...child,
      ...names,
      nomcomplet: names.nomComplet || names.nomEntier,
      get photo() {
        return personne.getByIdSync(child.id)?.documentPhoto?.photo ?? null;
      },
      get couleurPhoto() {
        return personne.getByIdSync(child.id)?.couleur_photo ?? null;
      },
    };
  };
}

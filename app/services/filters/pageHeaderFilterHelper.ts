import { Injectable, inject } from '@angular/core';
import { anneeScolaire, rentree } from '#domain/rules/anneeScolaire';
import { writeDate } from '#kit/fields/write';
import { today } from '#kit/timing/house';
import { config } from '../../common/config.ts';
import { Datacontext } from '../datacontext.ts';
import { NetworkManager, type NetworkRequest } from '../networkManager.ts';
import { type FilterGroup, all, allAlpha, archive, byName } from './groups.ts';

interface LoadedGroups {
  /** The server's own, by name. */
  readonly Groups: readonly FilterGroup[];
  /** The same between "Recherche alphabétique", "Tous" and, when asked for, "Archive". */
  readonly GroupsPlusAll: readonly FilterGroup[];
}

/** The groups that a screen offers in its filter. */
@Injectable({ providedIn: 'root' })
export class PageHeaderFilterHelper {
  private readonly datacontext = inject(Datacontext);
  private readonly networkManager = inject(NetworkManager);
  private last?: { readonly key: string; readonly groups: Promise<LoadedGroups> };

  /**
   * The groups of the installation in the school year of the days that are shown, which is asked of the server once.
   * `withArchive` adds the group of inactive and archived children.
   */
  loadGroups(
    installationId: number | null,
    withArchive = false,
    start = today(),
    end = start,
  ): Promise<LoadedGroups> {
    const params = { installationId, ...schoolYear(start, end) };
    const key = JSON.stringify([params, withArchive]);
    if (this.last?.key !== key) {
      const groups = this.ask(params, withArchive);
      const asked = (this.last = { key, groups });
      groups.catch(() => {
        if (this.last === asked) this.last = undefined;
      });
    }
    return this.last.groups;
  }

  private async ask(params: NetworkRequest['params'], withArchive: boolean): Promise<LoadedGroups> {
    const url = `${config.getApiUrl}groupe/get`;
    const [{ data }] = await Promise.all([
      this.networkManager.http<FilterGroup[]>({ url, params }),
      // The filter starts with the group that the user chose last.
      this.datacontext.user_option.getAll(),
    ]);
    const Groups = data.toSorted(byName);
    return { Groups, GroupsPlusAll: [allAlpha, ...Groups, all, ...(withArchive ? [archive] : [])] };
  }
}

/** A week that runs over the end of a school year keeps the groups of the year in which it began, and reaches into the next. */
export function schoolYear(start: Date, end: Date): { readonly start: string; readonly end: string } {
  const { dateDebut, dateFin } = anneeScolaire(rentree(start).getFullYear());
  const last = writeDate(end);
  return { start: dateDebut, end: last > dateFin ? last : dateFin };
}

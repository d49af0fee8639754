/*
 * Turns the choices of the attendance pages into requests and hands back the data of the answers.
 * Two private helpers build the address and add the current installation to whatever the public
 * methods pass, so callers never give it. The report is the exception: it only yields an address,
 * with the installation written into it. Nothing is cached here, and failures are left to the
 * callers.
 */
import { Injectable, inject } from '@angular/core';
import type { Analyse, Comptage } from '#domain/rules/analysePresences';
import { writeDate } from '#kit/fields/write';
import { config } from '../../../common/config.ts';
import { getMonday } from '../../../common/dates.ts';
import { type NetworkRequest, NetworkManager } from '../../../services/networkManager.ts';
import { Security } from '../../../services/security.ts';

export interface Etape {
  /** None until it is chosen. */
  readonly minute: number | null;
  readonly count: number;
}

/** What the server holds of the analysis over several weeks. */
export interface ReglagesArchive {
  /** -2 none, -1 failed, 0 and 1 asked for, 2 under way, 3 ready. */
  readonly statut: number;
  readonly dateStatut: string;
  /**
   * With dateFin, the span that the archive request covers. The end also gives the week from which
   * a new compilation is asked for.
   */
  readonly dateDebut: string;
  readonly dateFin: string;
  readonly nombreSemaine: number;
  readonly semaines: readonly { readonly debut: string; readonly fin: string }[];
  readonly cibles: readonly { readonly nombre: number; readonly description: string }[];
  /**
   * Refers to one of the targets above by its nombre.
   */
  readonly cibleSemaine: number;
  /** 0 as the office declares them, 1 as they were there. */
  readonly modeEducatrice: number;
  /**
   * From here to finRounding these are the counting choices under other names: the archive object
   * turns dossierPuce into modeInstallation, groupeAge into modeGroupeAge and minute into
   * intervalMinute, and back again.
   */
  readonly dossierPuce: number;
  readonly groupeAge: number;
  readonly minute: number;
  readonly debutRounding: number;
  readonly finRounding: number;
  /**
   * The interval that the page uses for an archive, separate from the minute above.
   */
  readonly presenceMinute: number;
}

export interface RatioDetail {
  readonly RegroupementRatio: string;
  readonly Detail: readonly { readonly Enfant: string }[];
}
export interface DateArchive {
  readonly Date: string;
  readonly Presence: number;
  readonly Requise: number;
  readonly EducatricePresenceBase: number;
}

/**
 * Passed by both detail requests and by the declaration; the other calls give no timeout of their
 * own.
 */
const long = { timeout: 20_000 } as const;

/** What the analysis of attendance asks of the server, always for the current installation. */
@Injectable({ providedIn: 'root' })
export class AnalyseService {
  private readonly networkManager = inject(NetworkManager);
  private readonly security = inject(Security);

  /** A week, from its Monday on. */
  getAnalyse(date: string, mode: number, type: number, comptage: Comptage): Promise<Analyse> {
    return this.get('analyse', { ...vueDe(mode, type), mfId: 'a', date, ...comptage });
  }

  /**
   * Takes its span from the settings instead of a week, and asks with mode 0 and type 0, so
   * neither grouping is on.
   */
  getArchive({ dateDebut: debut, dateFin: fin }: ReglagesArchive, comptage: Comptage): Promise<Analyse> {
    return this.get('analyse_archive', { ...vueDe(0, 0), mfId: 'a', debut, fin, ...comptage });
  }

  getDetail(
    slot: { readonly date: string; readonly minutes: number; readonly groupeId: string },
    vue: { readonly mode: number; readonly type: number },
    comptage: Comptage,
  ): Promise<RatioDetail[]> {
    // The age group is filled in only for mode 1 and the type only for mode 0; elsewhere they go
    // out as 0. The group's id is sent in every mode, as part of the slot.
    const params = {
      selectedModeAffichage: vue.mode,
      groupeAgeId: vue.mode === 1 ? slot.groupeId : 0,
      ...slot,
      selectedTypeAffichage: vue.mode === 0 ? vue.type : 0,
      ...comptage,
    };
    return this.get('analyse_detail', params, long);
  }

  getDetailArchive(date: string, minutes: number): Promise<DateArchive[]> {
    return this.get('analyse_detail_archive', { date, minutes }, long);
  }

  getArchiveSettings(): Promise<ReglagesArchive | null> {
    return this.get('archive_settings', {});
  }

  /** Where the same analysis can be had as a document. */
  reportAddress(date: string, mode: number, type: number, comptage: Comptage): string {
    // The installation is added by hand because this address does not pass through the helper that
    // does it for the other requests.
    const installationId = this.security.getInstallationId();
    const { selectedTypeAffichage, ...vue } = vueDe(mode, type);
    const params = { ...vue, selectedTypeAffichage, installationId, mfId: 0, date, ...comptage };
    // Mode 2 with type 1 begins "byGroupeAge=false&byGroupe=true&selectedTypeAffichage=0".
    const query = Object.entries(params).map(([name, value]) => `${name}=${value}`);
    return `${config.getApiUrl}presence/analyse_report?${query.join('&')}`;
  }

  /** Declares the educators anew: by steps, or from attendance or the schedules. */
  async createEducatriceRequise(declaration: {
    readonly steps: readonly Etape[];
    readonly interval: number;
    readonly weekend: boolean;
    readonly mode: 'MANUAL' | 'AUTO';
    readonly modeAuto?: 'presence' | 'horaire';
  }): Promise<void> {
    // Each step is given day -1: a minute of 420 with a count of 3 goes out as day -1, minute 420,
    // count 3. The new list replaces the original one in the request.
    const steps = declaration.steps.map((step) => ({ day: -1, ...step }));
    const knobs = { ...long, nbTryBeforeMessage: 1 };
    await this.post('create_presence_educatrice_requise', { ...declaration, steps }, knobs);
  }

  /** Has the weeks of the settings compiled. */
  async activateAnalyse(reglages: ReglagesArchive): Promise<void> {
    const { dateFin, nombreSemaine, dossierPuce, groupeAge, minute } = reglages;
    // The last week is named by its Monday.
    const dateCompilation = writeDate(getMonday(new Date(`${dateFin.slice(0, 10)}T00:00`)));
    const { debutRounding, finRounding, modeEducatrice, cibleSemaine } = reglages;
    // The fields are listed one by one, so the status, the dates and the lists that came from the
    // server are not sent back.
    await this.post('activate_analyse', {
      dateCompilation,
      nombreSemaine,
      dossierPuce,
      groupeAge,
      minute,
      debutRounding,
      finRounding,
      modeEducatrice,
      cibleSemaine,
    });
  }

  async deleteAnalyse(): Promise<void> {
    await this.post('delete_analyse', {});
  }

  private async get<T>(
    path: string,
    more: NonNullable<NetworkRequest['params']>,
    knobs: Partial<NetworkRequest> = {},
  ): Promise<T> {
    // The installation comes last, so it wins over a value of the same name from the caller. The
    // same order is kept for posts.
    const params = { ...more, installationId: this.security.getInstallationId() };
    const url = `${config.getApiUrl}presence/${path}`;
    return (await this.networkManager.http<T>({ url, params, ...knobs })).data;
  }

  /**
   * The answer's content is dropped; callers learn only that the request went through, or get its
   * failure.
   */
  private async post(path: string, more: object, knobs: Partial<NetworkRequest> = {}): Promise<void> {
    const data = { ...more, installationId: this.security.getInstallationId() };
    const url = `${config.getApiUrl}presence/${path}`;
    await this.networkManager.http({ method: 'POST', url, data, ...knobs });
  }
}

/**
 * Translates a mode and a type into what the server is asked. Mode 1 with type 1 gives byGroupeAge
 * true and type 0, while mode 0 with type 1 gives both flags false and keeps the 1.
 */
const vueDe = (mode: number, type: number) => ({
  byGroupeAge: mode === 1,
  byGroupe: mode === 2,
  selectedTypeAffichage: mode === 0 ? type : 0,
});

import { Injectable, inject } from '@angular/core';
import type { Hub } from '../../kit/hubs/hub.ts';
import { Common } from '../common/common.ts';
import { config } from '../common/config.ts';
import { Hubs } from './hubs.ts';
import { Security } from './security.ts';

/** Every figure tells which installation it is about. */
interface Figure {
  readonly installation_id: number;
}

export interface Slice {
  readonly category: string;
  readonly value: number;
  readonly color: string;
}

export interface Series {
  readonly name: string;
  readonly data: readonly (number | null)[];
  readonly color: string;
  readonly type?: 'area' | 'line' | 'column';
  readonly visibleInLegend?: boolean;
}

export interface SeriesFigure extends Figure {
  readonly categorieAxis: readonly string[];
  readonly value: readonly Series[];
}

export interface Weather extends Figure {
  readonly degree: string | null;
  readonly forecast: string | null;
  readonly feelslike: string | number | null;
  readonly humidity: string | null;
  readonly windSpeed: string | null;
  readonly icon: string | null;
}

/** What the server tells the dashboard and the synchronisation dialog, and what they ask of it. */
export interface AccueilHub {
  client: {
    dashboard_enfants_presents(rows: readonly (Figure & { readonly values: readonly Slice[] })[]): void;
    dashboard_groupe_age_present(rows: readonly (Figure & Slice)[]): void;
    dashboard_enfants_occupation(rows: readonly SeriesFigure[]): void;
    dashboard_10h(rows: readonly SeriesFigure[]): void;
    dashboard_remplacement(rows: readonly SeriesFigure[]): void;
    dashboard_educatrice_requises(
      rows: readonly (Figure & {
        readonly educatrice_requise: number;
        readonly educatrice_present: number;
      })[],
    ): void;
    dashboard_employe_qualifie(
      rows: readonly (Figure & {
        readonly cible_pct_new: number;
        readonly educatrice_requise: number;
        readonly educatrice_qualifie: number;
      })[],
    ): void;
    /** "DUPLICATE": nothing has changed. */
    dashboard_meteo(rows: readonly Weather[] | 'DUPLICATE'): void;
    sync_door_started(): void;
    sync_door_completed(error?: string): void;
    sync_door_error(): void;
    sync_started(): void;
    sync_completed(error?: string): void;
    sync_error(): void;
    exportError(): void;
  };
  server: {
    /** The server answers by telling every figure again. */
    refreshStats(installationId: number | null): void;
    syncDoor(publicKey: string, doorId: string): void;
    sync(publicKey: string, withEmployees: boolean): void;
    TransfertPresence(publicKey: string): void;
    TransfertFt(publicKey: string): void;
  };
}

/** The page's one connection to the dashboard hub, from its first use on. `hubStarted` tells when it stands. */
@Injectable({ providedIn: 'root' })
export class ServiceChart {
  private readonly hub: Hub<AccueilHub>;

  constructor() {
    const common = inject(Common);
    const { hubStarted, loginConfirmed } = config.events;
    this.hub = inject(Hubs).open<AccueilHub>('AccueilHub', () => common.broadcast(hubStarted));
    if (inject(Security).isLoggingCompleted()) this.hub.start();
    else common.on(loginConfirmed, () => this.hub.start());
  }

  get connected() {
    return this.hub.connected;
  }

  /** The result ends the subscription. */
  on<E extends keyof AccueilHub['client']>(event: E, handler: AccueilHub['client'][E]): () => void {
    return this.hub.on(event, handler);
  }

  invoke<M extends keyof AccueilHub['server']>(
    method: M,
    ...args: Parameters<AccueilHub['server'][M]>
  ): Promise<void> {
    return this.hub.invoke(method, ...args);
  }
}

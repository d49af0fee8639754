import { Injectable, inject, signal } from '@angular/core';
import type { Hub } from '#kit/hubs/hub';
import { Common } from '../common/common.ts';
import { events } from '../common/events.ts';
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

interface Series {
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

/** What the dashboard shows, by the event that tells it. */
interface Figures {
  dashboard_enfants_presents: Figure & { readonly values: readonly Slice[] };
  dashboard_groupe_age_present: Figure & Slice;
  dashboard_enfants_occupation: SeriesFigure;
  dashboard_10h: SeriesFigure;
  dashboard_remplacement: SeriesFigure;
  dashboard_educatrice_requises: Figure & {
    readonly educatrice_requise: number;
    readonly educatrice_present: number;
  };
  dashboard_employe_qualifie: Figure & {
    readonly cible_pct_new: number;
    readonly educatrice_requise: number;
    readonly educatrice_qualifie: number;
  };
  dashboard_meteo: Weather;
}

const figures = [
  'dashboard_enfants_presents',
  'dashboard_groupe_age_present',
  'dashboard_enfants_occupation',
  'dashboard_10h',
  'dashboard_remplacement',
  'dashboard_educatrice_requises',
  'dashboard_employe_qualifie',
  'dashboard_meteo',
] as const satisfies readonly (keyof Figures)[];

/** "DUPLICATE": nothing has changed. */
type FigureEvents = { [E in keyof Figures]: (rows: readonly Figures[E][] | 'DUPLICATE') => void };

/** What the server tells the dashboard and the synchronisation dialog, and what they ask of it. */
export interface AccueilHub {
  client: FigureEvents & {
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
    syncDoor(publicKey: string, doorId: number): void;
    sync(publicKey: string, withEmployees: boolean): void;
    TransfertPresence(publicKey: string): void;
    TransfertFt(publicKey: string): void;
  };
}

/** The page's one connection to the dashboard hub, from its first use on. `hubStarted` tells when it stands. */
@Injectable({ providedIn: 'root' })
export class ServiceChart {
  private readonly security = inject(Security);
  private readonly hub: Hub<AccueilHub>;
  /** They stay when the dashboard closes, so that it has something to show when it comes back. */
  private readonly told = signal<{ readonly [E in keyof Figures]?: readonly Figures[E][] }>({});

  constructor() {
    const common = inject(Common);
    const { hubStarted, loginConfirmed } = events;
    this.hub = inject(Hubs).open<AccueilHub>('AccueilHub', () => common.broadcast(hubStarted));
    for (const figure of figures) {
      this.hub.on(figure, (rows: unknown) => {
        if (rows !== 'DUPLICATE') this.told.update((told) => ({ ...told, [figure]: rows }));
      });
    }
    if (this.security.isLoggingCompleted()) this.hub.start();
    else common.on(loginConfirmed, () => this.hub.start());
  }

  get connected() {
    return this.hub.connected;
  }

  get silentSince() {
    return this.hub.silentSince;
  }

  /** The last rows of a figure for the current installation; undefined as long as nothing was told. */
  rows<E extends keyof Figures>(figure: E): readonly Figures[E][] | undefined {
    const id = this.security.getInstallationId();
    return this.told()[figure]?.filter(({ installation_id }) => installation_id === id);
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

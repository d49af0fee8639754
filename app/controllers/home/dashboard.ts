import { NgTemplateOutlet } from '@angular/common';
import { Component, DestroyRef, computed, inject, signal } from '@angular/core';
import { MatButton, MatIconButton } from '@angular/material/button';
import { roles } from '#domain/rules/roles';
import { ChartView } from '#kit/chart/chart';
import { writeDay, writeTime } from '#kit/fields/write';
import { momentOf, silence } from '#kit/hubs/silence';
import { Icon } from '#kit/icons/icon';
import { sanitize } from '#kit/markup/sanitize';
import { ShowMarkup } from '#kit/markup/show';
import { media } from '#kit/media/media';
import { houseTime } from '#kit/timing/house';
import { onNewDay } from '#kit/timing/newDay';
import { Common } from '../../common/common.ts';
import { config } from '../../common/config.ts';
import { events } from '../../common/events.ts';
import { Navigation } from '../../common/navigation.ts';
import { activate } from '../../layout/activate.ts';
import { Datacontext } from '../../services/datacontext.ts';
import { NetworkManager } from '../../services/networkManager.ts';
import { quietly } from '../../services/networkRules.ts';
import { Security } from '../../services/security.ts';
import { type SeriesFigure, ServiceChart, type Slice } from '../../services/serviceChart.ts';
import { type Alerte, AlerteService } from '../admin/service/alerteService.ts';
import { type Figure, hasCases, middleOf, placeholders, ringChart, seriesChart } from './charts.ts';
import { educatorRow, qualifiedTarget, weatherClass } from './figures.ts';
import { AlertesModal } from '../admin/service/alertesModal.ts';

interface Message {
  readonly title: string;
  readonly content: string;
  readonly link?: string;
}

/** The first thing in the morning: who is there, who is missing, and what waits. */
@Component({
  selector: 'app-dashboard',
  templateUrl: './dashboard.html',
  styleUrl: './dashboard.scss',
  imports: [ChartView, Icon, MatButton, MatIconButton, NgTemplateOutlet, ShowMarkup],
})
export class Dashboard {
  private readonly alerteService = inject(AlerteService);
  private readonly common = inject(Common);
  private readonly datacontext = inject(Datacontext);
  private readonly navigation = inject(Navigation);
  private readonly networkManager = inject(NetworkManager);
  private readonly security = inject(Security);
  private readonly live = inject(ServiceChart);

  /** Unknown at first: the panels wait, so that they don't change places. */
  protected readonly isAdmin = signal<boolean | undefined>(undefined);
  /** Nobody can be taken in yet: every chart would show zeros, and this is what to begin with. */
  protected readonly beginning = signal<Beginning | undefined>(undefined);
  protected readonly showsWeek = computed(() => this.isAdmin() && !this.security.isSchool());
  protected readonly isWide = media('(width >= 992px)');
  protected readonly messages = signal<readonly Message[]>([]);
  /** Null: they could not be read, which is not the same as none. */
  protected readonly alertes = signal<readonly Alerte[] | null>([]);
  private readonly now = signal(houseTime());
  protected readonly time = computed(() => writeTime(this.now()));
  protected readonly date = computed(() =>
    writeDay(this.now(), { weekday: 'long', day: 'numeric', month: 'long' }),
  );

  /** The clock runs on: nothing else would show that the figures stand still. */
  protected readonly silentSince = silence(this.live.silentSince);
  protected readonly momentOf = momentOf;

  protected readonly occupation = computed(() =>
    seriesChart(this.live.rows('dashboard_enfants_occupation')?.[0] ?? placeholders.occupation, 'line'),
  );
  /** Null: there is not a single case. */
  protected readonly longDays = computed(() =>
    casesOf(this.live.rows('dashboard_10h')?.[0], placeholders.longDays),
  );
  protected readonly replacements = computed(() =>
    casesOf(this.live.rows('dashboard_remplacement')?.[0], placeholders.replacements),
  );
  protected readonly presents = computed(() => {
    const rows = this.live.rows('dashboard_enfants_presents');
    return pieOf(
      'Présence des enfants',
      rows?.flatMap(({ values }) => values),
    );
  });
  protected readonly ages = computed(() =>
    pieOf("Groupes d'âges présents", this.live.rows('dashboard_groupe_age_present')),
  );

  protected readonly educators = computed(() => {
    const presents = this.live.rows('dashboard_educatrice_requises');
    const qualifieds = this.live.rows('dashboard_employe_qualifie');
    const [present, qualified] = [presents?.[0], qualifieds?.[0]];
    const target = qualified && qualifiedTarget(qualified.cible_pct_new, qualified.educatrice_requise);
    return [
      {
        title: 'Éducatrice(s) requise(s) selon les enfants présents',
        isTold: !!presents,
        ...educatorRow(present?.educatrice_requise, present?.educatrice_present),
      },
      {
        title: 'Employées qualifiées',
        isTold: !!qualifieds,
        ...educatorRow(target, qualified?.educatrice_qualifie),
      },
    ];
  });

  /** Undefined until the server has told it. */
  protected readonly weather = computed(() => {
    const rows = this.live.rows('dashboard_meteo');
    if (!rows) return undefined;
    const [row] = rows;
    const icon = row?.icon ? `${config.hostName}/Images/Weather/${encodeURIComponent(row.icon)}.png` : null;
    return { ...row, icon, colour: weatherClass(row) };
  });

  constructor() {
    const clock = setInterval(() => this.now.set(houseTime()), 5000);
    inject(DestroyRef).onDestroy(() => clearInterval(clock));
    this.common.on(events.hubStarted, () => {
      this.refreshStats();
      if (!this.alertes()) void this.loadAlertes();
    });
    const { reload } = activate({
      title: 'Accueil',
      autosave: true,
      prime: false,
      showWhenRefreshing: true,
      load: () => this.load(),
    });
    onNewDay(() => void reload(true));
  }

  private async load(): Promise<void> {
    this.refreshStats();
    void this.loadMessages();
    this.isAdmin.set(await this.datacontext.role_personne.hasAdmin());
    if (this.isAdmin()) void this.loadAlertes();
    // The next screens need these lists; this one does not wait for them.
    this.datacontext.prime().then(
      () => this.beginning.set(this.isAdmin() ? this.findBeginning() : undefined),
      (error: unknown) => console.warn(error),
    );
  }

  /** The server answers by telling every figure. Without a connection they come when it stands. */
  private refreshStats(): void {
    if (!this.live.connected()) return;
    this.live.invoke('refreshStats', this.security.getInstallationId()).catch(() => undefined);
  }

  private async loadMessages(): Promise<void> {
    const url = `${config.getApiUrl}version/message`;
    try {
      const request = { ...quietly, url, timeout: config.defaultTimeout };
      const { data } = await this.networkManager.http<readonly Message[] | null>(request);
      this.messages.set(data ?? []);
    } catch {
      this.messages.set([]);
    }
  }

  protected async loadAlertes(): Promise<void> {
    this.alertes.set(await this.alerteService.getHome().catch(() => null));
  }

  protected readonly sanitize = sanitize;

  protected open(alerte: Alerte): void {
    void this.common.showUibModal(AlertesModal, { alerte });
  }

  protected openInformation(): void {
    this.navigation.go('/information/meteo');
  }

  /**
   * The first administrator may hold no other role, and then finds no screen where children are added. A school expects
   * its children period by period: those who are there before the periods are expected in none. The groups of a
   * coordinating office are the homes of its providers, which nobody creates here.
   */
  private findBeginning(): Beginning | undefined {
    const { milieu_familial, service } = this.datacontext;
    if (this.security.isBC() || milieu_familial.base.getFirstLocal()) return undefined;
    if (!this.security.isUserInRole(roles.enfant)) {
      return { ...beginnings.roles, path: `/role/${this.security.getUserId()}` };
    }
    return this.security.isSchool() && !service.base.getFirstLocal() ? beginnings.periode : beginnings.groupe;
  }

  protected openBeginning(path: string): void {
    this.navigation.go(path);
  }
}

interface Beginning {
  readonly text: string;
  readonly action: string;
  readonly path: string;
}

const beginnings = {
  roles: {
    text: 'Commencez par vos « Rôles et permissions » : ils ouvrent les dossiers des enfants, les présences et les horaires.',
    action: 'Choisir mes rôles',
  },
  periode: {
    text: 'Commencez par les périodes de la journée, comme le matin et le midi : les enfants y seront attendus.',
    action: 'Créer une période',
    path: '/table/service',
  },
  groupe: {
    text: "Commencez par un groupe : ses enfants s'y ajoutent ensuite.",
    action: 'Créer un groupe',
    path: '/table/groupe',
  },
} as const;

const casesOf = (told: SeriesFigure | undefined, placeholder: Figure) =>
  told && !hasCases(told) ? null : seriesChart(told ?? placeholder, 'bar');

const pieOf = (title: string, told: readonly Slice[] | undefined) => {
  const slices = told?.length ? told : told ? placeholders.nobody : placeholders.loading;
  return {
    title,
    chart: ringChart(slices, told ? middleOf(told) : ''),
    label: `${title} : ${slices.map(({ category }) => category).join(', ')}`,
  };
};

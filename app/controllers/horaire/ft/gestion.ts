import { Injectable, computed, inject, signal, untracked } from '@angular/core';
import { typeCode, typeFt } from '#domain/entities/codes';
import type { Entity } from '#domain/entities/index';
import { plusDays } from '#domain/rules/cycle';
import { periodePaie } from '#domain/rules/periodePaie';
import { roles } from '#domain/rules/roles';
import { live } from '#kit/entities/live';
import { writeDate } from '#kit/fields/write';
import { today } from '#kit/timing/house';
import { painted } from '#kit/timing/painted';
import { Datacontext } from '../../../services/datacontext.ts';
import { activate } from '../../../layout/activate.ts';
import { EmployeurDService } from '../../../services/employeurDService.ts';
import { Questions } from '../../../services/questions.ts';
import { Security } from '../../../services/security.ts';
import { SynchroService } from '../../../services/synchroService.ts';
import { FtService, type StatutJour } from '../service/ftService.ts';
import { feuilleDe } from './feuille.ts';
import { type OptionsFt, readOptionsFt, saveOptionsFt } from './options.ts';
import {
  type FiltreExport,
  type Sommaire,
  type Stats,
  compter,
  filtresExport,
  ftFilterRow,
  insignesDeCodes,
  statutDe,
  textesDe,
} from './statuts.ts';

type Personne = Entity<'personne'>;

/** An employee in the list. */
export interface Dossier {
  readonly id: string;
  readonly personne: Personne;
  readonly stats: Stats;
  readonly statut: string;
  readonly sommaireHeures: string;
  readonly horaires: string;
}

export const vues = [
  { id: 3, label: 'Feuilles de temps', court: 'FT' },
  { id: 4, label: 'Banques', court: 'Bq' },
] as const;
export type Vue = (typeof vues)[number];

/** What the management screen shows: a pay period, everybody's timesheets in it, and the one that is open. */
@Injectable()
export class Gestion {
  private readonly datacontext = inject(Datacontext);
  private readonly employeurD = inject(EmployeurDService);
  private readonly ftService = inject(FtService);
  private readonly questions = inject(Questions);
  private readonly synchroService = inject(SynchroService);
  private readonly userId = inject(Security).getUserId();
  /** The office has no timesheet by lines: it keeps its own here. */
  private readonly canOpenLignes = inject(Security).isUserInRoles([roles.gestionTemps]);

  readonly isManager = signal(false);
  readonly hasPuces = signal(false);
  readonly canExportEmployeurD = signal(false);
  readonly showBureau = signal(false);
  readonly showCadreCouleur = signal(false);
  /** Employees keep their timesheet by lines, and choose its period in a calendar. */
  readonly isParLignes = computed(
    () => !this.isManager() && this.canOpenLignes && this.ftService.param()?.type_ft_employe === 1,
  );
  readonly canExportSynchro = signal(false);
  /** Payroll can receive timesheets from here, by one way or another. */
  readonly canExport = computed(() => this.canExportSynchro() || this.canExportEmployeurD());
  readonly approbation = computed(() => (this.isManager() ? 'Approuver' : 'Soumettre'));
  readonly statuts = signal<readonly StatutJour[]>([]);

  readonly date = signal(today());
  readonly periode = computed(() => periodePaie(this.ftService.param(), this.date()));
  readonly periodeDesc = computed(
    () => `${writeDate(this.periode().start)} au ${writeDate(this.periode().end)}`,
  );
  readonly vue = signal<Vue>(vues[0]);

  /** None before the first answer: the list is drawn once, with what it tells of each employee. */
  private readonly sommaires = signal<readonly Sommaire[] | null>(null);
  readonly compte = computed(() => compter(this.sommaires() ?? []));
  readonly options = signal(readOptionsFt());
  readonly filtreExport = signal<FiltreExport>(filtresExport[0]);

  /** Those whose hour banks the user sees, by name. */
  readonly actifs = live(() =>
    this.datacontext.personne.getAllEmployeSync(this.isManager() ? undefined : { id: this.userId }),
  );
  /** Those whose timesheets she sees: also who has left since she worked in this period. */
  readonly employes = live(() => {
    if (!this.isManager()) return this.actifs();
    const ids = this.sommaires()?.map(({ personneId }) => personneId);
    return ids ? this.datacontext.personne.getAllEmployeFtSync(ids) : [];
  });
  readonly codes = live(() =>
    insignesDeCodes(
      this.datacontext.horairecode.getAllLocalSync({
        predicate: { type: { in: [typeCode.travail, typeCode.absence] } },
      }),
    ),
  );
  readonly dossiers = computed((): readonly Dossier[] => {
    const stats = new Map(this.sommaires()?.map((sommaire) => [sommaire.personneId, sommaire]));
    const codes = this.codes();
    return this.employes().map((personne) => {
      const own: Stats = stats.get(personne.id!) ?? {};
      return { id: personne.id!, personne, stats: own, statut: statutDe(own), ...textesDe(own, codes) };
    });
  });
  /** What the filter leaves of the list. */
  readonly affiches = computed(() =>
    this.dossiers().filter(({ stats }) => ftFilterRow(stats, this.options().filtre, this.filtreExport())),
  );
  /** The employees who are ticked for the report, shown or not. */
  readonly coches = signal<ReadonlySet<string>>(new Set());

  /** The employee whose timesheet is open. */
  readonly selectedId = signal<string | null>(null);
  readonly selectedFt = computed(() => {
    const selected = this.selectedId();
    return (selected && this.dossiers().find(({ id }) => id === selected)) || null;
  });
  /** A manager works on one employee's timesheet, and goes back to the list. */
  readonly isOuverte = computed(() => this.isManager() && !!this.selectedFt());
  /** Her rows are there. */
  readonly loaded = signal(false);
  readonly feuille = live(() => this.feuilleDe(this.selectedId()));
  readonly banques = live(() => this.ftService.getPersonneBanqueSync(this.selectedId(), this.periode()));

  /** What the user may do here is known: nothing is drawn before. */
  readonly hasSettings = signal(false);
  private isComplete = false;
  private follows = false;
  private readonly screen = activate({
    title: () => (this.isOuverte() ? this.selectedFt()!.personne.nomcomplet : 'Feuille de temps'),
    autosave: true,
    allInstallation: true,
    editMode: () => this.isOuverte(),
    load: (force) => this.loadAll(force),
    back: () => {
      this.selectedId.set(null);
      // Others may have submitted or approved meanwhile.
      void this.reload();
    },
  });
  readonly loading = this.screen.loading;
  readonly failed = this.screen.failed;
  /** Loads the period anew; a failure is shown. */
  readonly reload = (): Promise<void> => this.screen.reload();

  private async loadAll(force: boolean): Promise<void> {
    const isFirst = force || !this.isComplete;
    if (isFirst) await this.loadSettings(force);
    const asked = this.periodeDesc();
    const banques = force && !this.isParLignes() && this.loadBanques(force);
    await Promise.all([isFirst && this.loadOffers(), banques, this.load()]);
    // What was read ahead of the periods may have changed since.
    if (this.periodeDesc() !== asked) await this.load();
    this.isComplete = true;
    if (this.isManager()) void painted().then(() => this.followList());
  }

  /** What can wait until the list stands. */
  private followList(): void {
    // Who opens a timesheet then need not wait for them.
    this.loadBanques(false, true).catch(() => undefined);
    void this.followTransfert();
  }

  /** An export that runs already is shown until its end, also after the page was closed. */
  private async followTransfert(): Promise<void> {
    if (this.follows || !(await this.synchroService.transfertInProgress('TransfertFt'))) return;
    this.follows = true;
    try {
      await this.synchroService.open({ type: 'TransfertFt', isTransfering: true });
    } finally {
      this.follows = false;
    }
    await this.reload();
  }

  /** What must be known before a period: who looks at it, and how long it is. */
  private async loadSettings(force: boolean): Promise<void> {
    const { bc_switch, role_personne, user_option } = this.datacontext;
    const [isManager, bcSwitch] = await Promise.all([
      role_personne.hasAccesGestionnaireFt(),
      bc_switch.getBcSwitch(force),
      user_option.getAll({ forceRemote: force }),
      this.ftService.getParam(force),
    ]);
    this.isManager.set(isManager);
    this.showBureau.set(!!bcSwitch.show_bureau_ft);
    const options = user_option.getLocal();
    this.showCadreCouleur.set(!options || options.presence_cadre_couleur === 1);
    this.hasSettings.set(true);
  }

  /** What the user can do here, and how long the periods are by now. */
  private async loadOffers(): Promise<void> {
    const [hasPuces, employeurD, synchro, statuts] = await Promise.all([
      this.questions.isTrue('presence/haspuces'),
      this.employeurD.isActive(),
      this.synchroService.canExportEmployeFT(),
      this.isParLignes() ? this.ftService.status() : [],
      this.ftService.getParam(true),
    ]);
    this.hasPuces.set(hasPuces);
    this.canExportEmployeurD.set(employeurD);
    this.canExportSynchro.set(synchro);
    this.statuts.set(statuts);
  }

  /** The hour banks and the functions of the employees: timesheets need them, the list does not. */
  private async loadBanques(forceRemote = false, inBackground = false): Promise<void> {
    const { banque, fonction } = this.datacontext;
    const query = { forceRemote, inBackground };
    await Promise.all([banque.getAll(query), fonction.getAllEducatriceFonction(query)]);
  }

  /** Loads the period, and the timesheet that is open. Rows that wait for their save stay as they are. */
  private async load(): Promise<void> {
    if (this.isParLignes()) return;
    this.coches.set(new Set());
    const { start, end } = this.periode();
    const isBanques = this.vue().id === 4;
    const prepared = this.ftService.loadDefaultFtsData(this.periode());
    if (isBanques) {
      const rows = this.datacontext.presence_ft.getAllFt({ forceRemote: true, start, end });
      await Promise.all([prepared, this.loadBanques(), rows]);
      return;
    }
    await Promise.all([prepared, this.loadSommaires()]);
    if (!this.isManager()) this.selectedId.set(this.userId);
    if (this.selectedId()) await this.setSelectedFt(this.selectedId());
  }

  /** One employee's summary, or all of them; a failure leaves none that could be wrong. */
  async loadSommaires(personneId?: string): Promise<void> {
    const { start, end } = this.periode();
    const params = { personneId, paramDateDebut: writeDate(start), paramDateFin: writeDate(end) };
    try {
      const answer = await this.ftService.get<readonly Sommaire[]>('summary_ft', params);
      await Promise.all(answer.map((own) => this.datacontext.personne.getArchiveById(own.personneId)));
      // The user may have gone on to another period meanwhile.
      if (start.getTime() !== this.periode().start.getTime()) return;
      const others = (untracked(this.sommaires) ?? []).filter(
        (other) => personneId && other.personneId !== personneId,
      );
      this.sommaires.set([
        ...others,
        ...answer.filter((own) => !personneId || own.personneId === personneId),
      ]);
    } catch (error) {
      this.sommaires.set([]);
      throw error;
    }
  }

  /** Opens an employee's timesheet, or closes it. */
  async setSelectedFt(personneId: string | null): Promise<void> {
    this.selectedId.set(personneId);
    this.loaded.set(false);
    if (!personneId) return;
    if (!this.isManager()) await this.ftService.loadDefaultFtDataOld(personneId, this.periode());
    await this.loadFt(personneId);
    this.loaded.set(personneId === this.selectedId());
  }

  /** Brings all that is known of an employee's days in the period. */
  async loadFt(personneId: string): Promise<void> {
    const periode = this.periode();
    await Promise.all([
      this.loadBanques(),
      this.ftService.getAllFtEmploye(personneId, periode),
      this.ftService.getAllHoraireEmploye(personneId, periode),
      this.ftService.getAllPresenceEmploye(personneId, periode),
    ]);
  }

  feuilleDe(personneId: string | null) {
    const periode = this.periode();
    const sources = {
      horaires: this.ftService.getHoraireEmploye(personneId, periode),
      puces: this.ftService.getPresenceEmploye(personneId, periode),
      fts: this.ftService
        .getFts(personneId, periode)
        .filter(({ type_ft }) => this.isManager() || type_ft === typeFt.employe),
    };
    return feuilleDe(sources, periode, this.isManager());
  }

  move(direction: 1 | -1): void {
    this.date.update((date) => plusDays(date, direction * this.periode().days));
  }

  setOptions(options: Partial<OptionsFt>): void {
    this.options.update((old) => ({ ...old, ...options }));
    saveOptionsFt(untracked(this.options), untracked(this.compte));
  }
}

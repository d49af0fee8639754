import { Injectable, computed, effect, inject, signal, untracked } from '@angular/core';
import type { Entity } from '#domain/entities/index';
import { dayNumber, daysBetween, plusDays } from '#domain/rules/cycle';
import { seTouchent } from '#domain/rules/durees';
import { codeFerie } from '#domain/rules/modeles';
import { live } from '#kit/entities/live';
import { media } from '#kit/media/media';
import { today } from '#kit/timing/house';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { getMonday } from '../../../common/dates.ts';
import { routeParams } from '../../../common/navigation.ts';
import { activate } from '../../../layout/activate.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { Security } from '../../../services/security.ts';
import { type Horaire, horairesEmployes } from '../service/temps.ts';
import { absence } from './listes.ts';
import { type OptionsHoraire, readOptions, saveOptions } from './options.ts';
import {
  affectationsLongTerme,
  dispoDuJour,
  emploiDe,
  entreHeures,
  isInPeriode,
  type Modele,
  periodeDe,
  type PeriodeHoraire,
  planDe,
  type QuartModele,
  semaineDe,
} from './semaine.ts';

/** What a new shift begins with. The last model days that were added leave theirs for the next ones. */
export interface Defauts {
  readonly debut: Date;
  readonly fin: Date;
  readonly installation_id: number | null;
  readonly horairecode_id: number | null;
  /** For model days on which nobody works. */
  readonly horairecode_abs_id: number | null;
  readonly mf_id: string | null;
  readonly fonction_id: number | null;
  readonly pause_non_remu: number | null;
}

/** The hours of rows and models stand on this day. */
const at = (hours: number): Date => new Date(2000, 0, 1, hours);

/** The week that the manager plans, with what its dialogs share. */
@Injectable()
export class Planning {
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly datacontext = inject(Datacontext);
  private readonly security = inject(Security);

  /** Phones and upright tablets show one day; the window of a computer is narrow when its page is enlarged. */
  readonly oneDayMode = media('(max-width: 767.98px), (max-width: 991.98px) and (pointer: coarse)');
  readonly date = signal(dateOf(routeParams()));
  private readonly lundi = computed(() => getMonday(this.date()), {
    equal: (a, b) => dayNumber(a) === dayNumber(b),
  });
  /** Saturdays and Sundays are not planned here. */
  readonly jours = computed((): readonly Date[] => {
    const date = midnight(this.date());
    if (this.oneDayMode()) return [0, 6].includes(date.getDay()) ? [] : [date];
    return semaine(this.lundi());
  });

  /** The day, or the Sunday before the week. */
  readonly debut = computed(() => (this.oneDayMode() ? this.date() : plusDays(this.lundi(), -1)));

  readonly periodes = signal<readonly PeriodeHoraire[]>([]);
  readonly periode = computed(() => {
    const jours = this.jours();
    return periodeDe(this.periodes(), jours.length ? jours : semaine(this.lundi()));
  });
  private readonly cle = computed(() => `${dayNumber(this.lundi())} ${this.periode()?.id}`);
  readonly options = signal(readOptions());
  /** "Journées à affecter" */
  readonly listeRappelDays = signal(false);
  /** "Liste de rappel": the others have no row. Whoever is asked for by name has one all the same. */
  readonly onlyListeRappel = signal(!routeParams()['employe']);
  readonly showCadreCouleur = signal(true);
  readonly defauts = signal(this.defautsDe(null));
  /** The assignment that is being given to somebody. */
  readonly selectedLongTerme = signal<Modele | null>(null);
  /** The week and period whose rows have come from the server, and those that were asked for last. */
  private readonly loaded = signal('');
  private asked = '';

  private hasSettings = false;
  readonly screen = activate({
    title: 'Liste de rappel',
    autosave: true,
    loadingTitle: "Chargement de l'horaire",
    load: (force) => this.loadAll(force),
  });

  private readonly modeles = live(() => this.datacontext.horaire_base.getAllLocalSync());
  readonly longTermes = computed(() => {
    const periode = this.periode();
    return periode ? affectationsLongTerme(this.modeles(), periode, this.jours()) : [];
  });

  readonly feries = live(() => this.datacontext.ferie.getByDaySync());
  private readonly ferie = live(() => codeFerie(this.datacontext.horairecode.base.getAllLocalSync()));
  private readonly employes = live(() => {
    const onList = new Set(
      this.datacontext.dispo
        .getAllEducatriceSync()
        .filter(({ liste_rappel }) => liste_rappel === 1)
        .map(({ personne_id }) => personne_id),
    );
    const all = this.datacontext.personne.getAllEmployeSync();
    return this.onlyListeRappel() ? all.filter(({ id }) => onList.has(id)) : all;
  });
  private readonly joursModeles = live(() => this.datacontext.horaire_base_modele.getAllLocalSync());
  /** The usual week of somebody who has left, or is still to come, says nothing. */
  private readonly disponibilite = live(() => {
    const isEmployed = emploiDe(this.datacontext.personne.getAllEmployeSync());
    const dispos = this.datacontext.dispo.getAllDisposSync();
    return (personneId: string, date: Date) =>
      isEmployed(personneId, date) ? dispos(personneId, date) : { date, dispo: false };
  });
  private readonly anciennetes = live(
    () =>
      new Map(
        this.datacontext.dispo
          .getAllEducatriceAncienneteSync()
          .map(({ personne_id, cumul }) => [personne_id, cumul ?? 0]),
      ),
  );
  private readonly horaires = live(() => {
    const [first, last] = [this.jours()[0], this.jours().at(-1)];
    if (!first || !last) return [];
    return this.datacontext.horaire.getAllLocalSync({
      predicate: { type: 0, start_time: { ge: first, lt: plusDays(last, 1) } },
    });
  });

  /** Nothing until the week is there. */
  readonly semaine = computed(() => {
    const periode = this.periode();
    if (!periode || this.loaded() !== this.cle()) return null;
    const installation_id = this.security.getInstallationId();
    const hers = new Set(
      this.datacontext.dispo
        .getAllEducatriceInstallationSync(null, installation_id)
        .map(({ personne_id }) => personne_id),
    );
    const anciennetes = this.anciennetes();
    return semaineDe(
      {
        periode,
        installation_id,
        jours: this.jours(),
        employes: this.employes(),
        horaires: this.horaires(),
        modeles: this.modeles(),
        joursModeles: this.joursModeles(),
        feries: this.feries(),
        ferie: this.ferie(),
        disponibilite: this.disponibilite(),
        anciennete: (id) => anciennetes.get(id) ?? 0,
        isOfInstallation: (id) => hers.has(id),
      },
      this.options(),
    );
  });

  constructor() {
    // Another week or period comes from the server.
    effect(() => {
      const isNew = this.periodes().length && this.cle() !== this.asked;
      if (isNew) untracked(() => void this.screen.reload());
    });
  }

  /** A new shift may be of a day that another period holds than the one that is shown. */
  periodeDu(date: Date): PeriodeHoraire {
    const shown = this.periode()!;
    return periodeDe([shown, ...this.periodes()], [date]) ?? shown;
  }

  /**
   * What the models give an employee on a date, where no row stands in for it; `payes`: also the hours that she has on a
   * closed day without coming.
   */
  quartsOf(payes = false): (personneId: string, date: Date) => readonly QuartModele[] {
    const donnees = {
      employes: this.datacontext.personne.getAllEmployeSync(),
      feries: this.feries(),
      horaires: this.datacontext.horaire.getAllLocalSync({ predicate: { type: 0 } }),
      modeles: this.modeles(),
      joursModeles: this.joursModeles(),
    };
    const plans = new Map<PeriodeHoraire, ReturnType<typeof planDe>>();
    return (personneId, date) => {
      const periode = this.periodeDu(date);
      const plan = plans.get(periode) ?? planDe({ ...donnees, periode });
      plans.set(periode, plan);
      const quarts = [...plan.quarts(personneId, date), ...(payes ? plan.payes(personneId, date) : [])];
      return quarts.filter((quart) => !plan.isReplaced(quart));
    };
  }

  /**
   * Somebody who is away on a day, or marked ✕, works there on purpose only: true when the user wants it, and when there
   * is nothing to ask.
   */
  async accepte(personneId: string, date: Date): Promise<boolean> {
    const day = midnight(date);
    const rows = this.duJour(personneId, day);
    const away = rows.find(({ horairecode }) => horairecode?.type === absence);
    const isPlanned = rows.length > 0 || this.quartsOf()(personneId, day).length > 0;
    if (!away && (isPlanned || dispoDuJour(this.disponibilite()(personneId, day)).dispo)) return true;
    const nom = this.datacontext.personne.getByIdSync(personneId)?.nomcomplet;
    const why = away
      ? `a une absence ce jour-là : ${away.horairecode!.description}`
      : "n'est pas disponible ce jour-là";
    const message = `${nom} ${why}. Voulez-vous lui donner ce quart quand même?`;
    return this.confirmDialog.agrees(message);
  }

  private duJour(personne_id: string, day: Date): Horaire[] {
    const start_time = { ge: day, lt: plusDays(day, 1) };
    return this.datacontext.horaire.getAllLocalSync({ predicate: { type: 0, personne_id, start_time } });
  }

  /** When somebody has hours already on a day, where that touches those of a shift: they would count twice. */
  dejaPrise(): (
    personneId: string,
    date: Date,
    quart: Pick<Horaire, 'debut' | 'fin'>,
    id: number | null,
  ) => string {
    const quartsOf = this.quartsOf(true);
    return (personneId, date, quart, id) => {
      const day = midnight(date);
      const rows = this.duJour(personneId, day).filter((row) => row.id !== id && !row.horaire_tache_id);
      const modeles = quartsOf(personneId, day).map(({ horaire }) => horaire.horaire_base_modele);
      const found = [...rows, ...modeles].find(
        (one) => one.horairecode?.type !== absence && seTouchent(one, quart),
      );
      return found ? entreHeures(found.debut, found.fin) : '';
    };
  }

  /** An employee's own models in this period. */
  modelesOf(personneId: string): Modele[] {
    return this.datacontext.horaire_base
      .getAllLocalSyncByPeriodeId(this.periode()!.id!)
      .filter(({ personne_generate_id }) => personne_generate_id === personneId);
  }

  /** Brings the rows of other days too, so that nothing is planned beside them. */
  async loadJours(first: Date, last: Date): Promise<void> {
    const [start, end] = [midnight(first), midnight(last)];
    const periode = this.periodeDu(start);
    await Promise.all([
      this.datacontext.horaire.getAll({
        forceRemote: true,
        predicate: { start_time: { ge: start, lt: plusDays(end, 1) } },
        parameters: { paramDate: start, paramDateFin: end },
        covers: horairesEmployes,
      }),
      periode !== this.periode() && this.loadModeles(periode),
    ]);
  }

  /** Makes single days, which wait for somebody, of all that is left of a long assignment. */
  async split(modele: Modele): Promise<void> {
    const { horaires, horaire_base, horaire_base_modele } = this.datacontext;
    const periode = this.periode()!;
    const [now, shown] = [today(), this.jours()[0] ?? today()];
    const first = shown < now ? shown : now;
    const end = modele.date_fin_horaire ?? periode.date_fin_periode!;
    const last = end < periode.date_fin_periode! ? end : periode.date_fin_periode!;
    await this.loadJours(first, last);
    const plan = planDe({
      periode,
      employes: [],
      feries: this.feries(),
      horaires: this.datacontext.horaire.getAllLocalSync({ predicate: { type: 0 } }),
      modeles: [],
      joursModeles: this.joursModeles(),
    });
    const rows: object[] = daysBetween(first, last)
      .filter((date) => isInPeriode(periode, date))
      .flatMap((date) => plan.quartsOf([modele], date))
      .filter((quart) => !plan.isReplaced(quart))
      .map((quart) =>
        Object.assign(horaires.createFromModel(quart), {
          // Its days may still name whoever had it before.
          personne_id: null,
          horaire_base_id: null,
          description: modele.horaire_base_description,
        }),
      );
    const jours = horaire_base_modele.getAllLocalSync({ predicate: { horaire_base_id: modele.id } });
    jours.forEach((jour) => horaire_base_modele.remove(jour));
    horaire_base.remove(modele);
    if (!(await this.datacontext.saveOrGiveUp([...rows, ...jours, modele]))) return;
    this.selectedLongTerme.set(null);
    await this.refresh();
  }

  /** Goes to the nearest week of the period, or to its nearest day. */
  selectPeriode(periode: PeriodeHoraire): void {
    if (isInPeriode(periode, this.date())) return;
    const [debut, fin] = [periode.date_debut!, periode.date_fin_periode!];
    const isLater = dayNumber(this.date()) < dayNumber(debut);
    this.date.set(isLater ? debut : plusDays(fin, this.oneDayMode() ? -1 : -5));
    // A week follows the period of its Monday: that of a neighbour, where this one begins later or is short.
    if (this.periode() !== periode) this.date.set(getMonday(plusDays(debut, 6)));
  }

  setOptions(options: OptionsHoraire): void {
    saveOptions(options);
    this.options.set(options);
    void this.refresh();
  }

  /** Brings what others have changed; the week stays in sight meanwhile. */
  refresh(): Promise<unknown> {
    return this.loadWeek(true);
  }

  /** Gives a shift to somebody, or frees it. Where another manager was faster, the schedule shows who has it. */
  async assign(row: Horaire, personne_id: string | null): Promise<boolean> {
    row.personne_id = personne_id;
    const saved = await this.datacontext.saveOrGiveUp([row]);
    if (!saved) await this.refresh();
    return saved;
  }

  private async loadAll(force: boolean): Promise<void> {
    const { dispo, ferie, horaires, horaire_periode, user_option } = this.datacontext;
    if (force) this.loaded.set('');
    if (force || !this.hasSettings) {
      const [param, periodes] = await Promise.all([
        horaires.getParam(force),
        horaire_periode.getAllEmploye({ forceRemote: force, order: 'date_fin_periode desc' }),
        user_option.getAll({ forceRemote: true }),
        ferie.base.getAll({ forceRemote: force }),
        // With the week there would be more requests than a browser sends at once.
        dispo.getAllEducatrice(null, true),
        dispo.getAllEducatriceAnciennete(null, true),
        dispo.getAllEducatriceInstallationFromPersonne(null, true),
      ]);
      const options = user_option.getLocal();
      this.showCadreCouleur.set(!options || options.presence_cadre_couleur === 1);
      this.defauts.set(this.defautsDe(param));
      this.periodes.set(periodes);
      this.hasSettings = true;
    }
    await this.loadWeek();
  }

  private async loadWeek(inBackground = false): Promise<void> {
    this.selectedLongTerme.set(null);
    const [cle, lundi, periode] = [this.cle(), this.lundi(), this.periode()];
    this.asked = cle;
    if (!periode) return;
    const { horaire, dispo } = this.datacontext;
    const [start, end] = [midnight(lundi), plusDays(midnight(lundi), 6)];
    const isKnown = this.loaded().endsWith(` ${periode.id}`);
    await Promise.all([
      horaire.getAll({
        forceRemote: true,
        inBackground,
        parameters: { paramDate: start, paramDateFin: end },
        covers: horairesEmployes,
      }),
      // The others are there since the screen opened; another period brings them anew.
      this.loaded() && !isKnown
        ? dispo.getAllDispos({ forceRemote: true, start, end })
        : dispo.getAllDispoExceptionLt({ forceRemote: true, start, end }),
      // From one week to the next they rarely change: nobody waits for them.
      !isKnown && this.loadModeles(periode, inBackground),
    ]);
    // The user may have gone on to another week meanwhile.
    if (cle === this.asked) this.loaded.set(cle);
    // The repository tells of a failure.
    if (isKnown) this.loadModeles(periode, true).catch(() => undefined);
  }

  private loadModeles({ id }: PeriodeHoraire, inBackground = false): Promise<unknown> {
    const { horaire_base, horaire_base_modele } = this.datacontext;
    const how = { forceRemote: true, inBackground };
    return Promise.all([
      horaire_base.getAll({ ...how, predicate: { horaire_periode_id: id } }),
      horaire_base_modele.getAll({ ...how, parameters: { horairePeriodeId: id } }),
    ]);
  }

  private defautsDe(param: Entity<'liste_rappel_param'> | null): Defauts {
    return {
      debut: at(8),
      fin: at(17),
      installation_id: this.security.getInstallationId(),
      horairecode_id: param?.horairecode_default_id ?? null,
      horairecode_abs_id: null,
      mf_id: null,
      fonction_id: null,
      pause_non_remu: null,
    };
  }
}

const midnight = (date: Date): Date => new Date(date.getFullYear(), date.getMonth(), date.getDate());
const semaine = (lundi: Date): Date[] => [0, 1, 2, 3, 4].map((offset) => plusDays(midnight(lundi), offset));

/** The employee's file opens the schedule on a day; its month counts from 0. */
function dateOf({ year, month, day }: Readonly<Record<string, string | undefined>>): Date {
  const date = new Date(Number(year), Number(month), Number(day));
  return Number.isNaN(Number(date)) ? today() : date;
}

import { DatePipe } from '@angular/common';
import { Component, DestroyRef, computed, inject, signal } from '@angular/core';
import { MatButton, MatIconButton } from '@angular/material/button';
import type { Entity } from '#domain/entities/index';
import { plusDays } from '#domain/rules/cycle';
import { concerne } from '#domain/rules/sondages';
import { writeDate, writeDay } from '#kit/fields/write';
import { live } from '#kit/entities/live';
import { Icon } from '#kit/icons/icon';
import { Dots } from '#kit/loading/dots';
import { today } from '#kit/timing/house';
import { onNewDay } from '#kit/timing/newDay';
import { Common } from '../../../../common/common.ts';
import { mois } from '../../../../common/dates.ts';
import { color } from '../../../../common/texts.ts';
import { Datacontext } from '../../../../services/datacontext.ts';
import type { JourEnfantCalc } from '../../../../services/repositories/horaires.ts';
import { ChargementFrame, charger } from '../chargement.ts';
import { Dossier } from '../dossier.ts';
import { ConfirmSondage } from './confirmSondage.ts';
import { JourModal } from './jourModal.ts';
import { type JourCalendrier, joursDuMois, sondageGround } from './jours.ts';

/** A month of a child's days: what the agreement says, what is different, holidays, surveys and notes. */
@Component({
  selector: 'app-calendrier',
  templateUrl: './section.html',
  styleUrl: './section.scss',
  imports: [ChargementFrame, DatePipe, Dots, Icon, MatButton, MatIconButton],
})
export class Calendrier {
  private readonly common = inject(Common);
  private readonly datacontext = inject(Datacontext);
  protected readonly dossier = inject(Dossier);

  private readonly today = signal(today());
  protected readonly year = signal(this.today().getFullYear());
  /** From 0. */
  private readonly month = signal(this.today().getMonth());
  protected readonly monthDesc = computed(() => mois[this.month()]!);
  protected readonly weekdays = ['lun.', 'mar.', 'mer.', 'jeu.', 'ven.', 'sam.', 'dim.'];
  protected readonly sondageGround = sondageGround;
  protected readonly color = color;
  protected readonly dayOf = writeDay;

  private readonly calcules = signal<readonly JourEnfantCalc[]>([]);
  /** Whose days these are. */
  private readonly loadedYear = signal<number | null>(null);
  protected readonly codes = signal<
    NonNullable<Awaited<ReturnType<Datacontext['horaires']['getAllHorairecodeEnfant']>>>
  >([]);
  private readonly loads = signal(0);
  protected readonly isBusy = computed(() => this.loads() > 0);
  /** Number of the load that was asked for last. */
  private readonly last = signal(0);

  private readonly sondages = live(() => this.datacontext.horaire_periode.getAllPortailOuvertsSync());
  protected readonly aRepondre = live(() => {
    if (!this.dossier.isParent) return [];
    const reponses = this.datacontext.horaire_periode.getHoraireSondageReponsePersonneSync(this.dossier.id);
    const answered = new Set(reponses.map(({ horaire_sondage_id }) => horaire_sondage_id));
    return this.sondages().map((sondage) => ({ sondage, hasAnswer: answered.has(sondage.id) }));
  });
  protected readonly semaines = live(() => {
    const { horaire, presence_histo } = this.datacontext;
    const predicate = { personne_id: this.dossier.id };
    const rows = horaire.base.getAllLocalSync({ predicate });
    const now = this.today();
    const jours = joursDuMois({
      year: this.year(),
      month: this.month(),
      now,
      jours: this.calcules(),
      exceptions: new Set(rows.flatMap(({ start_time }) => (start_time ? writeDate(start_time) : []))),
      isPresentToday: presence_histo.base
        .getAllLocalSync({ predicate })
        .some(({ start_time }) => !!start_time && writeDate(start_time) === writeDate(now)),
      estSonde: (date) => this.sondages().some((sondage) => concerne(sondage, date)),
    });
    return Array.from({ length: 6 }, (_, week) => jours.slice(week * 7, week * 7 + 7));
  });

  protected readonly chargement = charger(6, () => Promise.all([this.loadSondages(true), this.load()]));

  constructor() {
    inject(DestroyRef).onDestroy(this.dossier.afterSaves(() => this.chargement.reload()));
    onNewDay(() => {
      const before = this.today();
      const now = today();
      this.today.set(now);
      // Who looks at another month goes on with it.
      if (this.year() === before.getFullYear() && this.month() === before.getMonth()) {
        this.year.set(now.getFullYear());
        this.month.set(now.getMonth());
      }
      void this.chargement.reload();
    });
  }

  /** The colour of a day tells its code to those alone who see it. */
  protected nomDe({ codeId }: JourCalendrier): string {
    const nom = codeId && this.codes().find(({ id }) => id === codeId)?.description;
    return nom ? `, ${nom}` : '';
  }

  /** By months; another year brings its data. */
  protected async move(by: number): Promise<void> {
    const date = new Date(this.year(), this.month() + by, 1);
    const isOther = date.getFullYear() !== this.year();
    this.year.set(date.getFullYear());
    this.month.set(date.getMonth());
    if (isOther) await this.load();
  }

  protected async open(jour: JourCalendrier): Promise<void> {
    if (jour.secondary) return;
    const { dossier } = this;
    const relire = async () => {
      await this.chargement.reload();
      return (
        this.semaines()
          .flat()
          .find((one) => one.jour === jour.jour) ?? jour
      );
    };
    const isSaved = await this.common.showUibModal(JourModal, { dossier, jour, relire }, { popover: true });
    if (isSaved) await this.load();
  }

  protected async confirm(sondage: Entity<'horaire_sondage'>): Promise<void> {
    const { dossier } = this;
    if (await this.common.showUibModal(ConfirmSondage, { dossier, sondage }, { popover: true }))
      await this.loadSondages(true);
  }

  private async loadSondages(forceRemote: boolean): Promise<void> {
    const { horaire_periode } = this.datacontext;
    await Promise.all([
      horaire_periode.getAllPortailHoraireSondage(forceRemote),
      horaire_periode.getHoraireSondageReponsePersonne(this.dossier.id, forceRemote),
    ]);
  }

  /** The year, and a month on each side. Of several loads the last one counts. */
  private async load(): Promise<void> {
    this.last.update((count) => count + 1);
    const load = this.last();
    const personneId = this.dossier.id;
    const year = this.year();
    const [debut, fin] = [new Date(year - 1, 11, 1), new Date(year + 1, 0, 31)];
    const { horaire, horaires, presence_histo } = this.datacontext;
    const covers = { start_time: { ge: debut, lt: plusDays(fin, 1) } };
    this.loads.update((count) => count + 1);
    try {
      const [calcules, codes] = await Promise.all([
        horaires.getAllHoraireEnfantCalc({ personneId, debut, fin }),
        horaires.getAllHorairecodeEnfant(),
        horaire.base.getAll({
          forceRemote: true,
          predicate: { personne_id: personneId },
          parameters: { personneId, paramDate: writeDate(debut), paramDateFin: writeDate(fin) },
          covers,
        }),
        presence_histo.base.getAll({
          forceRemote: true,
          predicate: { personne_id: personneId },
          parameters: { start: writeDate(debut), end: writeDate(fin) },
          covers,
        }),
      ]);
      if (load !== this.last()) return;
      if (!calcules) throw new Error(`Le calendrier de ${year} n'a pas pu être chargé.`);
      this.calcules.set(calcules);
      this.loadedYear.set(year);
      if (codes) this.codes.set(codes);
    } catch (error) {
      // The days of a year that is not there would look as if nobody expected the child.
      if (load === this.last()) this.year.update((asked) => this.loadedYear() ?? asked);
      throw error;
    } finally {
      this.loads.update((count) => count - 1);
    }
  }
}

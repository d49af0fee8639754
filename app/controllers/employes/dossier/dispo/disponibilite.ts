import { Component, computed, effect, inject, signal, untracked } from '@angular/core';
import { MatIconButton } from '@angular/material/button';
import type { Entity } from '#domain/entities/index';
import { fromMonday, type Weekday } from '#domain/rules/cycle';
import { erreurHeures } from '#domain/rules/dispos';
import { live } from '#kit/entities/live';
import { CheckField } from '#kit/fields/check';
import { Field } from '#kit/fields/field';
import { onDay } from '#kit/fields/onDay';
import { writeDate } from '#kit/fields/write';
import { Icon } from '#kit/icons/icon';
import { Dots } from '#kit/loading/dots';
import { capitalized } from '#kit/text/capitalized';
import { today } from '#kit/timing/house';
import { Common } from '../../../../common/common.ts';
import { mois } from '../../../../common/dates.ts';
import { Navigation } from '../../../../common/navigation.ts';
import { Datacontext } from '../../../../services/datacontext.ts';
import type { JourCalc } from '../../../../services/repositories/horaires.ts';
import { DossierEmploye } from '../dossier.ts';
import { type Milieu, aspectOf, getMonthDesc, legende, moved, weeksOf } from './calendrier.ts';
import { type Choix, JourModal } from './jourModal.ts';

/** When an employee can work: her usual week, and the days on which it is otherwise. */
@Component({
  selector: 'app-disponibilite-employe',
  templateUrl: './disponibilite.html',
  styleUrl: './disponibilite.scss',
  imports: [CheckField, Dots, Field, Icon, MatIconButton],
})
export class DisponibiliteEmploye {
  protected readonly legende = legende;
  private readonly common = inject(Common);
  private readonly datacontext = inject(Datacontext);
  protected readonly dossier = inject(DossierEmploye);
  private readonly navigation = inject(Navigation);

  protected readonly jours = fromMonday.map((jour) => ({
    jour,
    nom: capitalized(jour),
    debut: `${jour}_debut` as const,
    fin: `${jour}_fin` as const,
  }));
  protected readonly erreurHeures = erreurHeures;
  protected readonly semaine = live(() => this.datacontext.dispo.getEducatriceByIdSync(this.dossier.id));

  protected readonly milieu = signal(this.opened());
  protected readonly titre = computed(() => getMonthDesc(this.milieu()));
  private readonly year = computed(() => this.milieu().year);
  /** What the server has computed for the year, by day; none while it is on its way. */
  private readonly calcules = signal<ReadonlyMap<string, JourCalc['horaires']> | null>(null);
  protected readonly isLoading = computed(() => !this.calcules());
  protected readonly grilles = live(() => {
    const calcules = this.calcules();
    if (!calcules) return [];
    return [-1, 0, 1].map((by) => {
      const month = moved(this.milieu(), by);
      const weeks = weeksOf(month).map((week) => week.map((date) => date && this.celluleOf(date, calcules)));
      return { titre: `${mois[month.month]} ${month.year}`, weeks };
    });
  });

  constructor() {
    effect(() => {
      const year = this.year();
      this.dossier.saves();
      untracked(() => void this.refreshHoraire(year));
    });
  }

  protected move(months: number): void {
    this.milieu.update((milieu) => moved(milieu, months));
  }

  /** A day that she begins to work has hours, and one that she no longer works has none. */
  protected dispoTempsParDefaut(semaine: Entity<'educatrice'>, jour: Weekday): void {
    const isOn = semaine[jour] === 1;
    semaine[jour] = isOn ? 0 : 1;
    if (!isOn && semaine[`${jour}_debut`] && semaine[`${jour}_fin`]) return;
    semaine[`${jour}_debut`] = isOn ? null : 'PT6H';
    semaine[`${jour}_fin`] = isOn ? null : 'PT18H';
  }

  protected async showHoraireDispo(date: Date): Promise<void> {
    const day = this.datacontext.dispo.getAllDispoSync(this.dossier.id, date);
    const planned = this.calcules()?.get(writeDate(date)) ?? [];
    const isReplacement = planned.some(
      ({ horairecode_id }) =>
        horairecode_id && this.datacontext.horairecode.getLocalById(horairecode_id)?.dispo,
    );
    const { hasListeRappel } = this.dossier.droits();
    const params = { day, horaires: isReplacement ? [] : planned, hasListeRappel };
    const choix = await this.common.showUibModal(JourModal, params, { popover: true });
    if (choix === 'horaire') {
      const place = [this.dossier.id, date.getFullYear(), date.getMonth(), date.getDate()].join('/');
      this.navigation.go(`/listeRappel/${place}`);
    } else if (choix) await this.keep(date, day.exception?.row, choix);
  }

  /** An exception is saved at once, with whatever else was changed in the file. */
  private async keep(
    date: Date,
    known: Entity<'dispo'> | undefined,
    choix: Exclude<Choix, 'horaire'>,
  ): Promise<void> {
    const { dispo } = this.datacontext;
    if (choix === 'defaut') dispo.remove(known!);
    else {
      const row = known ?? dispo.create(this.dossier.id, date);
      const { type, debut, fin } = choix;
      Object.assign(row, { type, debut: onDay(date, debut), fin: onDay(date, fin) });
    }
    await this.dossier.save();
  }

  private async refreshHoraire(year: number): Promise<void> {
    this.calcules.set(null);
    const personneId = this.dossier.id;
    // The neighbours of January and December belong to it.
    const [start, end] = [new Date(year - 1, 11, 1), new Date(year + 1, 0, 31)];
    const [days] = await Promise.all([
      this.datacontext.horaires.getAllHoraireCalc({ personneId, debut: start, fin: end }),
      // The calendar shows what is known also when this fails, which the repository has told.
      this.datacontext.dispo
        .getAllDispoExceptionLt({ forceRemote: true, start, end, personneId })
        .catch(() => null),
    ]);
    if (year !== this.year()) return;
    this.calcules.set(new Map((days ?? []).map(({ date, horaires }) => [date.slice(0, 10), horaires])));
    if (!days) throw new Error(`Les horaires de ${year} n'ont pas pu être chargés.`);
  }

  private celluleOf(date: Date, calcules: ReadonlyMap<string, JourCalc['horaires']>) {
    const day = this.datacontext.dispo.getAllDispoSync(this.dossier.id, date);
    return { date, jour: date.getDate(), aspect: aspectOf(date, calcules.get(writeDate(date)), day) };
  }

  /** The address may name the month. */
  private opened(): Milieu {
    const { year, month } = this.dossier.params;
    const now = today();
    return { year: Number(year) || now.getFullYear(), month: month ? Number(month) : now.getMonth() };
  }
}

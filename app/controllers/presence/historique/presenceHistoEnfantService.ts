import { Injectable, inject, signal } from '@angular/core';
import { codeJour, statutPresence, typeCode } from '#domain/entities/codes';
import type { Entity } from '#domain/entities/index';
import { plusDays } from '#domain/rules/cycle';
import type { Refus, SemaineEnfant } from '#domain/rules/semaineEnfant';
import { live } from '#kit/entities/live';
import { writeDate, writeDateTime } from '#kit/fields/write';
import { today } from '#kit/timing/house';
import { config } from '../../../common/config.ts';
import { color } from '../../../common/texts.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { NetworkManager } from '../../../services/networkManager.ts';
import { Security } from '../../../services/security.ts';
import { aFinDeSemaine, preparer, type Semaine } from './semaine.ts';
import {
  type Drapeau,
  type Examen,
  type Reperes,
  drapeauDe,
  dureeDe,
  estAbsente,
  examinerJournee,
  jourDe,
} from './validation.ts';

type Histo = Entity<'presence_histo'>;
type Code = Entity<'horairecode'>;

/** The letter of a code in its colours. */
export interface Badge {
  readonly text: string;
  readonly ground: string;
  readonly ink: string;
}

/** One record of attendance as the child's week shows it. */
export interface LigneHisto extends Examen {
  readonly id: number | null;
  readonly row: Histo;
  /** "lundi" */
  readonly day: string;
  readonly date_display: string;
  readonly start_display: string;
  readonly end_display: string;
  readonly duration: string;
  readonly badge: Badge;
  readonly drapeau: Drapeau | null;
  /** The child has other records that day. */
  readonly multipleSameDay: boolean;
}

const editables: readonly (number | null)[] = [
  codeJour.absence,
  codeJour.presence,
  codeJour.maladie,
  codeJour.vacances,
  codeJour.remplacement,
  codeJour.ferie,
];
const weekday = new Intl.DateTimeFormat('fr-CA', { weekday: 'long' });
const two = (n: number) => String(n).padStart(2, '0');

export const badgeDe = (code: Pick<Code, 'color' | 'font_color'> | null, text: string): Badge => ({
  text,
  ground: code?.color ? color(code.color) : 'white',
  ink: code?.font_color ? color(code.font_color) : 'black',
});

/** What the review of past weeks asks of the server, and how it holds each record against the agreement. */
@Injectable({ providedIn: 'root' })
export class PresenceHistoEnfantService {
  private readonly datacontext = inject(Datacontext);
  private readonly networkManager = inject(NetworkManager);
  private readonly security = inject(Security);

  readonly cachedData = {
    /** Saturday and Sunday are shown. */
    weekend: signal(false),
    /** Names of the groups that are active today. */
    groupes: signal<ReadonlyMap<string, string>>(new Map()),
  };

  /** Every cell of the weeks looks for its letter here. */
  private readonly codes = live(() =>
    this.datacontext.horairecode.base.getAllLocalSync({
      predicate: { type: typeCode.enfant },
      order: 'description',
    }),
  );

  /** Without an answer the groups that were known before stay. */
  async getGroupes(): Promise<void> {
    const url = `${config.getApiUrl}groupe/get`;
    const params = { date: writeDate(today()) };
    try {
      const { data } = await this.networkManager.http<{ id: string; nom: string }[]>({ url, params });
      this.cachedData.groupes.set(new Map(data.map(({ id, nom }) => [id, nom])));
    } catch (error) {
      console.error(error);
    }
  }

  /** The weeks of some children, or of the whole installation when none are named. */
  async getAllSummary(
    installationId: number | null,
    personneIds: readonly string[],
    { debut, fin }: { readonly debut: Date; readonly fin: Date },
  ): Promise<Semaine[]> {
    const { data } = await this.networkManager.http<{ list: SemaineEnfant[] }>({
      method: 'POST',
      url: `${config.getApiUrl}presence/summary_presence_histo_enfant`,
      data: {
        paramDateDebut: writeDate(debut),
        personneIds,
        mfId: '',
        paramDateFin: writeDate(fin),
        installationId,
      },
    });
    const semaines = data.list.map(preparer);
    // Some children alone tell nothing of the others' weekends.
    if (!personneIds.length)
      this.cachedData.weekend.set(this.security.isOpenWeekend() || aFinDeSemaine(semaines));
    return semaines;
  }

  /** Brings a child's records of these days from the server. */
  async getAllPresenceHisto(personneId: string, debut: Date, fin: Date): Promise<void> {
    await this.datacontext.presence_histo.base.getAll({
      forceRemote: true,
      predicate: { personne_id: personneId },
      parameters: { start: writeDate(debut), end: writeDate(fin), personneTypeId: -1 },
      covers: { start_time: { ge: debut, lt: plusDays(fin, 1) } },
    });
  }

  /** The cached records of a child from one day to another, by arrival. */
  getAllPresenceHistoInCache(semaine: Semaine, debut: Date, fin: Date): LigneHisto[] {
    const [first, last] = [writeDate(debut), writeDate(fin)];
    const rows = this.datacontext.presence_histo.base
      .getAllLocalSync({ predicate: { personne_id: semaine.personneId } })
      .filter((row) => row.start_time && jourDe(row) >= first && jourDe(row) <= last);
    const reperes = this.reperes(semaine);
    return rows.map((row) => this.ligneDe(row, reperes, rows));
  }

  /** What the records of a child are held against. */
  reperes({ personneId, ententes }: Semaine): Reperes {
    const { installation, personne, puce } = this.datacontext;
    const puceId = personne.base.getLocalById(personneId)?.puce_id;
    return {
      ententes,
      installations: new Map(installation.getAllLocalSync().map((one) => [one.id, one])),
      groupes: this.cachedData.groupes(),
      puceVue: (puceId && puce.base.getLocalById(puceId)?.last_board_presence) || null,
      aujourdhui: writeDate(today()),
    };
  }

  /** The codes that the office may give; the one that a record has already stays among them. */
  getAllHorairecodeEditInCache(currentId: number | null): Code[] {
    return this.codes().filter(({ id }) => editables.includes(id) || id === currentId);
  }

  /** The code that a letter has for children. */
  getHorairecode(letter: string): Code | undefined {
    return this.codes().findLast(({ code }) => code === letter);
  }

  /** Has the server add what is missing in these days, with the child's average hours. */
  async createPresenceMoyenne(personneId: string, debut: Date | string, fin: Date | string): Promise<void> {
    const day = (date: Date | string) => (typeof date === 'string' ? date.slice(0, 10) : writeDate(date));
    const params = { paramDateDebut: day(debut), personneId, installationId: 0, paramDateFin: day(fin) };
    await this.networkManager.http({ url: `${config.getApiUrl}presence/create_presence_moyenne`, params });
  }

  /** Corrects many children at once, and gives those whose days were left as they were. */
  async batchUpdate(correction: {
    readonly action: string;
    readonly enfantIds: readonly string[];
    readonly startDate: Date;
    readonly endDate: Date;
    /** From 1, Monday. */
    readonly days: readonly number[];
  }): Promise<readonly Refus[]> {
    const { data } = await this.networkManager.http<{ refus?: Refus[] } | null>({
      method: 'POST',
      url: `${config.getApiUrl}presence/batchUpdate`,
      data: correction,
      timeout: config.defaultTimeout,
    });
    return data?.refus ?? [];
  }

  private ligneDe(row: Histo, reperes: Reperes, rows: readonly Histo[]): LigneHisto {
    const { id, start_time, end_time, statut, horairecode, imported } = row;
    const examen = examinerJournee(row, reperes, rows);
    const isCode = statut === statutPresence.codeJour;
    const minutes = dureeDe(row);
    const code =
      horairecode ??
      this.datacontext.horairecode.base.getLocalById(isCode ? codeJour.absence : codeJour.presence);
    const clock = (time: Date | null) => (time && !isCode ? writeDateTime(time).slice(11) : '');
    return {
      ...examen,
      id,
      row,
      day: start_time ? weekday.format(start_time) : '',
      date_display: jourDe(row),
      start_display: clock(start_time),
      end_display: clock(end_time),
      duration: end_time && !estAbsente(row) ? `${two(Math.floor(minutes / 60))}:${two(minutes % 60)}` : '',
      badge: badgeDe(code, code?.description ?? (isCode ? 'Absent' : 'Présent')),
      drapeau: drapeauDe(imported, examen),
      multipleSameDay: rows.filter((autre) => jourDe(autre) === jourDe(row)).length > 1,
    };
  }
}

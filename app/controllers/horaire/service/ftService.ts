import { Injectable, inject, signal } from '@angular/core';
import type { Entity as Tracked } from 'breeze-client';
import { statutFt, statutPresence, typeCode, typeFt } from '#domain/entities/codes';
import type { Entity, StoredOf } from '#domain/entities/index';
import { type BanqueEmploye, banquesEnErreur, messageBanques, soldesCourants } from '#domain/rules/banques';
import { plusDays } from '#domain/rules/cycle';
import { joursCorriges, joursSansDepart } from '#domain/rules/feuilleTemps';
import { live } from '#kit/entities/live';
import { markDeleted } from '#kit/entities/saves';
import { writeDate, writeTime } from '#kit/fields/write';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { Conflicts } from '../../../services/conflicts/conflicts.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { NetworkManager } from '../../../services/networkManager.ts';
import { joursModifies, messageModifies } from '../saisie/conflits.ts';
import {
  type Ft,
  getPauseFormatHour,
  type Horaire,
  horairesEmployes,
  parHeure,
  type Periode,
  type Puce,
} from './temps.ts';

type Code = Entity<'horairecode'>;
type Ligne = Entity<'presence_ft_ligne'>;
/** What tells timesheet lines apart. */
export type Combinaison = Pick<
  StoredOf<'presence_ft_ligne'>,
  'installation_id' | 'fonction_id' | 'horairecode_id'
>;

/** How far a day's week is, as the server sees it. */
export interface StatutJour {
  readonly date: Date;
  readonly locked: boolean;
  readonly progress: boolean;
  readonly approved: boolean;
}

/** Hours that are offered as they stand. */
export interface HeuresDefaut {
  readonly start: Date;
  readonly end: Date;
  /** Decimal hours. */
  readonly pause: number;
  readonly description: string;
}

export type SituationBanque = ReturnType<typeof soldesCourants<Entity<'educatrice_banque'>, Ft>>[number];

const soumise = 2;
const approuvee = 3;

/** What the screens of the timesheets share: their codes, rows and lines, the hour banks, and what the server does. */
@Injectable({ providedIn: 'root' })
export class FtService {
  private readonly datacontext = inject(Datacontext);
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly conflicts = inject(Conflicts);
  private readonly networkManager = inject(NetworkManager);

  /** The client's settings of the timesheets, once `getParam` has loaded them. */
  readonly param = signal<Entity<'liste_rappel_param'> | null>(null);

  async getParam(force = false): Promise<Entity<'liste_rappel_param'> | null> {
    this.param.set(await this.datacontext.horaires.getParam(force));
    return this.param();
  }

  getInstallations(): Entity<'installation'>[] {
    return this.datacontext.installation.getAllLocalSync();
  }

  getAllEducatriceFonction(): Promise<Entity<'educatrice_fonction'>[]> {
    return this.datacontext.fonction.getAllEducatriceFonction({ forceRemote: true });
  }

  /** The functions that an employee holds, by name. */
  getFonctions(personneId: string | null): Entity<'fonction'>[] {
    return this.datacontext.fonction
      .getAllEducatriceFonctionLocalSync({ predicate: { personne_id: personneId } })
      .flatMap(({ fonction }) => fonction ?? [])
      .sort((a, b) => (a.description ?? '').localeCompare(b.description ?? '', 'fr'));
  }

  /** What an employee works as unless somebody says otherwise: the first function that she was given. */
  getFonctionUsuelle(personne_id: string | null): number | null {
    const predicate = { personne_id };
    const [first] = this.datacontext.fonction
      .getAllEducatriceFonctionLocalSync({ predicate, order: 'id' })
      .filter(({ fonction }) => fonction);
    return first?.fonction_id ?? null;
  }

  /** Every row of an editor offers them. */
  private readonly codes = live(() =>
    this.datacontext.horairecode
      .getAllLocalSync({ order: 'description' })
      .filter(
        ({ type, transfert_ft }) => transfert_ft && type !== typeCode.enfant && type !== typeCode.autreEnfant,
      ),
  );

  /** Codes that belong on timesheets, some of them under another code. */
  getHoraireCodes(): Code[] {
    return this.codes();
  }

  /** Codes that stand on timesheets themselves. */
  getHoraireCodesFiltered(): Code[] {
    return this.getHoraireCodes().filter(
      ({ id, horairecode_ft_id }) => !horairecode_ft_id || horairecode_ft_id === id,
    );
  }

  getHoraireCode(id: number | null): Code | null {
    return this.getHoraireCodes().find((code) => code.id === id) ?? null;
  }

  /** The timesheet's code for a planned one. */
  corrHorairecodeFt(id: number | null): number | null {
    return this.getHoraireCode(id)?.horairecode_ft_id ?? id;
  }

  /** The default code comes first. */
  getLigneOrder(horairecodeId: number | null): 0 | 1 {
    const param = this.param();
    return param && param.horairecode_default_id === horairecodeId ? 0 : 1;
  }

  getAllFtLigne(): Promise<Ligne[]> {
    return this.datacontext.presence_ft.getAllFtLigne({ forceRemote: true });
  }

  getAllFtEmploye(personneId: string, { start, end }: Periode): Promise<Ft[]> {
    return this.datacontext.presence_ft.getAllFtEmploye(personneId, { forceRemote: true, start, end });
  }

  getAllHoraireEmploye(personneId: string, { start, end }: Periode): Promise<Horaire[]> {
    const parameters = { personneId, paramDateDebut: start, paramDateFin: end, type: 'ft', d: 1 };
    return this.datacontext.horaire.getAll({ forceRemote: true, parameters, covers: horairesEmployes });
  }

  getAllPresenceEmploye(personne_id: string, { start, end }: Periode): Promise<Puce[]> {
    const parameters = { start, end, personneTypeId: 2 };
    const predicate = { personne_id };
    const covers = { start_time: { ge: debutDe(start), le: finDe(end) } };
    return this.datacontext.presence_histo.getAll({ forceRemote: true, predicate, parameters, covers });
  }

  async getAllBanqueEmploye(): Promise<void> {
    const { banque } = this.datacontext;
    const query = { forceRemote: true };
    await Promise.all([
      banque.getAllBanque(query),
      banque.getAllBanqueCalcul(query),
      banque.getAllEducatriceBanque(query),
    ]);
  }

  /** Every timesheet row of an employee in a period, of both kinds, also those that she has removed. */
  getFts(personne_id: string | null, { start, end }: Periode): Ft[] {
    const predicate = { personne_id, start_time: { ge: debutDe(start), le: finDe(end) } };
    return parHeure(this.datacontext.presence_ft.getAllLocalSync({ predicate }));
  }

  /** Where an employee's own hours are not those that she is paid, as a sentence. */
  getCorrection(personneId: string | null, periode: Periode): string {
    const jours = joursCorriges(this.getFts(personneId, periode));
    return jours.length
      ? `Des heures ont été corrigées par la direction, et les banques comptent les heures corrigées : ${jours.join(', ')}.`
      : '';
  }

  getFtLocalSyncByIds(ids: readonly number[] = []): Ft[] {
    return parHeure(ids.flatMap((id) => this.datacontext.presence_ft.getLocalById(id) ?? []));
  }

  /** What an employee noted herself, and still counts. */
  getFtEmploye(personneId: string | null, periode: Periode): Ft[] {
    return this.getFts(personneId, periode).filter(
      ({ type_ft, statut }) => type_ft === typeFt.employe && statut === statutFt.comptee,
    );
  }

  getHoraireEmployeJour(personneId: string | null, date: Date): Horaire[] {
    return this.getHoraireEmploye(personneId, { start: date, end: date });
  }

  /** Planned shifts that count for the timesheet. */
  getHoraireEmploye(personne_id: string | null, { start, end }: Periode): Horaire[] {
    const predicate = { personne_id, type: 0, start_time: { ge: debutDe(start), le: finDe(end) } };
    const rows = this.datacontext.horaire.getAllLocalSync({ predicate });
    return parHeure(rows.filter(({ horairecode }) => horairecode?.transfert_ft));
  }

  getPresenceEmployeJour(personneId: string | null, date: Date): Puce[] {
    return this.getPresenceEmploye(personneId, { start: date, end: date });
  }

  getPresenceEmploye(personne_id: string | null, { start, end }: Periode): Puce[] {
    const start_time = { ge: debutDe(start), le: finDe(end) };
    return this.datacontext.presence_histo.getAllLocalSync({
      predicate: { personne_id, statut: { ne: statutPresence.codeJour }, start_time },
      order: 'start_time',
    });
  }

  /** The lines of an employee, with those that her rows of the period lack; these are saved at once. */
  getAllFtLigneLocalSync(personne_id: string, periode: Periode): Ligne[] {
    const { presence_ft } = this.datacontext;
    const lignes = presence_ft.getAllFtLigneLocalSync({ predicate: { personne_id } });
    const isKnown = (row: Ft) => lignes.some((ligne) => memeLigne(ligne, row));
    const added: Ligne[] = [];
    for (const row of this.getFtEmploye(personne_id, periode)) {
      const { installation_id, fonction_id, horairecode_id, bc_id } = row;
      const isWhole = [installation_id, fonction_id, horairecode_id].every((id) => id && id !== -1);
      if (!isWhole || isKnown(row)) continue;
      const ligne = this.createLigne(bc_id, personne_id, { installation_id, fonction_id, horairecode_id });
      lignes.push(ligne);
      added.push(ligne);
    }
    if (added.length) void this.datacontext.saveOrGiveUp(added, { inBackground: true });
    return lignes;
  }

  /** The first line of an employee's timesheets, where it is clear: with the default code, and the function that she has. */
  async addDefaultLigne(
    personne_id: string,
    installation_id: number | null,
    fonction_id: number | null,
  ): Promise<void> {
    const { horairecode_default_id: horairecode_id, bc_id } = this.param() ?? {};
    if (!installation_id || !fonction_id || !horairecode_id) return;
    if (this.datacontext.presence_ft.getAllFtLigneLocalSync({ predicate: { personne_id } }).length) return;
    const ligne = this.createLigne(bc_id!, personne_id, { installation_id, fonction_id, horairecode_id });
    await this.datacontext.saveOrGiveUp([ligne], { inBackground: true });
  }

  /** False: the server has refused it. */
  addLigne(bc_id: number | null, personne_id: string, combinaison: Combinaison): Promise<boolean> {
    return this.datacontext.saveOrGiveUp([this.createLigne(bc_id, personne_id, combinaison)]);
  }

  private createLigne(bc_id: number | null, personne_id: string, combinaison: Combinaison): Ligne {
    const line_order = this.getLigneOrder(combinaison.horairecode_id);
    return this.datacontext.presence_ft.createLigne({ ...combinaison, bc_id, personne_id, line_order });
  }

  /** Deletes a line, where it is a stored one, with its twins and the hours on it. False: they are all still there. */
  async deleteLigne(id: number, fteIds: readonly number[]): Promise<boolean> {
    const all = this.datacontext.presence_ft.getAllFtLigneLocalSync();
    const ligne = id > 0 && all.find((one) => one.id === id);
    const lignes = ligne
      ? all.filter((one) => one.personne_id === ligne.personne_id && memeLigne(one, ligne))
      : [];
    const rows = [...lignes, ...this.getFtLocalSyncByIds(fteIds)];
    return rows.length > 0 && this.remove(rows);
  }

  /** Deletes these rows at once. False: they are all still there. */
  remove(rows: readonly object[]): Promise<boolean> {
    rows.forEach((row) => markDeleted(row as Tracked));
    return this.datacontext.saveOrGiveUp(rows);
  }

  /** Moves hours to another installation, function and code. */
  transfer(fteIds: readonly number[], combinaison: Combinaison): Promise<boolean> {
    const rows = this.getFtLocalSyncByIds(fteIds);
    for (const row of rows) Object.assign(row, combinaison);
    return this.datacontext.saveOrGiveUp(rows);
  }

  /** Whether an employee can submit: her banks hold, and each row says where and as what she worked. Else says why not. */
  validateFt(personneId: string, periode: Periode): boolean {
    const banques = banquesEnErreur(this.getPersonneBanqueSync(personneId, periode));
    const rows = this.getFtEmploye(personneId, periode);
    const message = banques.length
      ? messageBanques(banques)
      : rows.some(({ installation_id }) => !installation_id || installation_id === -1)
        ? "Des transactions sans installation sont présentes. Vous devez utiliser le bouton 'Transférer' sur les lignes avec la mention 'Aucune installation'."
        : rows.some(({ fonction_id }) => !fonction_id || fonction_id === -1)
          ? "Des transactions sans fonction sont présentes. Vous devez utiliser le bouton 'Transférer' sur les lignes avec la mention 'Aucune fonction'."
          : '';
    if (message) void this.confirmDialog.show(message);
    return !message;
  }

  getBanques(id: string | null, { start, end }: Periode): BanqueEmploye<Entity<'educatrice_banque'>, Ft>[] {
    return this.datacontext.presence_ft.getAllLocalFtByBanqueSync({ id }, start, end);
  }

  /** The balances of an employee that hold in the period. */
  getPersonneBanqueSync(personneId: string | null, periode: Periode): SituationBanque[] {
    return soldesCourants(this.getBanques(personneId, periode));
  }

  /** The days of the user's weeks that have begun: of the pay period of a date, or of all. */
  async status(date?: Date): Promise<StatutJour[]> {
    const params = { date: date && writeDate(date) };
    const weeks = await this.get<{ start_week: string; status: number }[] | null>('status', params);
    return (weeks ?? [])
      .filter(({ status }) => status > 0)
      .flatMap(({ start_week, status }) =>
        Array.from({ length: 7 }, (_, offset) => ({
          date: plusDays(start_week, offset),
          locked: status === soumise,
          progress: status === 1,
          approved: status === approuvee,
        })),
      );
  }

  /**
   * Whether an employee would submit what she has looked at: her hours follow the schedule, which may have changed since,
   * and once submitted they are closed. Else she is told which days to look at.
   */
  async isAsRead(personneId: string, periode: Periode): Promise<boolean> {
    const place = { ...periode, personneId, type_ft: typeFt.employe };
    const days = await joursModifies(this.datacontext, place, (questions) =>
      this.conflicts.choose(questions),
    );
    if (days?.length)
      await this.confirmDialog.show({ message: messageModifies(days, 'soumettez'), okLabel: 'OK' });
    return days?.length === 0;
  }

  /** Submits an employee's timesheet. False: it is not submitted. */
  async lockFt(personneId: string, { start, end }: Periode): Promise<boolean> {
    const periode = { paramDateDebut: writeDate(start), paramDateFin: writeDate(end) };
    try {
      return !!(await this.post('lock_ft', { ...periode, employes: [personneId] }));
    } catch (error) {
      console.error(error);
      return false;
    }
  }

  /** The hours that the user is often planned for. */
  async getDefaulTimes(): Promise<HeuresDefaut[]> {
    const times = await this.get<{ start: string; end: string; pause: number | null }[] | null>(
      'ft_default_time',
    );
    return (times ?? []).map((time) => {
      const [start, end, pause] = [new Date(time.start), new Date(time.end), time.pause ?? 0];
      const hours = `${writeTime(start)} - ${writeTime(end)}`;
      const description = pause ? `${hours} Pause: ${getPauseFormatHour(pause)}` : hours;
      return { start, end, pause, description };
    });
  }

  /** Completes an employee's timesheet from her schedule or her presences, else from what she has noted, and submits it. */
  loadDefaultFtData(
    personneId: string,
    periode: Periode,
    sources: { readonly horaire: boolean; readonly presence: boolean },
  ): Promise<unknown> {
    const data = { personneId, autoComplete: true, ...jours(periode), ...sources };
    return this.post('load_default_data_ft_auto', data);
  }

  /** Has the server prepare an employee's own timesheet. */
  loadDefaultFtDataOld(personneId: string, periode: Periode): Promise<unknown> {
    return this.post('load_default_data_ft', { personneId, autoComplete: true, ...jours(periode) });
  }

  /** Has the server prepare everybody's timesheets. */
  loadDefaultFtsData(periode: Periode): Promise<unknown> {
    return this.post('load_default_data_fts', { autoComplete: false, ...jours(periode) });
  }

  async copyPresences(
    personneId: string,
    codes: { readonly fonctionId: number | null; readonly horaireCodeId: number | null },
    periode: Periode,
  ): Promise<Ft[]> {
    const { start: startPeriod, end: endPeriod } = periode;
    await this.post('copy_presence', { personneId, ...codes, startPeriod, endPeriod });
    return this.getAllFtEmploye(personneId, periode);
  }

  /** After presences were copied: which ones are missing, as nobody knows when they ended. */
  async tellSansDepart(personneId: string | null, periode: Periode): Promise<void> {
    const presences = this.getPresenceEmploye(personneId, periode);
    const jours = joursSansDepart(presences, this.getFts(personneId, periode));
    if (!jours.length) return;
    await this.confirmDialog.show(
      `Une présence sans heure de départ n'est pas copiée. Inscrivez les heures de ces journées : ${jours.join(', ')}.`,
    );
  }

  async copyHoraires(personneId: string, periode: Periode): Promise<Ft[]> {
    const { start: startPeriod, end: endPeriod } = periode;
    await this.post('copy_horaire', { personneId, startPeriod, endPeriod });
    return this.getAllFtEmploye(personneId, periode);
  }

  /** A call of the timesheets; the user hears of its failure. */
  get<T>(path: string, params: Record<string, string | undefined> = {}): Promise<T> {
    return this.networkManager.ask(`horaires/${path}`, { params });
  }

  post<T>(path: string, data: object): Promise<T> {
    return this.networkManager.ask(`horaires/${path}`, { data });
  }
}

const jours = ({ start, end }: Periode) => ({ dateDebut: writeDate(start), dateFin: writeDate(end) });

function debutDe(date: Date): Date {
  return new Date(new Date(date).setHours(0, 0, 0, 0));
}
function finDe(date: Date): Date {
  return new Date(new Date(date).setHours(23, 59, 59, 999));
}

/** Nothing and nothing are the same. */
export const memeLigne = (a: Combinaison, b: Combinaison): boolean =>
  (a.installation_id || null) === (b.installation_id || null) &&
  (a.fonction_id || null) === (b.fonction_id || null) &&
  (a.horairecode_id || null) === (b.horairecode_id || null);

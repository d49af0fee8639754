import { Injectable, inject } from '@angular/core';
import { codeJour } from '../../../../domain/entities/codes.ts';
import type { Entity } from '../../../../domain/entities/index.ts';
import { takeBack } from '../../../../kit/entities/saves.ts';
import { writeDate } from '../../../../kit/fields/write.ts';
import { config } from '../../../common/config.ts';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { NetworkManager } from '../../../services/networkManager.ts';
import { Security } from '../../../services/security.ts';
import { ReportService } from '../../report/service/reportService.ts';
import {
  type Enfant,
  type EntenteDatee,
  type Inscrit,
  type Jour,
  type Plage,
  getCalendarData,
  midnight,
} from './calendrier.ts';

type Horaire = Entity<'horaire'>;

/** A change of a child's days, from one of them on. */
export interface Modification {
  readonly enfant: Enfant;
  /** Letter of the code; empty: any. */
  readonly code: string;
  readonly jour: Jour<Horaire>;
  /** All days of the child that are loaded; what reaches further is the server's work. */
  readonly jours: readonly Jour<Horaire>[];
  /** Last day, as `YYYY-MM-DD`. */
  readonly fin: string;
  readonly note?: string | null;
  /** Chosen for a day on which no agreement expects the child. */
  readonly mf_id?: string | null;
}

/** By SMS, or on the parents' portal. */
export const typeSondage = { sms: 1, portail: 2 } as const;
export type TypeSondage = (typeof typeSondage)[keyof typeof typeSondage];

/** The planned attendance of the daycare's children, and the surveys that ask their parents for it. */
@Injectable({ providedIn: 'root' })
export class HoraireEnfantService {
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly datacontext = inject(Datacontext);
  private readonly networkManager = inject(NetworkManager);
  private readonly reports = inject(ReportService);
  private readonly security = inject(Security);

  /** The children's schedule periods, the latest first. */
  getHorairePeriode(forceRemote = false): Promise<Entity<'horaire_periode'>[]> {
    return this.datacontext.horaire_periode.getAllEnfant({ forceRemote, order: 'date_fin_periode desc' });
  }

  /** Of the codes that all clients share. */
  getHoraireCodeByCode(code: string): Entity<'horairecode'> | null {
    const predicate = { code, bc_id: -1, type: { in: [2, 3] } };
    return this.datacontext.horairecode.base.getFirstLocal({ predicate });
  }

  getEntentes(
    plage: Plage,
  ): Promise<readonly { readonly personne_id: string; readonly ententes: readonly EntenteDatee[] }[]> {
    return this.ask('ententes', plage);
  }

  getEnfants(plage: Plage): Promise<readonly Enfant[]> {
    return this.ask('horaire_enfants', plage);
  }

  /** Brings what differs from the agreements into the cache, where `getCalendarData` finds it. */
  async getAllHoraireEnfant({ debut, fin }: Plage): Promise<void> {
    const parameters = { personneId: 'enfants', mfId: '', paramDate: debut, paramDateFin: fin };
    await this.datacontext.horaire.base.getAll({ forceRemote: true, predicate: { type: 0 }, parameters });
  }

  getCalendarData(plage: Plage, inscrits: readonly Inscrit[], groupes: ReadonlyMap<string | null, string>) {
    const { horaire, horairecode, installation } = this.datacontext;
    return getCalendarData({
      plage,
      inscrits,
      groupes,
      exceptions: horaire.base.getAllLocalSync().filter(({ type }) => type === 0),
      codes: horairecode.base.getAllLocalSync(),
      installations: new Map(installation.base.getAllLocalSync().map(({ id, nom }) => [id, nom])),
      installationId: this.security.getInstallationId(),
    });
  }

  /**
   * Writes a code on each day on which the child is expected, and on the first one in any case. False: not everything
   * arrived, and the user was told.
   */
  async save(modification: Modification): Promise<boolean> {
    const code = this.getHoraireCodeByCode(modification.code);
    if (!code) return false;
    const { enfant, jour, note } = modification;
    const installationId = this.security.getInstallationId();
    const rows = new Set<Horaire>();
    for (const { date, ententes } of touched(modification)) {
      for (const entente of ententes) {
        if (!entente.code && date !== jour.date) continue;
        const row = entente.horaires[0] ?? this.datacontext.horaire.create(enfant, installationId);
        // One row may hold for two agreements of a day.
        if (rows.has(row)) continue;
        rows.add(row);
        if (!entente.horaires.length) {
          const start_time = midnight(date);
          const end_time = new Date(start_time);
          end_time.setDate(end_time.getDate() + 1);
          Object.assign(row, { start_time, end_time, mod: 1, type: 0 });
        }
        Object.assign(row, {
          horairecode_id: code.id,
          description: note || null,
          mf_id: modification.mf_id ?? entente.mf_id,
          installation_id: modification.mf_id ? installationId : entente.installation_id,
        });
      }
    }
    return (await this.send(rows)) && this.updateRemote('update_horaire', modification, code.id);
  }

  /** Takes away what was planned with a code, or with any, from one day to another. */
  async deleteHoraire(modification: Modification): Promise<boolean> {
    const code = modification.code ? this.getHoraireCodeByCode(modification.code) : null;
    if (modification.code && !code) return false;
    // The editor offers a plain presence as a confirmed one.
    const ids = code?.id === codeJour.confirme ? [code.id, codeJour.presence] : [code?.id];
    const rows = new Set(
      touched(modification)
        .flatMap(({ ententes }) => ententes.flatMap(({ horaires }) => horaires))
        .filter(({ horairecode_id }) => !code || ids.includes(horairecode_id)),
    );
    for (const row of rows) this.datacontext.horaire.base.remove(row);
    return (await this.send(rows)) && this.updateRemote('delete_horaire', modification, code?.id ?? 0);
  }

  /** Closes days of several children, or opens them again; the days are counted from the first one that is shown. */
  async batchUpdate(
    action: 'ferie' | 'supprimerFerie',
    enfantIds: readonly string[],
    { debut, fin }: Plage,
    days: readonly number[],
  ): Promise<void> {
    const [startDate, endDate] = [midnight(debut), midnight(fin)];
    await this.networkManager.http({
      method: 'POST',
      url: `${config.getApiUrl}horaires/batchUpdate`,
      data: { action, enfantIds, startDate, endDate, days },
      timeout: config.defaultTimeout,
    });
  }

  async print(
    { debut, fin }: Plage,
    chosen: {
      readonly groupeId: string;
      readonly filterAlpha: string;
      readonly enfantIds: readonly string[];
    },
  ): Promise<void> {
    const [startDate, endDate] = [midnight(debut), midnight(fin)];
    const installationId = this.security.getInstallationId();
    const params = { installationId, startDate, endDate, ...chosen };
    await this.reports.open({ title: 'Horaire des enfants', report: 'horaireEnfant', params });
  }

  getAllHoraireSondage(forceRemote = true): Promise<Entity<'horaire_sondage'>[]> {
    return this.datacontext.horaire_periode.getAllHoraireSondage({ forceRemote });
  }

  /** The cached surveys, the latest first. */
  getAllHoraireSondageSync(): Entity<'horaire_sondage'>[] {
    return this.datacontext.horaire_periode.getAllHoraireSondageSync();
  }

  /** A new survey, which the next save sends. */
  createSondage(periodeId: number, type: TypeSondage): Entity<'horaire_sondage'> {
    const sondage = this.datacontext.horaire_periode.createSondage(periodeId);
    // Parents answer a message at once: its days of enrolment only have to be there.
    if (type === typeSondage.sms)
      Object.assign(sondage, {
        type,
        debut_inscription: new Date(2012, 0, 1),
        fin_inscription: new Date(2012, 0, 2),
      });
    return sondage;
  }

  /** The next save deletes it. */
  removeSondage(sondage: Entity<'horaire_sondage'>): void {
    this.datacontext.horaire_periode.removeSondage(sondage);
  }

  /** The answers to a survey, each with the parent who gave it. */
  async getHoraireSondageReponse(sondageId: number) {
    const [reponses, parents] = await Promise.all([
      this.datacontext.horaire_periode.getHoraireSondageReponse(sondageId, true),
      this.datacontext.personne.getParentReponseFromHoraireSondage(sondageId),
    ]);
    return reponses.map((reponse) => ({
      reponse,
      parent: parents.find(({ id }) => id === reponse.parent_id) ?? null,
    }));
  }

  /** What is refused is taken back: the editor still has it. */
  private async send(rows: ReadonlySet<Horaire>): Promise<boolean> {
    if (!rows.size) return true;
    let isSaved = false;
    try {
      isSaved = await this.datacontext.save({ only: [...rows] });
    } finally {
      if (!isSaved) takeBack([...rows]);
    }
    return isSaved;
  }

  /** The days after the last one that is loaded. */
  private async updateRemote(
    path: 'update_horaire' | 'delete_horaire',
    { enfant, jours, fin, note }: Modification,
    horairecodeId: number | null,
  ): Promise<boolean> {
    const last = jours.at(-1)!.date;
    if (fin <= last) return true;
    const next = midnight(last);
    next.setDate(next.getDate() + 1);
    const data = {
      installationId: this.security.getInstallationId(),
      personneId: enfant.id,
      paramDateDebut: writeDate(next),
      paramDateFin: fin,
      horairecodeId,
      note: (path === 'update_horaire' && note) || '',
      services: [],
    };
    try {
      await this.networkManager.http({ method: 'POST', url: `${config.getApiUrl}horaires/${path}`, data });
      return true;
    } catch (error) {
      console.error(error);
      await this.confirmDialog.show(
        `L'horaire est modifié jusqu'au ${last}. Les journées suivantes n'ont pas pu l'être : essayez de nouveau.`,
      );
      return false;
    }
  }

  private async ask<T>(path: string, { debut, fin }: Plage): Promise<T> {
    const url = `${config.getApiUrl}horaires/${path}`;
    const installationId = this.security.getInstallationId();
    const params = { installationId, mfId: '', paramDateDebut: debut, paramDateFin: fin };
    return (await this.networkManager.http<T>({ url, params })).data;
  }
}

const touched = ({ jour, jours, fin }: Modification): readonly Jour<Horaire>[] =>
  jours.filter(({ date }) => date >= jour.date && date <= fin);

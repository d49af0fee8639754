import { Injectable, inject } from '@angular/core';
import { codeJour, typeCode, typePersonne, typeSondage } from '#domain/entities/codes';
import type { Entity } from '#domain/entities/index';
import { plusDays } from '#domain/rules/cycle';
import { noteDuJour } from '#domain/rules/notesDuJour';
import { config } from '../../../common/config.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { NetworkManager } from '../../../services/networkManager.ts';
import { Security } from '../../../services/security.ts';
import { ReportService } from '../../report/service/reportService.ts';
import {
  type Enfant,
  type Jour,
  type LigneEnfant,
  type Plage,
  getCalendarData,
  lignesPrevues,
  midnight,
} from './calendrier.ts';
import { EcritureHoraire } from './ecritureHoraire.ts';

type Horaire = Entity<'horaire'>;

/** A change of a child's days, from one of them on. */
interface Modification {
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

export type TypeSondage = (typeof typeSondage)[keyof typeof typeSondage];

/** The planned attendance of the daycare's children, and the surveys that ask their parents for it. */
@Injectable({ providedIn: 'root' })
export class HoraireEnfantService {
  private readonly datacontext = inject(Datacontext);
  private readonly ecriture = inject(EcritureHoraire);
  private readonly networkManager = inject(NetworkManager);
  private readonly reports = inject(ReportService);
  private readonly security = inject(Security);

  /** The children's schedule periods, the latest first. */
  getHorairePeriode(forceRemote = false): Promise<Entity<'horaire_periode'>[]> {
    return this.datacontext.horaire_periode.getAllEnfant({ forceRemote, order: 'date_fin_periode desc' });
  }

  /** Of the codes that all clients share. */
  getHoraireCodeByCode(code: string): Entity<'horairecode'> | null {
    const predicate = { code, bc_id: -1, type: { in: [typeCode.enfant, typeCode.autreEnfant] } };
    return this.datacontext.horairecode.base.getFirstLocal({ predicate });
  }

  /** The children with their days as the agreements have them; what differs comes into the cache meanwhile. */
  async getLignes(plage: Plage, groupes: ReadonlyMap<string | null, string>) {
    const [enfants, ententes] = await Promise.all([
      this.getEnfants(plage),
      this.getEntentes(plage),
      this.getAllHoraireEnfant(plage),
    ]);
    const { installation, personne } = this.datacontext;
    return lignesPrevues({
      plage,
      enfants,
      ententes,
      groupes,
      installations: new Map(installation.base.getAllLocalSync().map(({ id, nom }) => [id, nom])),
      installationId: this.security.getInstallationId(),
      personneOf: (id) => personne.base.getLocalById(id),
    });
  }

  /** The same days with what differs from the agreements, as the cache has it now. */
  getCalendarData(lignes: readonly LigneEnfant<never>[]): readonly LigneEnfant<Horaire>[] {
    const { horaire, horairecode } = this.datacontext;
    const exceptions = horaire.base.getAllLocalSync().filter(({ type }) => type === 0);
    return getCalendarData(lignes, exceptions, horairecode.base.getAllLocalSync());
  }

  private getEntentes(plage: Plage): Promise<Parameters<typeof lignesPrevues>[0]['ententes']> {
    return this.ask('ententes', plage);
  }

  private getEnfants(plage: Plage): Promise<readonly Enfant[]> {
    return this.ask('horaire_enfants', plage);
  }

  /**
   * What differs from the agreements on these days, for everybody or the children of a group. Today's rows of all others
   * stay for attendance.
   */
  async getAllHoraireEnfant(
    { debut, fin }: Plage,
    mfId = '',
    enfants?: readonly Pick<Enfant, 'id'>[],
  ): Promise<void> {
    await this.datacontext.horaire.base.getAll({
      forceRemote: true,
      predicate: { type: 0 },
      parameters: { personneId: 'enfants', mfId, paramDate: debut, paramDateFin: fin },
      covers: {
        personne: { personne_type_id: typePersonne.enfant },
        personne_id: enfants && { in: enfants.map(({ id }) => id) },
        start_time: { ge: midnight(debut), lt: plusDays(midnight(fin), 1) },
      },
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
    const vue = jour.ententes[0]?.noteCPE ?? null;
    const rows = new Set<Horaire>();
    for (const { date, ententes } of touched(modification)) {
      for (const entente of ententes) {
        if (!entente.code && date !== jour.date) continue;
        const known = entente.horaires[0];
        // One row may hold for two agreements of a day.
        if (known && rows.has(known)) continue;
        rows.add(
          this.ecriture.write(known, enfant, date, {
            horairecode_id: code.id,
            description: noteDuJour(known?.description, vue, note ?? null),
            mf_id: modification.mf_id ?? entente.mf_id,
            installation_id: modification.mf_id ? installationId : entente.installation_id,
          }),
        );
      }
    }
    return (
      (await this.ecriture.send(rows)) && this.updateRemote('horaires/update_horaire', modification, code.id)
    );
  }

  /** Takes away what was planned with a code, or with any, from one day to another. */
  async deleteHoraire(modification: Modification): Promise<boolean> {
    const code = modification.code ? this.getHoraireCodeByCode(modification.code) : null;
    if (modification.code && !code) return false;
    const rows = new Set(
      touched(modification)
        .flatMap(({ ententes }) => ententes.flatMap(({ horaires }) => horaires))
        .filter(holds(code)),
    );
    return (
      (await this.ecriture.remove(rows)) &&
      this.updateRemote('horaires/delete_horaire', modification, code?.id ?? 0)
    );
  }

  /** Closes days of several children, or opens them again; the days are counted from the first one that is shown. */
  async batchUpdate(
    action: 'ferie' | 'supprimerFerie',
    enfantIds: readonly string[],
    { debut, fin }: Plage,
    days: readonly number[],
  ): Promise<void> {
    const [startDate, endDate] = [midnight(debut), midnight(fin)];
    await this.networkManager.ask('horaires/batchUpdate', {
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

  private updateRemote(
    path: 'horaires/update_horaire' | 'horaires/delete_horaire',
    { enfant, jour, jours, fin, note }: Modification,
    horairecodeId: number | null,
  ): Promise<boolean> {
    const dernier = jours.at(-1)!.date;
    const vu = jour.ententes[0];
    const former = { note: vu?.noteCPE ?? null, horairecodeId: vu?.horairecode?.id ?? null };
    return this.ecriture.updateRemote(path, {
      enfant,
      dernier,
      fin,
      note,
      horairecodeId,
      former,
      services: [],
    });
  }

  private ask<T>(path: string, { debut, fin }: Plage): Promise<T> {
    const installationId = this.security.getInstallationId();
    const params = { installationId, mfId: '', paramDateDebut: debut, paramDateFin: fin };
    return this.networkManager.ask(`horaires/${path}`, { params });
  }
}

/** What was planned with a code, or with any. The editors offer a plain presence as a confirmed one. */
export const holds =
  (code: Pick<Entity<'horairecode'>, 'id'> | null | undefined) =>
  ({ horairecode_id: id }: Pick<Horaire, 'horairecode_id'>): boolean =>
    !code || id === code.id || (code.id === codeJour.confirme && id === codeJour.presence);

const touched = ({ jour, jours, fin }: Modification): readonly Jour<Horaire>[] =>
  jours.filter(({ date }) => date >= jour.date && date <= fin);

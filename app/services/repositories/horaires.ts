import { inject } from '@angular/core';
import { EntityQuery } from 'breeze-client';
import { planifieDans } from '#domain/entities/codes';
import type { Entity, StoredOf } from '#domain/entities/index';
import { plusDays } from '#domain/rules/cycle';
import { expandPeriodes } from '#domain/rules/modeles';
import { follow } from '#kit/entities/live';
import { timeNow } from '#kit/timing/clock';
import { wireText } from '#kit/timing/wire';
import { NetworkManager } from '../networkManager.ts';
import { AbstractRepository } from './abstract.ts';

type Horaire = Entity<'horaire'>;
type JourModele = Entity<'horaire_base_modele'>;

/** A planned day as the server computes it, from the rows and the models alike. */
interface HoraireCalc {
  /** None for a shift that a model gives. */
  readonly id: number | null;
  readonly horairecode_id: number | null;
  readonly horairecode_desc: string | null;
  readonly horairecode_color: string | null;
  readonly horairecode_font_color: string | null;
  readonly installation_nom: string | null;
  readonly groupe_nom: string | null;
  readonly debut: string | null;
  readonly fin: string | null;
  readonly description: string | null;
  readonly note_employe: string | null;
}
export interface JourCalc {
  /** Midnight, local and without a zone. */
  readonly date: string;
  readonly horaires: readonly HoraireCalc[];
}
export interface JourEnfantCalc extends JourCalc {
  readonly entente: { readonly has_entente: boolean };
  /** `YYYY-MM-DD` */
  readonly dateVariable: string;
}
/** A row that a batch change may take along. */
export type HorairePeriodeCalc = Pick<
  HoraireCalc,
  'id' | 'horairecode_id' | 'horairecode_color' | 'horairecode_font_color' | 'debut' | 'fin' | 'description'
> & {
  readonly start_time: string;
  readonly personne_id: string | null;
  readonly personne_nom: string | null;
  readonly horairecode_code: string | null;
  readonly installation_id: number | null;
  readonly installation_nom: string | null;
  readonly mf_id: string | null;
  readonly groupe_nom: string | null;
  readonly fonction_id: number | null;
  readonly fonction_desc: string | null;
};

interface Range {
  readonly personneId?: string | null;
  readonly debut: Date;
  readonly fin: Date;
}
type Parameters = Readonly<Record<string, string | number | boolean | Date | null | undefined>>;

/** New planned days from forms and models, changes of many at once, and schedules computed by the server. */
export class HorairesRepository {
  private readonly networkManager = inject(NetworkManager);
  readonly base = new AbstractRepository('horaire');
  private readonly periodes = new AbstractRepository('horaire_periode');
  private readonly batches = new AbstractRepository('batch');
  private readonly batchDetails = new AbstractRepository('batch_detail');
  private readonly params = new AbstractRepository('liste_rappel_param');

  /** A query of planned days, for a condition of one's own; the entity manager runs it. */
  getHoraireQuery(): EntityQuery {
    return EntityQuery.from('horaire').using(this.base.manager);
  }

  /** A shift of an employee, or of nobody yet; without a day it begins now. */
  create({
    periode,
    day = new Date(timeNow()),
    ...values
  }: Pick<StoredOf<'horaire'>, 'debut' | 'fin' | 'installation_id' | 'horairecode_id'> & {
    readonly personne_id?: string | null;
    readonly day?: Date;
    readonly periode: Pick<Entity<'horaire_periode'>, 'id' | 'bc_id'>;
  }): Horaire {
    return this.createDay(day, {
      ...values,
      horaire_periode_id: periode.id,
      bc_id: periode.bc_id,
    });
  }

  /** What is different on a child's day; the notes are the centre's and the parent's. */
  createHoraireEnfant(
    values: Pick<
      StoredOf<'horaire'>,
      'personne_id' | 'start_time' | 'horairecode_id' | 'description' | 'note_employe'
    >,
  ): Horaire {
    return this.base.create({ ...values, type: 0, mod: planifieDans.dossier });
  }

  /** The row that takes the place of a model's shift on its day. */
  createFromModel({
    horaire: { start_time, horaire_base_modele: jour },
    horaire_base: modele,
  }: {
    readonly horaire: { readonly start_time: Date; readonly horaire_base_modele: JourModele };
    readonly horaire_base: Entity<'horaire_base'>;
  }): Horaire {
    const { personne_id, horairecode_id, mf_id, debut, fin, installation_id, fonction_id } = jour;
    return this.createDay(new Date(new Date(start_time).setHours(0, 0, 0, 0)), {
      personne_id,
      horairecode_id,
      mf_id,
      debut,
      fin,
      installation_id,
      fonction_id,
      pause: jour.pause_non_remu,
      horaire_base_id: modele.id,
      horaire_periode_id: modele.horaire_periode_id,
      bc_id: modele.horaire_periode?.bc_id ?? modele.bc_id,
    });
  }

  /** Groups the rows of one change. */
  createBatch(): Entity<'batch'> {
    return this.batches.create();
  }

  createBatchInt({ id: batch_id }: Entity<'batch'>, int_value: number): Entity<'batch_detail'> {
    return this.batchDetails.create({ batch_id, int_value });
  }

  /** The client's settings of schedules and timesheets. */
  async getParam(forceRemote = false, inBackground = false): Promise<Entity<'liste_rappel_param'> | null> {
    const [param] = await this.params.getAll({ forceRemote, inBackground });
    return param ?? null;
  }

  /** Periods of two weeks, as they are counted without parameters. */
  createParam(): Entity<'liste_rappel_param'> {
    return this.params.create({ pay_week: 2, type_ft_employe: 0 });
  }

  /** What the cached models of some periods plan in an installation, with a place for every day of the range. */
  getAllLocalByPeriode(
    periodes: number | readonly Pick<Entity<'horaire_periode'>, 'id'>[],
    range: { readonly start: Date; readonly end: Date; readonly installation_id: number | null },
  ) {
    follow('horaire_base');
    follow('horaire_base_modele');
    const ids = typeof periodes === 'number' ? [periodes] : periodes.map(({ id }) => id!);
    const cached = ids.map((id) => this.periodes.getLocalById(id)).filter((periode) => periode !== null);
    return expandPeriodes<JourModele, Entity<'horaire_base'>>(cached, range);
  }

  /** Writes the given values into every row of a saved batch, or fails with the server's reason; `updatePersonne` without a person frees the rows. */
  updateHoraireBatch(
    batchId: number,
    values: Partial<
      Pick<Horaire, 'debut' | 'fin' | 'description'> & {
        readonly horaireCodeId: number | null;
        readonly installationId: number | null;
        readonly mfId: string | null;
        readonly fonctionId: number | null;
        readonly personneId: string | null;
        readonly updatePersonne: boolean;
        /** Names of these values that are to be emptied, joined by commas. */
        readonly vider: string;
      }
    >,
  ): Promise<unknown> {
    return this.send('update_batch', { batchId, ...values }, 120_000);
  }

  /** Deletes every row of a saved batch, or fails with the server's reason. */
  deleteHoraireBatch(batchId: number): Promise<unknown> {
    return this.send('update_batch', { batchId, delete: true }, 120_000);
  }

  /** An employee's days. */
  getAllHoraireCalc({ personneId, debut, fin }: Range, modele = false): Promise<JourCalc[] | null> {
    return this.ask('horaires', { personneId, dateDebut: debut, dateFin: fin, modele });
  }

  /** The rows of a person, or of nobody, that a change of one of them may take along. */
  getAllHorairePeriodeCalc(
    { personneId, debut, fin }: Range,
    horairePeriodeId: number,
    horaireId: number,
  ): Promise<HorairePeriodeCalc[] | null> {
    return this.ask('horaires', { personneId, dateDebut: debut, dateFin: fin, horairePeriodeId, horaireId });
  }

  /** A child's days, with what the agreements expect. */
  async getAllHoraireEnfantCalc(
    { personneId, debut, fin }: Range,
    modele = true,
  ): Promise<JourEnfantCalc[] | null> {
    const days = await this.ask<JourEnfantCalc[]>('enfants', {
      personneId,
      dateDebut: debut,
      dateFin: fin,
      modele,
    });
    return days?.map((day) => ({ ...day, dateVariable: day.date.slice(0, 10) })) ?? null;
  }

  /** The codes that a child's calendar shows. */
  getAllHorairecodeEnfant(): Promise<
    Pick<Entity<'horairecode'>, 'id' | 'code' | 'description' | 'color' | 'font_color'>[] | null
  > {
    return this.ask('horairecode_enfant', {});
  }

  private createDay(start_time: Date, values: Partial<StoredOf<'horaire'>>): Horaire {
    const end_time = plusDays(start_time, 1);
    return this.base.create({ ...values, start_time, end_time, type: 0, mod: planifieDans.horaireEmployes });
  }

  /** Nothing when the call fails in the end: whoever asks tells the user. */
  private ask<T>(path: string, parameters: Parameters): Promise<T | null> {
    return this.send<T>(path, parameters, 60_000).catch(() => null);
  }

  private send<T>(path: string, parameters: Parameters, timeout: number): Promise<T> {
    const params = Object.fromEntries(
      Object.entries(parameters).map(([name, value]) => [
        name,
        // Days, and hours as the clock of the house shows them.
        value instanceof Date ? wireText(value, true) : value,
      ]),
    );
    return this.networkManager.ask<T>(`horaires/${path}`, { params, timeout });
  }
}

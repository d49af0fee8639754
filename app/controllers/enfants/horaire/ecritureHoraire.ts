import { Injectable, inject } from '@angular/core';
import { planifieDans } from '#domain/entities/codes';
import type { Entity, StoredOf } from '#domain/entities/index';
import { writeDate } from '#kit/fields/write';
import { config } from '../../../common/config.ts';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { tellFailure, whyFailed } from '../../../services/failure.ts';
import { NetworkManager } from '../../../services/networkManager.ts';
import { reasonOf } from '../../../services/networkRules.ts';
import { Security } from '../../../services/security.ts';
import { midnight } from './calendrier.ts';

type Horaire = Entity<'horaire'>;
type Chemin = `horaires${'' | 'Ecole'}/${'update' | 'delete'}_horaire`;

/** The same change on all days of a range. */
interface Changement {
  readonly enfant: { readonly id: string };
  readonly debut: string;
  readonly fin: string;
  readonly note?: string | null;
  /** 0: any code. */
  readonly horairecodeId: number | null;
  readonly services: readonly (number | null)[];
  /** What the editor showed: whatever else stands on these days is somebody's own, and is told. */
  readonly former: { readonly note: string | null; readonly horairecodeId: number | null };
}

/** Days on which a child's schedule differs from her agreement, on their way to the server. */
@Injectable({ providedIn: 'root' })
export class EcritureHoraire {
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly datacontext = inject(Datacontext);
  private readonly networkManager = inject(NetworkManager);
  private readonly security = inject(Security);

  /** Writes onto the row of a day, or onto a new one. `known` is what the editor found when it was opened. */
  write(
    known: Horaire | undefined,
    enfant: { readonly id: string; readonly bc_id: number | null; readonly mf_id: string | null },
    date: string,
    values: Partial<StoredOf<'horaire'>>,
  ): Horaire {
    const start_time = midnight(date);
    const row = known ?? this.written(enfant, start_time, values);
    if (row) return Object.assign(row, values);
    const end_time = new Date(start_time);
    end_time.setDate(end_time.getDate() + 1);
    const added = this.datacontext.horaire.create(enfant, this.security.getInstallationId());
    return Object.assign(added, {
      start_time,
      end_time,
      mod: planifieDans.horaireEnfants,
      type: 0,
      ...values,
    });
  }

  /** From a first try, after which the days beyond those that are loaded were refused. */
  private written(
    { id }: { readonly id: string },
    start_time: Date,
    { service_id = null, mf_id, installation_id }: Partial<StoredOf<'horaire'>>,
  ): Horaire | undefined {
    return this.datacontext.horaire.base
      .getAllLocalSync({ predicate: { type: 0, personne_id: id, start_time } })
      .find(
        (row) =>
          row.service_id === service_id &&
          (mf_id === undefined || row.mf_id === mf_id) &&
          (installation_id === undefined || row.installation_id === installation_id),
      );
  }

  /** Saves these rows alone. What is refused is taken back: the editor still has it. */
  async send(rows: Iterable<Horaire>): Promise<boolean> {
    const only = [...rows];
    if (!only.length) return true;
    return this.datacontext.saveOrGiveUp(only);
  }

  remove(rows: Iterable<Horaire>): Promise<boolean> {
    const { base } = this.datacontext.horaire;
    const gone = [...rows].filter(({ id }) => base.getLocalById(id!));
    for (const row of gone) base.remove(row);
    return this.send(gone);
  }

  /** Has the server change the days after the last one that is loaded; the user is told when it does not. */
  async updateRemote(
    path: Chemin,
    { dernier, ...change }: Omit<Changement, 'debut'> & { readonly dernier: string },
  ): Promise<boolean> {
    if (change.fin <= dernier) return true;
    const next = midnight(dernier);
    next.setDate(next.getDate() + 1);
    try {
      await this.post(path, { ...change, debut: writeDate(next) });
      return true;
    } catch (error) {
      const what = `L'horaire est modifié jusqu'au ${dernier}. Les journées suivantes n'ont pas pu l'être`;
      await tellFailure(this.confirmDialog, what, error);
      return false;
    }
  }

  /** Has the server change days, with what was recorded on those that are over; the user is told why it does not. */
  async change(path: Chemin, change: Changement): Promise<boolean> {
    try {
      await this.post(path, change);
      return true;
    } catch (error) {
      console.error(error);
      await this.confirmDialog.show(reasonOf(error) ?? whyFailed("L'horaire n'a pas pu être modifié"));
      return false;
    }
  }

  private post(path: Chemin, { enfant, debut, fin, note, horairecodeId, services, former }: Changement) {
    return this.networkManager.http({
      method: 'POST',
      url: `${config.getApiUrl}${path}`,
      data: {
        installationId: this.security.getInstallationId(),
        personneId: enfant.id,
        paramDateDebut: debut,
        paramDateFin: fin,
        horairecodeId,
        note: (path.endsWith('update_horaire') && note) || '',
        services,
        former,
      },
    });
  }
}

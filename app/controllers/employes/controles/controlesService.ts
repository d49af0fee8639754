import { Injectable, inject } from '@angular/core';
import { readDate } from '#kit/fields/read';
import { writeDate } from '#kit/fields/write';
import { config } from '../../../common/config.ts';
import { NetworkManager, type NetworkRequest } from '../../../services/networkManager.ts';
import type { Listed } from '../service/dossierEvenements.ts';

/** What every employee renews: first-aid certificates, and checks that nothing keeps her from working with children. */
export type ControleKind = 'secourismes' | 'empechements';

export interface Controle {
  readonly id: number;
  readonly personneId: string;
  readonly completeName: string;
  /** `YYYY-MM-DD…` */
  readonly dueDate: string | null;
  readonly note: string | null;
  /** How near the due date is. */
  readonly rappelStatut: number;
  /** Of impediment checks alone. */
  readonly statutId?: number | null;
  readonly fonctionsId: readonly number[];
}

const paths = {
  secourismes: { list: 'getSecourismes', one: 'getSecourisme', update: 'updateSecourisme' },
  empechements: { list: 'getEmpechements', one: 'getEmpechement', update: 'updateEmpechements' },
};

/** First-aid certificates and impediment checks, which the server keeps for every employee. */
@Injectable({ providedIn: 'root' })
export class ControlesService {
  private readonly networkManager = inject(NetworkManager);

  /** Job functions. */
  getAllFonctions(): Promise<readonly Listed[]> {
    return this.ask({ url: 'employees/getAllFonctions' });
  }

  /** -1: of all installations. */
  getAll(kind: ControleKind, installationId: number): Promise<readonly Controle[]> {
    return this.post(`${kind}/${paths[kind].list}`, { installationId });
  }

  ofPerson(kind: ControleKind, personneId: string): Promise<Controle> {
    return this.post(`${kind}/${paths[kind].one}`, { personneId });
  }

  async update(
    kind: ControleKind,
    { id, dueDate, note, statut }: { id: number; dueDate: Date | null; note: string; statut: number | null },
  ): Promise<void> {
    // The server wants minutes behind the day.
    const due = dueDate ? `${writeDate(dueDate).replaceAll('-', '')}0000` : '';
    const data = { id, dueDate: due, note, ...(kind === 'empechements' && { statut }) };
    await this.post(`${kind}/${paths[kind].update}`, data);
  }

  /** In a dialog; lists leave the first one empty. */
  statutOptions = (): Listed[] => [
    { id: 0, description: 'Aucun' },
    { id: 1, description: 'Reçu' },
    { id: 11, description: 'En cours' },
    { id: 18, description: 'Complété' },
  ];

  getStatutDescription(statutId: number | null | undefined): string {
    return (statutId && this.statutOptions().find(({ id }) => id === statutId)?.description) || '';
  }

  private post<T>(url: string, data: object): Promise<T> {
    return this.ask({ method: 'POST', url, data });
  }

  private async ask<T>({ url, ...request }: NetworkRequest): Promise<T> {
    return (await this.networkManager.http<T>({ ...request, url: config.getApiUrl + url })).data;
  }
}

export const jourOf = (date: string | null | undefined): Date | null =>
  (date && readDate(date.slice(0, 10))) || null;

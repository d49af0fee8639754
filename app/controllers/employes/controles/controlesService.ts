import { Injectable, inject } from '@angular/core';
import { readDate } from '#kit/fields/read';
import { writeDate } from '#kit/fields/write';
import { Conflicts } from '../../../services/conflicts/conflicts.ts';
import { NetworkManager } from '../../../services/networkManager.ts';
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

export const longestNote = 100;

const paths = {
  secourismes: { list: 'getSecourismes', one: 'getSecourisme', update: 'updateSecourisme' },
  empechements: { list: 'getEmpechements', one: 'getEmpechement', update: 'updateEmpechements' },
};

/** First-aid certificates and impediment checks, which the server keeps for every employee. */
@Injectable({ providedIn: 'root' })
export class ControlesService {
  private readonly conflicts = inject(Conflicts);
  private readonly networkManager = inject(NetworkManager);

  /** Job functions. */
  getAllFonctions(): Promise<readonly Listed[]> {
    return this.networkManager.ask('employees/getAllFonctions');
  }

  /** -1: of all installations. */
  getAll(kind: ControleKind, installationId: number): Promise<readonly Controle[]> {
    return this.networkManager.ask(`${kind}/${paths[kind].list}`, { data: { installationId } });
  }

  ofPerson(kind: ControleKind, personneId: string): Promise<Controle> {
    return this.networkManager.ask(`${kind}/${paths[kind].one}`, { data: { personneId } });
  }

  /** `former`: the record as its writer found it. False: she goes back to it. */
  update(
    kind: ControleKind,
    former: Controle,
    { dueDate, note, statut }: { dueDate: Date | null; note: string; statut: number | null },
  ): Promise<boolean> {
    const dataOf = (due: Date | null, note: string | null, statut: number | null | undefined) => ({
      // The server wants minutes behind the day.
      dueDate: due ? `${writeDate(due).replaceAll('-', '')}0000` : '',
      note,
      ...(kind === 'empechements' && { statut }),
    });
    return this.conflicts.sent(
      { id: former.id, ...dataOf(dueDate, note, statut) },
      dataOf(jourOf(former.dueDate), former.note, former.statutId),
      (data) => this.networkManager.ask(`${kind}/${paths[kind].update}`, { data }),
      {
        dueDate: (due: string) => due.replace(/^(\d{4})(\d\d)(\d\d).*/, '$1-$2-$3'),
        statut: (id: number) => this.getStatutDescription(id),
        note: longestNote,
      },
    );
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
}

export const jourOf = (date: string | null | undefined): Date | null =>
  (date && readDate(date.slice(0, 10))) || null;

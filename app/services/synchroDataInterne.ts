import { Injectable, inject } from '@angular/core';
import { Questions } from './questions.ts';

/** `norvise`: the communication notebook; `app`: the parents' digital journal. */
export type Destination = 'norvise' | 'app';

export interface DestinationExport {
  readonly id: number;
  readonly name: string;
  /** For the dialog that lets one choose. */
  readonly description: string;
}

/** One sending. */
export interface Envoi {
  readonly id: number;
  /** The person or record that was sent. */
  readonly nom: string;
  readonly date: string;
  /** The kind of data; `Photo` is a picture. */
  readonly type: string;
  readonly statut: string;
  /** There are details of what went wrong. */
  readonly error: boolean;
  /** What was sent can be shown. */
  readonly data: boolean;
}

/** Exports to the maker's other applications. They run by themselves whenever something changes. */
@Injectable({ providedIn: 'root' })
export class SynchroDataInterne {
  private readonly questions = inject(Questions);

  active(type: Destination | 'all'): Promise<boolean> {
    return this.questions.isTrue('sdi/active', { type });
  }

  /** Sends everything again, changed or not. */
  force(type: Destination, data: 'children' | 'users'): Promise<boolean> {
    return this.questions.do('sdi/force', { type, data });
  }

  activate(type: Destination): Promise<boolean> {
    return this.questions.isDone('sdi/activate', { type });
  }

  deactivate(type: Destination): Promise<boolean> {
    return this.questions.isDone('sdi/deactivate', { type });
  }

  /** False without an answer: an empty list says that nothing is exported. */
  async destinations(): Promise<readonly DestinationExport[] | false> {
    const list = await this.questions.answer<Omit<DestinationExport, 'description'>[]>('sdi/destinations');
    return list && list.map((one) => ({ ...one, description: one.name }));
  }

  /** What was sent to a destination. */
  list(id: number): Promise<readonly Envoi[] | false> {
    return this.questions.answer('sdi/sdi', { params: { id } });
  }

  /** The data of a sending, as a JSON text. */
  data(id: number): Promise<string | false> {
    return this.questions.answer('sdi/data', { params: { id } });
  }

  /** What went wrong, one message a line. */
  status(id: number, destId: number): Promise<string | false> {
    return this.questions.answer('sdi/status', { params: { id, destId } });
  }
}

import { Injectable, inject } from '@angular/core';
import { Questions } from './questions.ts';

/** `norvise`: the communication notebook; `app`: the parents' digital journal. */
export type Destination = 'norvise' | 'app';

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
}

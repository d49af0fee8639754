import { Injectable, inject } from '@angular/core';
import { Questions } from './questions.ts';

/** What goes between the client's data and the systems outside: accounting software, doors. */
@Injectable({ providedIn: 'root' })
export class SynchroService {
  private readonly questions = inject(Questions);

  /** The client's people come from its accounting software: here they are only read. */
  isSynchro(): Promise<boolean> {
    return this.questions.isTrue('synchro/isSynchro');
  }
}

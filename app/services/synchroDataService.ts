import { Injectable, inject } from '@angular/core';
import { Questions } from './questions.ts';

/** The data link with the client's accounting software. */
@Injectable({ providedIn: 'root' })
export class SynchroDataService {
  private readonly questions = inject(Questions);

  isActive(): Promise<boolean> {
    return this.questions.isTrue('synchro/data/isActive');
  }
}

import { Injectable, inject } from '@angular/core';
import { Questions } from './questions.ts';

/** La Place 0-5, the provincial waiting list. */
@Injectable({ providedIn: 'root' })
export class Place05Service {
  private readonly questions = inject(Questions);

  /** The client's account there is linked. */
  isActive(): Promise<boolean> {
    return this.questions.isTrue('synchro/place05/isActive');
  }
}

import { Injectable, inject } from '@angular/core';
import { Questions } from './questions.ts';

/** PerfoCPE, which analyses how a centre or an office does, and reads its data for that. */
@Injectable({ providedIn: 'root' })
export class PerfoStrategique {
  private readonly questions = inject(Questions);

  isActive(): Promise<boolean> {
    return this.questions.isTrue('perfoStrategique/isActive');
  }

  activate(): Promise<boolean> {
    return this.questions.isDone('perfoStrategique/activate');
  }

  deactivate(): Promise<boolean> {
    return this.questions.isDone('perfoStrategique/deactivate');
  }
}

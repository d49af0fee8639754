import { Injectable, inject } from '@angular/core';
import { Questions } from './questions.ts';

/** The payroll service Employeur D. */
@Injectable({ providedIn: 'root' })
export class EmployeurDService {
  private readonly questions = inject(Questions);

  /** Whether the client hands its payroll to it. */
  isActive(): Promise<boolean> {
    return this.questions.isTrue('employeurd/isActive');
  }
}

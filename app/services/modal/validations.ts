import { Component, type Signal, computed, inject } from '@angular/core';
import { toTime } from '#kit/fields/write';
import { unbroken } from '#kit/text/unbroken';
import { ModalFrame } from '../../common/modal/frame.ts';
import { Modal } from '../../common/modal/modal.ts';
import type { ValidationErrorRow } from '../saving.ts';

/** What must be corrected before the changes can be saved. */
@Component({
  selector: 'app-validations',
  templateUrl: './validations.html',
  styleUrl: './validations.scss',
  imports: [ModalFrame],
})
export class Validations {
  readonly modal = inject<Modal<Signal<readonly ValidationErrorRow[]>, void>>(Modal);
  protected readonly rows = computed(() =>
    this.modal.params().map((row) => ({
      ...row,
      errorMessage: unbroken(row.errorMessage),
      value: shown(row.value),
    })),
  );
  /** Some refusals are about no field. */
  protected readonly hasLabels = computed(() => this.rows().some(({ propertyLabel }) => propertyLabel));
  protected readonly hasValues = computed(() => this.rows().some(({ value }) => value));
}

/** Dates as 2026-03-05, the Swedish way. */
function shown(value: unknown): string {
  if (value instanceof Date) return value.toLocaleDateString('sv');
  const text = String(value ?? '');
  return /^PT\d/.test(text) ? toTime(text) : text;
}

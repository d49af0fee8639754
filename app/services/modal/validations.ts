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

/** Letters by which everybody knows what she wrote. A whole note, with its pictures, would push the message out of sight. */
const enough = 200;

/** Dates as 2026-03-05, the Swedish way. */
function shown(value: unknown): string {
  if (value instanceof Date) return value.toLocaleDateString('sv');
  const text = String(value ?? '');
  if (/^PT\d/.test(text)) return toTime(text);
  return text.length > enough ? `${text.slice(0, enough)}…` : text;
}

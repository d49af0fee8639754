import { Directive, computed, forwardRef, input } from '@angular/core';
import type { Entity } from 'breeze-client';
import { FieldProblems } from '../fields/base.ts';
import { trackEntity } from './tracked.ts';

/** `<app-field … [(value)]="enfant.nom" [problemsOf]="[enfant, 'nom']" />`: the field says what validation finds wrong. */
@Directive({
  selector: '[problemsOf]',
  providers: [{ provide: FieldProblems, useExisting: forwardRef(() => ProblemsOf) }],
})
export class ProblemsOf<E extends object> implements FieldProblems {
  readonly problemsOf = input.required<readonly [entity: E, field: keyof E & string]>();

  readonly problems = computed(() => {
    const [row, field] = this.problemsOf();
    const entity = row as unknown as Entity;
    trackEntity(entity);
    return entity.entityAspect.getValidationErrors(field).map(({ errorMessage }) => errorMessage);
  });
}

/** Checks those of the fields again that hold something: what is wrong with them may depend on one another. */
export function recheck<E extends object>(row: E, fields: readonly (keyof E & string)[]): void {
  for (const field of fields.filter((field) => row[field] != null))
    (row as unknown as Entity).entityAspect.validateProperty(field);
}

import { Directive, TemplateRef, inject } from '@angular/core';

export interface FilterContext {
  /** Ends the dialog in which the choices stand, if there is one. */
  readonly $implicit: () => void;
}

/** The choices of a filter, wherever they are shown. */
@Directive({ selector: '[filterContent]' })
export class FilterContent {
  readonly template = inject<TemplateRef<FilterContext>>(TemplateRef);

  static ngTemplateContextGuard(_: FilterContent, context: unknown): context is FilterContext {
    return !!context;
  }
}

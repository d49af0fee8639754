import { Directive, computed, inject, input } from '@angular/core';
import { DomSanitizer } from '@angular/platform-browser';
import { type Text, lines } from './markup.ts';

/** `<p [markup]="message()"></p>`: shows a text with its line breaks, or markup. */
@Directive({ selector: '[markup]', host: { '[innerHTML]': 'content()' } })
export class ShowMarkup {
  readonly markup = input.required<Text | null | undefined>();
  private readonly sanitizer = inject(DomSanitizer);
  protected readonly content = computed(() =>
    this.sanitizer.bypassSecurityTrustHtml(lines(this.markup() ?? '').markup),
  );
}

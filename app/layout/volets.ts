import {
  Component,
  ElementRef,
  afterRenderEffect,
  computed,
  contentChildren,
  forwardRef,
  inject,
  input,
  model,
} from '@angular/core';
import { media } from '#kit/media/media';

/**
 * Settings in sections: a wide window lists them beside the chosen one, a narrow one shows them all, one after another.
 *
 *     <app-volets [(chosen)]="section">
 *       <app-volet name="meteo" title="Météo">…</app-volet>
 */
@Component({
  selector: 'app-volets',
  template: `
    @if (isWide() && volets().length > 1) {
      <nav aria-label="Sections">
        @for (volet of volets(); track volet) {
          <button
            type="button"
            [attr.aria-current]="volet === current() || null"
            (click)="chosen.set(volet.name())"
          >
            {{ volet.title() }}
          </button>
        }
      </nav>
    }
    <div><ng-content /></div>
  `,
  styleUrl: './volets.scss',
})
export class Volets {
  readonly isWide = media('(min-width: 992px)');
  /** Name of the section that a wide window shows; the first one without it. */
  readonly chosen = model<string | null>(null);
  protected readonly volets = contentChildren<Volet>(forwardRef(() => Volet));
  readonly current = computed(
    () => this.volets().find((volet) => volet.name() === this.chosen()) ?? this.volets()[0],
  );

  constructor() {
    // An address may name a section.
    afterRenderEffect(() => {
      if (!this.isWide() && this.chosen()) this.current()?.element.scrollIntoView();
    });
  }
}

/** One section: its heading and a card. */
@Component({
  selector: 'app-volet',
  template: `
    <h2>{{ title() }}</h2>
    <ng-content />
  `,
  styles: `
    :host {
      display: grid;
      grid-template-columns: minmax(0, 1fr);
      gap: 12px;
      padding: 16px;
      border: 1px solid var(--app-line);
      border-radius: var(--app-radius);
      background: var(--mat-sys-surface);
    }
    :host([hidden]) {
      display: none;
    }
    h2 {
      margin: 0;
      font: var(--mat-sys-title-medium);
    }
  `,
  host: { '[hidden]': 'isHidden()' },
})
export class Volet {
  private readonly volets = inject(Volets);
  readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly name = input.required<string>();
  readonly title = input.required<string>();
  protected readonly isHidden = computed(() => this.volets.isWide() && this.volets.current() !== this);
}

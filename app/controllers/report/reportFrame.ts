import { Component, computed, inject, input, resource } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { DomSanitizer } from '@angular/platform-browser';
import { Dots } from '../../../kit/loading/dots.ts';

const schemes = ['http:', 'https:', 'blob:'];

/** The address, when a frame may open it: a script in an address would run as this application. */
export function frameAddress(address: string): string | null {
  const url = address ? URL.parse(address, location.href) : null;
  return url && schemes.includes(url.protocol) ? url.href : null;
}

/** A document in a frame, from the moment when it is asked for. */
@Component({
  selector: 'app-report-frame',
  template: `
    @if (report.isLoading()) {
      <div class="notice" role="status"><app-dots /> Chargement...</div>
    } @else if (address(); as address) {
      <iframe [src]="address" [title]="title()"></iframe>
    } @else {
      <div class="notice" role="alert">
        <p>Ce rapport n'a pas pu être affiché.</p>
        <button matButton="filled" type="button" (click)="report.reload()">Réessayer</button>
      </div>
    }
  `,
  styles: `
    :host {
      display: block;
      height: 100%;
    }
    iframe {
      display: block;
      width: 100%;
      height: 100%;
      border: 0;
      background: transparent;
    }
  `,
  imports: [Dots, MatButton],
})
export class ReportFrame {
  private readonly sanitizer = inject(DomSanitizer);
  readonly title = input.required<string>();
  /** Asks for the document and gives its address; an empty one stands for a failure. */
  readonly find = input.required<() => Promise<string>>();

  protected readonly report = resource({ params: () => this.find(), loader: ({ params: find }) => find() });
  protected readonly address = computed(() => {
    const address = this.report.hasValue() ? frameAddress(this.report.value()) : null;
    return address && this.sanitizer.bypassSecurityTrustResourceUrl(address);
  });
}

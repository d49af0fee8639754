import { Component, computed, inject, input, resource } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { DomSanitizer } from '@angular/platform-browser';
import { currentDevice } from '#bridge/device';
import { Dots } from '#kit/loading/dots';
import { Common } from '../../common/common.ts';
import { once } from '../../layout/once.ts';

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
    } @else if (address() && !showsPdf) {
      <div class="notice">
        <p>Le rapport est prêt.</p>
        <button matButton="filled" type="button" (click)="open()">Ouvrir le rapport</button>
      </div>
    } @else if (trusted(); as address) {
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
      display: flow-root;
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
  private readonly common = inject(Common);
  private readonly sanitizer = inject(DomSanitizer);
  readonly title = input.required<string>();
  /** Asks for the document and gives its address; an empty one stands for a failure. */
  readonly find = input.required<() => Promise<string>>();

  protected readonly report = resource({ params: () => this.find(), loader: ({ params: find }) => find() });
  protected readonly address = computed(() =>
    this.report.hasValue() ? frameAddress(this.report.value()) : null,
  );
  protected readonly trusted = computed(() => {
    const address = this.address();
    return address && this.sanitizer.bypassSecurityTrustResourceUrl(address);
  });

  /**
   * Most tablets and phones leave a frame with a PDF empty, and those of Apple draw its first page alone: there another
   * application, or a tab, shows it.
   */
  protected readonly showsPdf = navigator.pdfViewerEnabled && !this.common.isIOS();

  protected readonly open = once(async () => {
    const address = this.address()!;
    const device = currentDevice();
    if (!device?.openFile) return this.common.openUrl(address);
    const report = await (await fetch(address)).blob();
    await device.openFile(new File([report], `${this.title()}.pdf`, { type: report.type }));
  });
}

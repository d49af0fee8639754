import { LiveAnnouncer } from '@angular/cdk/a11y';
import { Component, type ElementRef, afterRenderEffect, effect, inject, viewChild } from '@angular/core';
import { MatIconButton } from '@angular/material/button';
import { Icon } from '#kit/icons/icon';
import { ShowMarkup } from '#kit/markup/show';
import type { Notification } from '../common/events.ts';
import { OnTop } from '../common/modal/onTop.ts';
import { Status } from './status.ts';

/** The line at the bottom that tells what happened; a tap on it opens the last ten. */
@Component({
  selector: 'app-status-bar',
  templateUrl: './statusBar.html',
  styleUrl: './statusBar.scss',
  imports: [Icon, MatIconButton, OnTop, ShowMarkup],
})
export class StatusBar {
  private readonly panel = viewChild.required<ElementRef<HTMLElement>>('panel');
  private readonly line = viewChild<ElementRef<HTMLElement>>('line');
  private readonly text = viewChild<ElementRef<HTMLElement>>('text');
  protected readonly status = inject(Status);
  protected readonly icons: Record<Notification['type'], string> = {
    info: 'fa-info-circle',
    mini: 'fa-info-circle',
    success: 'fa-check-circle',
    save: 'fa-check-circle',
    warning: 'fa-exclamation-triangle',
    error: 'fa-exclamation-circle',
  };

  constructor() {
    // Dialogs leave it that much room (`modal.scss`).
    effect((end) => {
      const line = this.line()?.nativeElement;
      if (!line) return;
      const observer = new ResizeObserver(() =>
        document.body.style.setProperty('--notice-height', `${line.offsetHeight}px`),
      );
      observer.observe(line);
      end(() => observer.disconnect());
    });
    const announcer = inject(LiveAnnouncer);
    // An open dialog hides everything else from screen readers, but not the announcer.
    afterRenderEffect(() => {
      if (this.status.current()) void announcer.announce(this.text()!.nativeElement.innerText);
    });
  }

  protected openTexts(): void {
    this.panel().nativeElement.showPopover();
  }
}

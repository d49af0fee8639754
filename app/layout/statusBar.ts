import { Component, type ElementRef, inject, viewChild } from '@angular/core';
import { MatIconButton } from '@angular/material/button';
import { Icon } from '../../kit/icons/icon.ts';
import { ShowMarkup } from '../../kit/markup/show.ts';
import type { Notification } from '../common/events.ts';
import { Status } from './status.ts';

/** The line at the bottom that tells what happened; a tap on it opens the last ten. */
@Component({
  selector: 'app-status-bar',
  templateUrl: './statusBar.html',
  styleUrl: './statusBar.scss',
  imports: [Icon, MatIconButton, ShowMarkup],
})
export class StatusBar {
  private readonly panel = viewChild.required<ElementRef<HTMLElement>>('panel');
  protected readonly status = inject(Status);
  protected readonly icons: Record<Notification['type'], string> = {
    info: 'fa-info-circle',
    mini: 'fa-info-circle',
    success: 'fa-check-circle',
    save: 'fa-check-circle',
    warning: 'fa-exclamation-triangle',
    error: 'fa-exclamation-circle',
  };

  protected openTexts(): void {
    this.panel().nativeElement.showPopover();
  }
}

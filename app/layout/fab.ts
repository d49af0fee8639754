import { Component, computed, inject, input, signal } from '@angular/core';
import { MatIconButton } from '@angular/material/button';
import { Icon } from '#kit/icons/icon';
import { Common } from '../common/common.ts';
import { type FabButtons, events } from '../common/events.ts';

/** What each type of button shows to those who see it and to those who don't. */
const types: Record<string, { icon: string; label: string }> = {
  edit: { icon: 'fa-pencil', label: 'Modifier' },
  add: { icon: 'fa-plus', label: 'Ajouter' },
  print: { icon: 'fa-print', label: 'Imprimer' },
  mail: { icon: 'fa-share', label: 'Envoyer' },
  check: { icon: 'fa-check', label: 'Confirmer' },
};

type Click = (typeof events)['fabClick' | 'fabSub1Click' | 'fabSub2Click' | 'fabSub3Click'];

/**
 * The round button that floats over a screen, and up to three smaller ones that fan out above it. Material's own kind of
 * them would add 30 kB to the first files.
 */
@Component({
  selector: 'app-fab',
  templateUrl: './fab.html',
  styleUrl: './fab.scss',
  imports: [Icon, MatIconButton],
})
export class Fab {
  private readonly common = inject(Common);
  /** While the page is covered only the printer stays. */
  readonly covered = input(false);
  private readonly buttons = signal<FabButtons>({ fabButtonVisible: false });
  protected readonly unfolded = signal(false);
  protected readonly fabClick = events.fabClick;

  protected readonly main = computed(() => {
    const { fabButtonVisible, fabButtonType: type = '' } = this.buttons();
    if (!fabButtonVisible || !types[type] || (this.covered() && type !== 'print')) return null;
    const closes = this.unfolded() && !['check', 'mail'].includes(type);
    return { type, ...(closes ? { icon: 'fa-times', label: 'Fermer' } : types[type]) };
  });

  protected readonly subs = computed(() => {
    const b = this.buttons();
    return [
      { type: b.fabButtonSub1Type, text: b.fabButtonSub1Label, event: events.fabSub1Click },
      { type: b.fabButtonSub2Type, text: b.fabButtonSub2Label, event: events.fabSub2Click },
      { type: b.fabButtonSub3Type, text: b.fabButtonSub3Label, event: events.fabSub3Click },
    ].flatMap(({ type, text, event }) =>
      type && types[type] && type !== 'check' ? [{ ...types[type], text, event }] : [],
    );
  });

  constructor() {
    this.common.on(events.fabButton, (buttons) => {
      this.buttons.set(buttons);
      this.unfolded.set(false);
    });
  }

  protected click(event: Click): void {
    this.unfolded.update((unfolded) => !unfolded && this.subs().length > 0);
    this.common.broadcast(event);
  }
}

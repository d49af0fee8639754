import { NgComponentOutlet } from '@angular/common';
import { Component, type Type, effect, inject, signal } from '@angular/core';
import { Navigation } from '../common/navigation.ts';
import { SCREENS } from './screen.ts';

/** The frame of every screen: start-up, menus, progress, status line. */
@Component({ selector: 'app-root', templateUrl: './shell.html', imports: [NgComponentOutlet] })
export class Shell {
  private readonly screens = inject(SCREENS);
  private readonly navigation = inject(Navigation);
  /** A new record for each navigation, so that each makes a new screen. */
  protected readonly screen = signal<{ component: Type<unknown> } | null>(null);

  constructor() {
    effect(() => void this.show());
  }

  private async show(): Promise<void> {
    const opened = this.navigation.current();
    const component = await this.screens[opened.route.name]();
    if (opened === this.navigation.current()) this.screen.set({ component });
  }
}

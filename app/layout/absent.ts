import { Component, inject, input, untracked } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { Navigation } from '../common/navigation.ts';
import { activate } from './activate.ts';

/** A sentence where a route has no screen to show, under the route's own title. */
@Component({
  selector: 'app-absent',
  template: `
    <div class="notice">
      <p>{{ text() }}</p>
      @if (retry(); as retry) {
        <button matButton="filled" type="button" (click)="retry()">Réessayer</button>
      }
    </div>
  `,
  imports: [MatButton],
})
export class Absent {
  readonly text = input("Cette page n'est pas encore offerte. Choisissez-en une autre dans le menu.");
  readonly retry = input<() => void>();

  constructor() {
    const { config } = untracked(inject(Navigation).current).route;
    activate({
      title: config.title ?? '',
      prime: false,
      showWhenRefreshing: true,
      // It says nothing of installations: the screen that takes its place finds the one that was chosen.
      addAllToInstallationList: true,
    });
  }
}

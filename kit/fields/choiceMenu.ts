import { Component, computed, input, model } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MatMenu, MatMenuItem, MatMenuTrigger } from '@angular/material/menu';
import { Icon } from '../icons/icon.ts';
import type { Choice } from './choice.ts';

/**
 * `<app-choice-menu [choices]="vues" [(value)]="vue" />`: a button among the tools of a screen, which says how its list is
 * shown, and lets choose another way. Where its room is short, it may hold a shorter text than its menu.
 */
@Component({
  selector: 'app-choice-menu',
  imports: [Icon, MatButton, MatMenu, MatMenuItem, MatMenuTrigger],
  template: `
    <button matButton="outlined" type="button" [matMenuTriggerFor]="menu">
      <ng-content>{{ chosen()?.text }}</ng-content> <app-icon name="fa-chevron-down" />
    </button>
    <mat-menu #menu>
      @for (choice of choices(); track choice.value) {
        <button
          mat-menu-item
          type="button"
          [attr.aria-current]="choice === chosen() || null"
          (click)="value.set(choice.value)"
        >
          {{ choice.text }}
        </button>
      }
    </mat-menu>
  `,
})
export class ChoiceMenu<V> {
  readonly choices = input.required<readonly Choice<V>[]>();
  readonly value = model.required<V>();
  protected readonly chosen = computed(() => this.choices().find(({ value }) => value === this.value()));
}

/*
 * Lets a user set the text colour, background colour and opacity of one zone of a screen, with a
 * live sample above the fields. The fields read the bound screen object, and each edit is written
 * straight back into that same object, so whoever owns it sees the new value without an output.
 * The optional callback carries no value: it only tells the owner, after a pause or on
 * destruction, that the object may have changed.
 */
import { Component, DestroyRef, inject, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { afterPause } from '#kit/timing/pause';
import type { Screen } from './tvRules.ts';

/**
 * Each name is the prefix of the screen's keys, so 'menu' leads to menu_text_color,
 * menu_background_color and menu_opacity.
 */
type Zone = 'meteo' | 'message' | 'alerte' | 'menu';

/** Browsers' colour fields know no short form. */
const whole = (colour: string): string =>
  colour.length === 4 ? colour.replace(/[\da-f]/gi, (digit) => digit + digit) : colour;

/** Text, ground and opacity of one part of a wall screen, with a sample. */
@Component({
  selector: 'app-zone-look',
  imports: [TranslatePipe],
  template: `
    <div class="sample">
      <div [style.background]="ground()" [style.opacity]="opacity() / 100"></div>
      <span [style.color]="text()">{{ 'DISPLAY_COLOR' | translate }}</span>
    </div>
    <label>
      {{ 'TEXT_COLOR' | translate }}
      <input #colour type="color" [value]="text()" (change)="set('text_color', colour.value)" />
    </label>
    <label>
      {{ 'BACKGROUND_COLOR' | translate }}
      <input #back type="color" [value]="ground()" (change)="set('background_color', back.value)" />
    </label>
    <label>
      {{ 'OPACITY' | translate }}
      <input
        #range
        type="range"
        min="1"
        max="100"
        [value]="opacity()"
        (input)="set('opacity', +range.value)"
      />
    </label>
  `,
  styles: `
    :host {
      display: grid;
      gap: 0.25rem;
    }
    .sample {
      position: relative;
      display: grid;
      place-items: center;
      min-height: 2.75rem;
      margin-bottom: 0.5rem;
      border-radius: 6px;
      /* Squares, as behind pictures that let something through. */
      background: repeating-conic-gradient(#e3e7e6 0 25%, white 0 50%) 0 0 / 16px 16px;
      overflow: hidden;
    }
    .sample div {
      position: absolute;
      inset: 0;
    }
    .sample span {
      position: relative;
    }
    label {
      display: flex;
      align-items: center;
      justify-content: space-between;
      gap: 1rem;
      min-height: 2.75rem;
    }
    input[type='color'] {
      width: 4rem;
      height: 2.25rem;
      padding: 2px;
      border: 1px solid var(--app-line);
      border-radius: 6px;
      background: none;
      cursor: pointer;
    }
    input[type='range'] {
      flex: 1;
      max-width: 12rem;
      min-height: 2.75rem;
    }
  `,
})
export class ZoneLook {
  readonly screen = input.required<Screen>();
  readonly zone = input.required<Zone>();
  /** Runs once the user pauses, or leaves: an output would no longer be heard then. */
  readonly changed = input<() => unknown>();

  private readonly pause;

  /**
   * The destroy hook reads the pause field only when it runs, so it may be registered before the
   * field is set. The callback input is likewise read late, since inputs have no bound value yet
   * during construction.
   */
  constructor() {
    // Who leaves at once has changed it all the same.
    inject(DestroyRef).onDestroy(() => this.pause.now());
    this.pause = afterPause(() => this.changed()?.());
  }

  /**
   * These three are plain functions, not computed signals: edits mutate the object without
   * notifying the screen signal, so a computed would keep its old value. A stored '#fa0' reaches
   * the field as '#ffaa00'.
   */
  protected readonly text = (): string => whole(this.screen()[`${this.zone()}_text_color`] ?? '#ffffff');
  protected readonly ground = (): string =>
    whole(this.screen()[`${this.zone()}_background_color`] ?? '#000000');
  /**
   * A percentage, which the template divides by 100 for CSS. Only null or undefined gives 100; a
   * stored 0 stays 0.
   */
  protected readonly opacity = (): number => this.screen()[`${this.zone()}_opacity`] ?? 100;

  protected set(field: 'text_color' | 'background_color' | 'opacity', value: string | number): void {
    // With zone 'meteo', field 'opacity' and value 40, this writes meteo_opacity = 40.
    // Object.assign does not check the value's type against the key, so callers must pass a number
    // for opacity, hence the plus sign in the template.
    Object.assign(this.screen(), { [`${this.zone()}_${field}`]: value });
    this.pause.in(1000);
  }
}

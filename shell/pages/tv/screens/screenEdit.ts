/*
 * Collects a code, a description and an optional city, and asks the server to register the screen.
 * The request bypasses the cache, so the dialog hands back only the code; the list that opened it
 * reads the screens again and finds the new one by that code. After a refusal or a failure the
 * form stays open with what was typed.
 */
import { DialogRef } from '@angular/cdk/dialog';
import { Component, computed, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { TranslatePipe } from '@ngx-translate/core';
import { ChoiceField } from '#kit/fields/choice';
import { Field } from '#kit/fields/field';
import { AlertService } from '../../../core/alert.ts';
import { AppConfig } from '../../../core/config.ts';
import { messageOf } from '../../../core/refusal.ts';
import { ModalFrame } from '../../parts/modalFrame.ts';
import { TvService } from '../tvService.ts';
import { citiesOf } from './cities.ts';

/** Takes a new wall screen into the house, by the code that it shows; closes with the code, or with false. */
@Component({
  selector: 'app-screen-edit',
  imports: [ChoiceField, Field, MatButton, ModalFrame, TranslatePipe],
  template: `
    <app-modal-frame [heading]="'ADD_SCREEN' | translate" (closed)="dialog.close(false)">
      <form (submit)="submit($event)">
        <p>{{ 'REGISTER_ID_HELP' | translate: { address } }}</p>
        <app-field
          kind="text"
          required
          [label]="'REGISTER_ID' | translate"
          [maxlength]="45"
          [(value)]="registerId"
        />
        <app-field
          kind="text"
          required
          [label]="'DESCRIPTION' | translate"
          [maxlength]="100"
          [(value)]="description"
        />
        <app-choice [label]="'WEATHER' | translate" [choices]="cities()" empty="" [(value)]="city" />
        <footer>
          <button matButton="outlined" type="button" (click)="dialog.close(false)">
            {{ 'CANCEL' | translate }}
          </button>
          <button matButton="filled" type="submit" [disabled]="!isValid() || busy()">
            {{ 'ADD' | translate }}
          </button>
        </footer>
      </form>
    </app-modal-frame>
  `,
  styles: `
    form {
      display: grid;
      gap: 1rem;
    }
    p {
      margin: 0;
      color: var(--app-quiet);
    }
    footer {
      display: flex;
      justify-content: flex-end;
      gap: 0.5rem;
    }
  `,
})
export class ScreenEditComponent {
  private readonly alerts = inject(AlertService);
  private readonly tv = inject(TvService);
  protected readonly dialog = inject<DialogRef<string | false>>(DialogRef);

  protected readonly address = inject(AppConfig).wallScreenAddress;
  protected readonly registerId = signal<string | null>(null);
  protected readonly description = signal<string | null>(null);
  /**
   * Optional: null means no city, and `add` sends it as an empty parameter.
   */
  protected readonly city = signal<number | null>(null);
  /**
   * Empty until the server answers, and still empty if it fails; the form can be submitted either
   * way.
   */
  protected readonly cities = citiesOf(this.tv);
  protected readonly busy = signal(false);
  /**
   * Text of spaces alone doesn't count, in line with the trimming in `submit`.
   */
  protected readonly isValid = computed(() => !!this.registerId()?.trim() && !!this.description()?.trim());

  protected async submit(event: Event): Promise<void> {
    // Without this the browser would submit the form itself and load the page anew.
    event.preventDefault();
    // The trimmed texts are what is sent: " AB12 " goes out as "AB12".
    const [code, name] = [this.registerId()?.trim(), this.description()?.trim()];
    if (!code) return this.alerts.messageConst('MISSING_SCREEN_ID');
    if (!name) return this.alerts.messageConst('MISSING_SCREEN_DESCRIPTION');
    // Has to come before the first wait, so that a second submit during a running request does
    // nothing.
    if (this.busy()) return;
    this.busy.set(true);
    try {
      // A new screen starts with the first cached template. Without one, null is sent, and
      // `ScreenComponent` sets a template when it opens such a screen.
      const [template] = this.tv.getAllTemplateInCache();
      if (await this.tv.add(code, name, this.city(), template?.id ?? null)) this.dialog.close(code);
      else await this.alerts.messageConst('ASSOCIATION_ERROR');
    } catch (failure) {
      await this.alerts.messageConst(messageOf(failure));
    } finally {
      // Runs after a refusal or a failure too, once its message is done, so the user can correct
      // the form and try again.
      this.busy.set(false);
    }
  }
}

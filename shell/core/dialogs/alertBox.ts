import { DIALOG_DATA, DialogRef } from '@angular/cdk/dialog';
import { Component, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { isMarkup } from '#kit/markup/markup';
import { sanitize } from '#kit/markup/sanitize';
import { ShowMarkup } from '#kit/markup/show';
import type { Alert, AlertAnswer, AlertButton, AlertField } from '../alert.ts';

@Component({
  selector: 'app-alert-box',
  templateUrl: './alertBox.html',
  styleUrl: './alertBox.scss',
  imports: [MatButton, ShowMarkup],
})
export class AlertBox {
  private readonly dialog = inject<DialogRef<AlertAnswer>>(DialogRef);
  protected readonly alert = inject<Alert>(DIALOG_DATA);
  protected readonly message = isMarkup(this.alert.message)
    ? this.alert.message
    : sanitize(this.alert.message?.replaceAll('\n', '<br>'));
  /** The main button of such a question is red, as in the management application. */
  protected readonly deletes =
    this.alert.buttons.length > 1 && /\bsupprimer\b/i.test(`${this.alert.header} ${this.message.markup}`);
  private readonly values = signal<ReadonlyMap<string, string | boolean>>(
    new Map(
      this.alert.fields?.map(({ name, type, value }) => [name, value ?? (type === 'text' ? '' : false)]),
    ),
  );

  constructor() {
    const { buttons } = this.alert;
    const closing = buttons.find(
      ({ role, accept }) => role === 'cancel' || (buttons.length === 1 && !accept),
    );
    this.dialog.keydownEvents.subscribe(({ key }) => key === 'Escape' && closing && this.press(closing));
  }

  protected change({ name, type }: AlertField, { value, checked }: HTMLInputElement): void {
    const values =
      type === 'radio' ? new Map([...this.values().keys()].map((other) => [other, false])) : this.values();
    this.values.set(
      new Map<string, string | boolean>([...values, [name, type === 'text' ? value : checked]]),
    );
  }

  protected press({ id, accept }: AlertButton): void {
    if (accept?.(this.values()) === false) return;
    this.dialog.close({ button: id, values: this.values() });
  }

  /** The enter key presses the main button. */
  protected submit(event: Event): void {
    event.preventDefault();
    this.press(this.alert.buttons[0]);
  }
}

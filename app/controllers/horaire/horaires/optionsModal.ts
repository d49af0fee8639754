/*
 * Lets the user tick the details that a shift shows and pick the sort order. It works on a signal
 * that starts with the options passed in; each change replaces that value, and closing hands the
 * latest one back to the caller, which stores and applies it.
 */
import { Component, inject, signal } from '@angular/core';
import { CheckField } from '#kit/fields/check';
import { ChoiceField } from '#kit/fields/choice';
import { ModalFrame } from '../../../common/modal/frame.ts';
import { Modal } from '../../../common/modal/modal.ts';
import { type OptionsHoraire, ordre } from './options.ts';

/** What the schedule shows; closing applies it. */
@Component({
  selector: 'app-options-horaire',
  template: `
    <app-modal title="Paramètres d'affichage" [leave]="close">
      @for (choix of choices; track choix.id) {
        <div>
          <app-check
            [label]="choix.label"
            [value]="options()[choix.id]"
            (valueChange)="show(choix.id, !!$event)"
          />
        </div>
      }
      <app-choice
        label="Ordre de tri"
        [choices]="ordres"
        [value]="options().ordre"
        (valueChange)="set({ ordre: $event ?? 0 })"
      />
    </app-modal>
  `,
  imports: [CheckField, ChoiceField, ModalFrame],
})
export class OptionsModal {
  readonly modal = inject<Modal<OptionsHoraire, OptionsHoraire>>(Modal);
  protected readonly options = signal(this.modal.params);
  /**
   * The literal ids double as keys of the options, so a misspelt one fails to compile in the
   * template or in show.
   */
  protected readonly choices = [
    { id: 'code', label: 'Code' },
    { id: 'installation', label: 'Installation' },
    { id: 'groupe', label: 'Groupe' },
    { id: 'heures', label: "Heures d'entrée/sortie" },
    { id: 'note', label: 'Note' },
    { id: 'photo', label: 'Photo' },
  ] as const;
  protected readonly ordres = [
    { value: ordre.nom, text: 'Par nom' },
    { value: ordre.anciennete, text: 'Par ancienneté' },
  ];

  protected show(detail: (typeof this.choices)[number]['id'], shown: boolean): void {
    this.set({ [detail]: shown });
  }

  protected set(changed: Partial<OptionsHoraire>): void {
    // Copies instead of changing in place: the object that came in is still the one Planning
    // holds, and a signal notifies its readers when it gets a new object.
    this.options.update((options) => ({ ...options, ...changed }));
  }

  /**
   * An arrow function, because the template passes it on as a value and it must keep its `this`.
   */
  protected readonly close = (): void => this.modal.close(this.options());
}

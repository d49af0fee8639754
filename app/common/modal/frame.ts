import {
  Component,
  ElementRef,
  Injector,
  afterNextRender,
  booleanAttribute,
  computed,
  inject,
  input,
  output,
} from '@angular/core';
import { MatButton, MatIconButton } from '@angular/material/button';
import { holdUnread } from '#kit/fields/unread';
import { doubleTap } from '#kit/gestures/moved';
import { Icon } from '#kit/icons/icon';
import { leaving } from './leaving.ts';
import { Modal } from './modal.ts';

/**
 * The frame of a dialog: title, close button, content and, marked `modalActions`, the buttons; `modalStart` stands before
 * the title. All dialogs end alike: "Supprimer" at the left, what else there is, "Annuler" and the main action, which is
 * filled and says what it does.
 *
 *     <app-modal title="Groupe" [leave]="cancel" [canDelete]="!isNew" (deleted)="work(remove)">
 *       …
 *       <button modalActions matButton="filled" type="button" [disabled]="work.busy()" (click)="work(save)">Enregistrer</button>
 *     </app-modal>
 *
 * "Annuler" comes by itself beside a filled button. What the buttons do waits until every field can be read. Enter in a
 * field of one line saves, as a tap on the filled button.
 * A dialog whose content needs the width of a tablet, beyond grids, tables and editors, has the attribute `wide`.
 */
@Component({
  selector: 'app-modal',
  templateUrl: './frame.html',
  styleUrl: './frame.scss',
  imports: [Icon, MatButton, MatIconButton],
})
export class ModalFrame {
  protected readonly modal = inject<Modal>(Modal);
  readonly title = input.required<string>();
  /** False: only what stands in the dialog closes it. */
  readonly closable = input(true);
  /** Replaces closing, for a dialog that has something to ask, to take back or to return. */
  readonly leave = input<() => void>(() => this.modal.close());
  /** What "Annuler" does where it is not closing; null where nothing could be taken back. */
  readonly cancel = input<(() => void) | null>();
  protected readonly cancelling = computed(() => {
    const cancel = this.cancel();
    return cancel === undefined && this.closable() ? this.leave() : cancel;
  });
  /** What the dialog shows exists already, and its user may delete it. */
  readonly canDelete = input(false, { transform: booleanAttribute });
  readonly deleteLabel = input('Supprimer');
  readonly deleted = output();

  constructor() {
    const { nativeElement } = inject<ElementRef<HTMLElement>>(ElementRef);
    const injector = inject(Injector);
    nativeElement.addEventListener('click', oncePerTap, { capture: true });
    nativeElement.addEventListener('keydown', (event) => {
      // What was typed may wake the button, or let it rest.
      if (!isEntered(event)) return;
      ignoreEnter();
      afterNextRender(() => savingButton(nativeElement)?.click(), { injector });
    });
    holdUnread(nativeElement, 'footer button:not(.leaves), .mat-mdc-unelevated-button');
    leaving(
      () => this.leave()(),
      () => this.closable(),
    );
  }
}

/**
 * The second of a double tap on a dialog's button would save or send twice: it can come before the button rests. In the
 * content this goes for buttons of the class `once`, where another button may have taken their place by then.
 */
function oncePerTap(event: MouseEvent): void {
  if (event.detail < 2 || !(event.target as Element).closest('footer button, button.once')) return;
  event.preventDefault();
  event.stopImmediatePropagation();
}

/** Enter in a field of one line, where it has no other meaning: a list to choose from, one of several rows, a form. */
function isEntered({ key, repeat, isComposing, defaultPrevented, target }: KeyboardEvent): boolean {
  const entry = target as HTMLInputElement;
  return (
    key === 'Enter' &&
    !repeat &&
    !isComposing &&
    !defaultPrevented &&
    entry.matches('app-field input.entry:not([aria-expanded=true])') &&
    !entry.form &&
    !entry.closest('table, li')
  );
}

/**
 * The second of two quick presses would reach what has the focus by then: a question, or what opened the dialog. So would
 * a key that is held down.
 */
function ignoreEnter(): void {
  const ignore = (event: KeyboardEvent) => event.key === 'Enter' && event.preventDefault();
  addEventListener('keydown', ignore, { capture: true });
  const end = () => setTimeout(() => removeEventListener('keydown', ignore, { capture: true }), doubleTap);
  addEventListener('keyup', end, { capture: true, once: true });
}

/** Only what keeps the form: whatever is sent, signed or exported with a filled button takes a tap. */
function savingButton(dialog: HTMLElement): HTMLButtonElement | undefined {
  const buttons = dialog.querySelectorAll<HTMLButtonElement>('footer .mat-mdc-unelevated-button:enabled');
  return [...buttons].find(({ textContent }) => /^(Enregistrer|Ajouter|OK)$/.test(textContent.trim()));
}

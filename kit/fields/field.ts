import {
  Component,
  DestroyRef,
  ElementRef,
  booleanAttribute,
  computed,
  inject,
  input,
  linkedSignal,
  numberAttribute,
  output,
  signal,
} from '@angular/core';
import { Icon } from '../icons/icon.ts';
import { media } from '../media/media.ts';
import { houseTime } from '../timing/house.ts';
import { afterPause } from '../timing/pause.ts';
import { same } from '../values/same.ts';
import { FieldBase, FieldFrame } from './base.ts';
import { type Format, formats } from './formats.ts';
import { cancelled, watchUnread } from './unread.ts';
import { digits, timeOf, toTime, writeNumber } from './write.ts';

type Formats = typeof formats;
type ValueOf<K extends keyof Formats> = Formats[K] extends Format<infer V> ? V : never;

/**
 * `<app-field kind="amount" label="Salaire" [(value)]="personne.salaire" [messages]="…" />`
 * A field in which people write: it reads the text as they mean it, or says what it doesn't understand.
 */
@Component({
  selector: 'app-field',
  imports: [FieldFrame, Icon],
  templateUrl: './field.html',
  styleUrl: './entry.scss',
})
export class Field<K extends keyof Formats> extends FieldBase<ValueOf<K>> {
  readonly kind = input.required<K>();
  readonly placeholder = input('');
  readonly autocomplete = input('off');
  readonly maxlength = input<number>();
  /** More than one makes room for a longer text. */
  readonly rows = input(1, { transform: numberAttribute });
  /** Dots stand for what is written, as for a code that others must not read. */
  readonly masked = input(false, { transform: booleanAttribute });
  /** Milliseconds without a keystroke before the value follows; leaving the field does so at once. */
  readonly delay = input(0, { transform: numberAttribute });
  /** At every keystroke, and once the value has followed. */
  readonly waitingForSave = output();
  readonly doneForSave = output();
  /** The least and the most that a number may be. */
  readonly min = input<number>();
  readonly max = input<number>();
  /** Asks for the value in another way than the browser's own picker. */
  readonly ask = input<() => Promise<ValueOf<K> | undefined>>();
  /** Minutes between the times that the picker offers. */
  readonly step = input(15, { transform: numberAttribute });

  protected readonly format = computed(() => formats[this.kind()] as Format<unknown> as Format<ValueOf<K>>);

  /** iPhones and iPads open their picker for a finger on the entry itself, never for a script. */
  protected readonly isTouched = media('(pointer: coarse)');

  /** A number without a least value may be below zero, and the keypad of an iPhone has no minus sign. */
  protected readonly inputMode = computed(() => {
    const { inputMode } = this.format();
    return inputMode === 'decimal' && this.min() === undefined ? null : inputMode;
  });

  /** The text as typed, for as long as nobody else changes the value. */
  private readonly typed = linkedSignal({
    source: () => ({ value: this.value() ?? null, cancelled: cancelled() }),
    computation: (now, before?: { value: string | undefined; source: { cancelled: number } }) =>
      before?.value !== undefined &&
      before.source.cancelled === now.cancelled &&
      same(this.read(before.value), now.value)
        ? before.value
        : undefined,
  });
  /** The value in its own form, which the browser's picker understands too. */
  protected readonly written = computed(() => {
    const value = this.value() ?? null;
    return value === null ? '' : this.format().write(value);
  });
  protected readonly text = computed(() => this.typed() ?? this.written());
  /** The hours to choose from, and among them what the field holds, since the list opens there. */
  protected readonly times = computed(() => {
    const steps = Array.from({ length: 1440 / this.step() }, (_, i) => toTime(`PT${i * this.step()}M`));
    const now = toTime(timeOf(houseTime()));
    return [...new Set([...steps, this.written()])].sort((a, b) => ((a || now) < (b || now) ? -1 : 1));
  });
  private readonly isTyping = signal(false);
  /** The browser cuts a pasted text that has no room, and says nothing. */
  private readonly wasCut = signal(false);
  /** The text is not understood, and the value still the old one. */
  readonly isUnread = computed(() => {
    const typed = this.typed();
    return typed !== undefined && this.read(typed) === undefined;
  });
  private readonly follow = afterPause(() => {
    const typed = this.typed();
    const value = typed === undefined ? undefined : this.read(typed);
    if (value !== undefined && !same(value, this.value() ?? null)) this.value.set(value);
    this.doneForSave.emit();
  });

  constructor() {
    super();
    const element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    const unread = () =>
      this.isUnread()
        ? { label: this.label(), text: this.text(), message: this.refusal(), element }
        : undefined;
    inject(DestroyRef).onDestroy(watchUnread(unread));
  }

  protected override refusals(): readonly string[] {
    const most = this.maxlength() ?? Infinity;
    if (this.wasCut() && this.text().length >= most)
      return [`Le texte collé dépasse ${most} caractères\u00a0: sa fin manque.`];
    return this.isUnread() && !this.isTyping() ? [this.refusal()] : [];
  }

  protected paste({ clipboardData }: ClipboardEvent, entry: HTMLInputElement | HTMLTextAreaElement): void {
    // A cell of a spreadsheet comes with an end of line, which nobody misses.
    const pasted = clipboardData?.getData('text').replaceAll('\r\n', '\n').trimEnd() ?? '';
    const kept = entry.value.length - (entry.selectionEnd! - entry.selectionStart!);
    this.wasCut.set(kept + pasted.length > (this.maxlength() ?? Infinity));
  }

  /** A number outside its bounds is not accepted either. */
  private read(text: string): ValueOf<K> | null | undefined {
    const value = this.format().read(text);
    if (typeof value !== 'number') return value;
    const { min = -Infinity, max = Infinity } = { min: this.min(), max: this.max() };
    return value >= min && value <= max ? value : undefined;
  }

  private refusal(): string {
    const { refusal, read } = this.format();
    const isNumber = typeof read(this.text()) === 'number';
    return isNumber ? boundsOf(this.min(), this.max()) : refusal;
  }

  protected type(entry: HTMLInputElement | HTMLTextAreaElement): void {
    if (this.format().live) this.form(entry);
    this.isTyping.set(true);
    this.typed.set(entry.value);
    this.waitingForSave.emit();
    this.follow.in(this.delay());
  }

  /** Gives the text its form, and leaves the cursor behind the same digit. */
  private form(entry: HTMLInputElement | HTMLTextAreaElement): void {
    const value = this.read(entry.value);
    if (value === undefined || value === null) return;
    const cursor = entry.selectionStart ?? entry.value.length;
    const isAtEnd = cursor === entry.value.length;
    let before = digits(entry.value.slice(0, cursor)).length;
    entry.value = this.format().write(value);
    let at = isAtEnd ? entry.value.length : 0;
    while (before > 0 && at < entry.value.length) if (/\d/.test(entry.value[at++])) before--;
    entry.setSelectionRange(at, at);
  }

  protected leave(entry: HTMLInputElement | HTMLTextAreaElement): void {
    this.follow.now();
    this.isTyping.set(false);
    if (!this.isUnread()) this.typed.set(undefined);
    // Angular sets only what it believes to be different: of a quick entry that went back at once it has seen nothing.
    if (entry.value !== this.text()) entry.value = this.text();
  }

  protected async open(picker: HTMLInputElement): Promise<void> {
    const ask = this.ask();
    if (!ask) return picker.showPicker();
    const value = await ask();
    if (value === undefined) return;
    this.typed.set(undefined);
    this.value.set(value);
  }

  protected pick(text: string): void {
    this.typed.set(undefined);
    this.value.set(this.format().read(text) ?? null);
  }
}

const boundsOf = (min?: number, max?: number): string => {
  const [least, most] = [min, max].map((bound) => (bound === undefined ? '' : writeNumber(bound)));
  if (!least) return `Écrivez un nombre jusqu'à ${most}.`;
  return most ? `Écrivez un nombre de ${least} à ${most}.` : `Écrivez un nombre à partir de ${least}.`;
};

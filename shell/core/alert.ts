import { Injectable, Injector, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import type { Text } from '#kit/markup/markup';
import { openDialog, resultOf } from './dialogs/open.ts';

/** A small box that tells or asks something, in translation keys or texts. A message may hold markup, which is cleaned. */
export interface Alert {
  readonly header?: string;
  readonly message?: Text;
  readonly cssClass?: string;
  readonly fields?: readonly AlertField[];
  readonly buttons: readonly AlertButton[];
  /** A tap beside the box closes it. */
  readonly backdropDismiss?: boolean;
}

export interface AlertField {
  readonly name: string;
  readonly type: 'text' | 'radio' | 'checkbox';
  readonly label: string;
  /** The text, or whether it is checked. */
  readonly value?: string | boolean;
}

export interface AlertButton {
  readonly id: string;
  readonly text: string;
  readonly role?: 'cancel';
  /** The box stays open when this answers false. */
  readonly accept?: (values: AlertValues) => boolean;
}

type AlertValues = ReadonlyMap<string, string | boolean>;
export interface AlertAnswer {
  readonly button: string;
  readonly values: AlertValues;
}

interface Item {
  readonly id: string | number;
  readonly label: string;
  readonly checked?: boolean;
}

interface Choice {
  readonly title?: string;
  readonly message?: Text;
  readonly ok?: string;
  /** Without it there is one button. */
  readonly cancel?: string;
  /** Runs on OK; the box stays open. */
  readonly onOk?: () => void;
}

/**
 * The shell's small boxes. Their texts are translation keys; a text that is no key, such as the server's, stands for
 * itself. A box that was closed by other means than its buttons counts as cancelled.
 */
@Injectable({ providedIn: 'root' })
export class AlertService {
  private readonly translate = inject(TranslateService);
  private readonly injector = inject(Injector);

  async show(alert: Alert): Promise<AlertAnswer | undefined> {
    const { AlertBox } = await import('./dialogs/alertBox.ts');
    const box = await openDialog<AlertAnswer>(this.injector, AlertBox, {
      ...alert,
      alertAbout: alert.header ? 'alertHeader' : 'alertMessage',
      data: this.translated(alert),
    });
    return resultOf(box);
  }

  async messageConst(message: string, header?: string, ok = 'OK'): Promise<void> {
    await this.messageWithAction({ title: header, message, ok });
  }

  /** True after OK. */
  async messageWithAction({ title, message, ok = 'OK', cancel, onOk }: Choice): Promise<boolean> {
    const accept = onOk && (() => (onOk(), false));
    const answer = await this.show({
      header: title,
      message,
      buttons: [
        { id: 'ok', text: ok, accept },
        ...(cancel ? [{ id: 'cancel', text: cancel, role: 'cancel' } as const] : []),
      ],
    });
    return answer?.button === 'ok';
  }

  messageWithActionOKCancel(title: string, message: string, ok = 'OK', cancel = 'CANCEL'): Promise<boolean> {
    return this.messageWithAction({ title, message, ok, cancel });
  }

  confirm(message: string): Promise<boolean> {
    return this.messageWithAction({ message, cancel: 'CANCEL' });
  }

  /** With a third key there is a third button, which answers "other". */
  async messageWithActionYesNo(
    title: string,
    message: Text,
    other?: string,
  ): Promise<'yes' | 'no' | 'other'> {
    const answer = await this.show({
      header: title,
      message,
      buttons: [
        { id: 'yes', text: 'YES' },
        { id: 'no', text: 'NO', role: 'cancel' },
        ...(other ? [{ id: 'other', text: other }] : []),
      ],
    });
    return (answer?.button ?? 'no') as 'yes' | 'no' | 'other';
  }

  errorNotAdmin(title: string): Promise<void> {
    return this.messageConst('ADMIN_ERROR', title);
  }

  /** The text without the blanks around it, undefined when cancelled. The box stays open until `validate` accepts it. */
  async askValue(
    title: string,
    message: string,
    placeholder: string,
    { value = '', validate = () => true }: { value?: string; validate?: (text: string) => boolean } = {},
  ): Promise<string | undefined> {
    const read = (values: AlertValues) => String(values.get('value')).trim();
    const answer = await this.ask(
      { header: title, message },
      [{ name: 'value', type: 'text', label: placeholder, value }],
      (values) => validate(read(values)),
    );
    return answer && read(answer);
  }

  /** Several texts at once, by their names. */
  async askValues(
    title: string,
    fields: readonly {
      name: string;
      placeHolder: string;
      defaultValue?: string;
      validate?: (text: string) => boolean;
    }[],
  ): Promise<Record<string, string> | undefined> {
    const answer = await this.ask(
      { header: title },
      fields.map(({ name, placeHolder, defaultValue = '' }) => ({
        name,
        type: 'text',
        label: placeHolder,
        value: defaultValue,
      })),
      (values) => fields.every(({ name, validate }) => validate?.(String(values.get(name))) ?? true),
    );
    return answer && (Object.fromEntries(answer) as Record<string, string>);
  }

  async select(
    title: string,
    items: readonly Item[],
    selected?: string | number,
  ): Promise<string | undefined> {
    const answer = await this.ask({ header: title }, options('radio', items, selected));
    return answer && [...answer].find(([, checked]) => checked)?.[0];
  }

  async selectMultiple(title: string, items: readonly Item[]): Promise<string[] | undefined> {
    const answer = await this.ask({ header: title }, options('checkbox', items));
    return answer && [...answer].filter(([, checked]) => checked).map(([id]) => id);
  }

  /** True once the user has typed the word for "delete". */
  async confirmWithWriteDelete(title: string, message: string, placeholder: string): Promise<boolean> {
    const word = this.text('DELETE').toUpperCase();
    const validate = (text: string) => text.toUpperCase() === word;
    return (await this.askValue(title, message, placeholder, { validate })) !== undefined;
  }

  private async ask(
    texts: Pick<Alert, 'header' | 'message'>,
    fields: readonly AlertField[],
    accept?: (values: AlertValues) => boolean,
  ): Promise<AlertValues | undefined> {
    const answer = await this.show({
      ...texts,
      fields,
      buttons: [
        { id: 'ok', text: 'OK', accept },
        { id: 'cancel', text: 'CANCEL', role: 'cancel' },
      ],
    });
    return answer?.button === 'ok' ? answer.values : undefined;
  }

  private translated({ header, message, fields, buttons }: Alert): Alert {
    return {
      header: header && this.text(header),
      message: typeof message === 'string' ? this.text(message) : message,
      fields: fields?.map((field) => ({ ...field, label: this.text(field.label) })),
      buttons: buttons.map((button) => ({ ...button, text: this.text(button.text) })),
    };
  }

  private text(key: string): string {
    return key && String(this.translate.instant(key));
  }
}

const options = (
  type: 'radio' | 'checkbox',
  items: readonly Item[],
  selected?: string | number,
): AlertField[] =>
  items.map(({ id, label, checked }) => ({
    name: String(id),
    type,
    label,
    value: type === 'radio' ? String(id) === String(selected) : !!checked,
  }));

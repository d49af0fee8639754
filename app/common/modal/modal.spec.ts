import { Component, ErrorHandler, inject, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { MatButton } from '@angular/material/button';
import { Field } from '#kit/fields/field';
import { html } from '#kit/markup/markup';
import { Common } from '../common.ts';
import { ConfirmDialog } from '../confirmDialog.ts';
import { Errors } from '../errors.ts';
import { events } from '../events.ts';
import { ModalFrame } from './frame.ts';
import { Modal, type ModalOptions } from './modal.ts';
import { working } from '../working.ts';
import { Modals } from './open.ts';

const page = () => document.querySelector('.cdk-overlay-container')!;
const texts = (selector: string) => [...page().querySelectorAll(selector)].map((e) => e.textContent!.trim());
const click = (label: string) =>
  [...page().querySelectorAll('button')].find((button) => button.textContent!.trim() === label)!.click();
const settle = () => TestBed.tick();

const resize = (width: number) => {
  window.innerWidth = width;
  window.dispatchEvent(new Event('resize'));
};

describe('questions', () => {
  let confirmDialog: ConfirmDialog;
  beforeEach(() => (confirmDialog = TestBed.inject(ConfirmDialog)));

  test.each([
    ['a message alone', 'Bonjour', 'Message', ['OK'], 'OK', 'ok'],
    ['one label', { message: 'm', okLabel: 'Compris' }, 'Message', ['Compris'], 'Compris', 'ok'],
    [
      'a choice',
      { message: 'm', okLabel: 'Oui', cancelLabel: 'Non', title: '' },
      'Confirmation',
      ['Non', 'Oui'],
      'Non',
      'cancel',
    ],
    [
      'four buttons',
      { message: 'm', cancelLabel: 'd', other2Label: 'c', otherLabel: 'b', okLabel: 'a' },
      'Confirmation',
      ['d', 'c', 'b', 'a'],
      'c',
      'other2',
    ],
    ['only extra buttons', { message: 'm', otherLabel: 'b' }, 'Message', ['b'], 'b', 'other'],
  ])('%s', async (_, question, title, buttons, choice, answer) => {
    const answered = confirmDialog.show(question);
    settle();
    expect([texts('h2'), texts('button')]).toEqual([[title], buttons]);
    click(choice);
    expect(await answered).toBe(answer);
  });

  test('names of people stay text, markup stays markup', async () => {
    const answered = confirmDialog.show(html`Retirer <b>${'<i>Léa</i>'}</b>?`);
    settle();
    expect(page().querySelector('p')!.innerHTML).toBe('Retirer <b>&lt;i&gt;Léa&lt;/i&gt;</b>?');
    click('OK');
    await answered;
  });

  test('the text of a prompt comes without blanks at its ends; cancelling gives none', async () => {
    const typed = confirmDialog.prompt({ message: 'Tapez supprimer', defaultValue: 'non' });
    settle();
    const input = page().querySelector('input')!;
    expect(input.value).toBe('non');
    input.value = ' supprimer ';
    click('OK');
    expect(await typed).toBe('supprimer');
    const cancelled = confirmDialog.prompt({ message: '' });
    settle();
    click('Annuler');
    expect(await cancelled).toBeUndefined();
  });
});

@Component({
  template: '<app-modal title="Alertes"><input /><textarea></textarea></app-modal>',
  imports: [ModalFrame],
})
class Alertes {
  readonly modal = inject<Modal<{ id: number }, string>>(Modal);
}

test.each<[string, number, ModalOptions, boolean]>([
  ['a window on a small page', 991, {}, true],
  ['a window on a large page', 992, {}, false],
  ['a popover on a phone', 419, { popover: true }, true],
  ['a popover on a larger phone', 420, { popover: true }, false],
  ['a question on a phone', 390, { box: true }, false],
  ['one that needs the room', 1440, { forceFullscreen: true }, true],
])('%s fills the page or not', async (_, width, options, expected) => {
  resize(width);
  const closed = TestBed.inject(Common).showUibModal(Alertes, { id: 1 }, options);
  settle();
  expect(TestBed.inject(Modals).fillPage()).toBe(expected);
  expect(!!page().querySelector('.modal-fullscreen')).toBe(expected);
  page()
    .querySelector('input')!
    .dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }));
  expect(await closed).toBeUndefined();
  expect(TestBed.inject(Modals).fillPage()).toBe(false);
});

test('both taps of a double tap open one dialog, and the next tap after it another', async () => {
  const open = () => TestBed.inject(Common).showUibModal(Alertes, { id: 1 });
  const close = () => page().querySelector<HTMLElement>('[aria-label=Fermer]')!.click();
  for (let i = 0; i < 2; i++) {
    const closed = [open(), open()];
    settle();
    expect(texts('h2')).toEqual(['Alertes']);
    close();
    await Promise.all(closed);
  }
});

test('Enter pressed before a question is in focus does not ask it again; afterwards its button has the focus back', async () => {
  const button = document.body.appendChild(document.createElement('button'));
  button.focus();
  const typed = TestBed.inject(ConfirmDialog).prompt({ message: 'Nom' });
  expect(document.activeElement).toBe(document.body);
  settle();
  click('Annuler');
  await typed;
  await vi.waitFor(() => expect(document.activeElement).toBe(button));
  button.remove();
});

test('a question that "Back" or another address raises stays open; with its screen it goes', async () => {
  // Other files may have left the window at the address below, which would then change nothing.
  location.hash = '';
  const answered = TestBed.inject(ConfirmDialog).show('Quitter?');
  settle();
  for (const event of ['popstate', 'hashchange']) window.dispatchEvent(new Event(event));
  expect(texts('p')).toEqual(['Quitter?']);
  location.hash = '#!/account';
  expect(await answered).toBe('cancel');
});

test('Escape leaves a long text first; it closes a dialog also when nothing has the focus any more', async () => {
  const closed = TestBed.inject(Common).showUibModal(Alertes, { id: 1 });
  settle();
  const text = page().querySelector('textarea')!;
  text.focus();
  text.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }));
  document.body.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true, repeat: true }));
  expect([texts('h2'), document.activeElement]).toEqual([['Alertes'], document.body]);
  document.body.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }));
  expect(await closed).toBeUndefined();
});

test('a window that filled the page does so again, until it is made smaller', async () => {
  localStorage.clear();
  resize(1440);
  const open = () => {
    const options = { allowResize: true, windowClass: 'alertes' };
    const closed = TestBed.inject(Common).showUibModal(Alertes, { id: 1 }, options);
    settle();
    const label = page().querySelector('header button')!;
    return { closed, label: label.getAttribute('aria-label'), resize: () => (label as HTMLElement).click() };
  };
  const close = async ({ closed }: { closed: Promise<unknown> }) => {
    page().querySelector<HTMLElement>('[aria-label=Fermer]')!.click();
    await closed;
  };
  const first = open();
  expect(first.label).toBe('Agrandir');
  first.resize();
  await close(first);
  const second = open();
  expect(second.label).toBe('Réduire');
  second.resize();
  await close(second);
  expect(open().label).toBe('Agrandir');
});

test('a dialog that deletes and saves ends as all others do; its buttons rest while it works', async () => {
  const saving = Promise.withResolvers<void>();
  @Component({
    template: `<app-modal title="Groupe" canDelete>
      <button modalActions type="button" (click)="save()">Enregistrer</button>
    </app-modal>`,
    imports: [ModalFrame],
  })
  class Groupe {
    readonly modal = inject<Modal<void, void>>(Modal);
    private readonly work = working();
    readonly save = () => this.work(() => saving.promise);
  }
  const closed = TestBed.inject(Common).showUibModal(Groupe, undefined);
  settle();
  expect(texts('footer button')).toEqual(['Supprimer', 'Enregistrer', 'Annuler']);
  click('Enregistrer');
  settle();
  expect(texts('footer button:disabled')).toEqual(['Supprimer', 'Annuler']);
  saving.resolve();
  await vi.waitFor(() => expect(texts('footer button:disabled')).toEqual([]));
  click('Annuler');
  expect(await closed).toBeUndefined();
});

test('a dialog whose work needs a file that is gone shows no message of the browser', async () => {
  TestBed.configureTestingModule({ providers: [{ provide: ErrorHandler, useClass: Errors }] });
  const heard = vi.fn();
  const work = TestBed.runInInjectionContext(() => {
    TestBed.inject(Common).on(events.fileMissing, heard);
    return working();
  });
  vi.spyOn(console, 'error').mockReturnValue();
  const error = new TypeError('Failed to fetch dynamically imported module: http://localhost/chunk-A1.js');
  await work(() => Promise.reject(error));
  expect([heard.mock.calls.length, TestBed.inject(Modals).opened()]).toEqual([1, []]);
});

test.each([
  [
    'a choice, as the button that changes nothing',
    { okLabel: 'Supprimer', cancelLabel: 'Annuler' },
    'cancel',
  ],
  ['a message, as its only button', {}, 'ok'],
])('Escape closes %s', async (_, labels, answer) => {
  const answered = TestBed.inject(ConfirmDialog).show({ message: 'm', ...labels });
  settle();
  document.body.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }));
  expect(await answered).toBe(answer);
});

test('the second of a double tap on a button of a dialog does nothing', async () => {
  const sent = vi.fn();
  @Component({
    template: `<app-modal title="Envoi"><button modalActions (click)="send()">Envoyer</button></app-modal>`,
    imports: [ModalFrame],
  })
  class Envoi {
    readonly modal = inject<Modal<void, void>>(Modal);
    readonly send = sent;
  }
  void TestBed.inject(Common).showUibModal(Envoi, undefined);
  await vi.waitFor(() => expect(texts('footer button')).toEqual(['Envoyer']));
  for (const detail of [1, 2])
    page()
      .querySelector('footer button')!
      .dispatchEvent(new MouseEvent('click', { detail, bubbles: true, cancelable: true }));
  expect(sent).toHaveBeenCalledTimes(1);
});

interface Entered {
  readonly label: string;
  readonly rests?: string;
  readonly rows?: number;
  readonly isOpen?: boolean;
  readonly isListed?: boolean;
}

test.each<[string, Entered, string?]>([
  ['saves the dialog, with what was typed', { label: 'Enregistrer' }, 'Léa'],
  ['saves nothing while the button rests', { label: 'Enregistrer', rests: 'Léa' }],
  ['sends nothing', { label: 'Envoyer' }],
  ['begins a line where there are several', { label: 'Enregistrer', rows: 2 }],
  ['chooses from an open list', { label: 'Enregistrer', isOpen: true }],
  ['of a row leaves the other rows to be filled', { label: 'Enregistrer', isListed: true }],
])('Enter in a field %s', async (_, { label, rests, rows, isOpen, isListed }, expected) => {
  vi.useFakeTimers();
  const saved = vi.fn();
  @Component({
    template: `<app-modal title="Groupe">
      <app-field kind="text" label="Nom" delay="1000" [rows]="rows" [(value)]="nom" />
      <button modalActions matButton="filled" [disabled]="nom() === rests" (click)="saved(nom())">
        {{ label }}
      </button>
    </app-modal>`,
    imports: [Field, MatButton, ModalFrame],
  })
  class Groupe {
    readonly modal = inject<Modal<void, void>>(Modal);
    readonly nom = signal<string | null>('');
    readonly label = label;
    readonly rests = rests;
    readonly rows = rows ?? 1;
    readonly saved = saved;
  }
  void TestBed.inject(Common).showUibModal(Groupe, undefined);
  settle();
  const entry = page().querySelector<HTMLInputElement>('.entry')!;
  if (isOpen) entry.ariaExpanded = 'true';
  if (isListed) {
    const row = document.createElement('li');
    entry.closest('app-field')!.replaceWith(row);
    row.append(entry.closest('app-field')!);
  }
  entry.value = 'Léa';
  entry.dispatchEvent(new Event('input'));
  const press = () => new KeyboardEvent('keydown', { key: 'Enter', bubbles: true, cancelable: true });
  entry.dispatchEvent(press());
  settle();
  // She holds the key.
  vi.advanceTimersByTime(1000);
  entry.dispatchEvent(press());
  settle();
  expect(saved.mock.calls).toEqual(expected ? [[expected]] : []);
  dispatchEvent(new KeyboardEvent('keyup'));
  vi.runAllTimers();
  vi.useRealTimers();
});

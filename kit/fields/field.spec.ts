import { Component, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { ChoiceField } from './choice.ts';
import { Field } from './field.ts';
import { forgetUnread, holdUnread, unreadFields } from './unread.ts';

@Component({
  imports: [Field, ChoiceField],
  template: `
    <app-field kind="amount" label="Salaire" [(value)]="salaire" />
    <app-field kind="phone" label="Téléphone" [(value)]="telephone" />
    <app-field kind="text" label="Recherche" delay="500" [(value)]="recherche" />
    <app-choice label="Statut" [choices]="statuts" [(value)]="statut" />
    <app-choice label="Groupe" [choices]="groupes" [value]="groupes[1]!.value" />
    <app-field
      #cycle
      kind="text"
      label="Cycle"
      delay="500"
      value="lundi"
      (valueChange)="cycle.value.set('lundi')"
    />
  `,
})
class Form {
  readonly salaire = signal<number | null>(12);
  readonly telephone = signal<string | null>(null);
  readonly recherche = signal<string | null>(null);
  readonly statut = signal<number | string | null>('209');
  readonly statuts = [
    { value: 208, text: 'Actif' },
    { value: 209, text: 'Inactif' },
  ];
  readonly groupes = ['Renards', 'Poussins'].map((text) => ({ value: { text }, text }));
}

async function open() {
  const fixture = TestBed.createComponent(Form);
  await fixture.whenStable();
  const [salaire, telephone, recherche] = fixture.nativeElement.querySelectorAll(
    'input',
  ) as HTMLInputElement[];
  const type = async (entry: HTMLInputElement, text: string, cursor = text.length) => {
    entry.dispatchEvent(new Event('focus'));
    entry.value = text;
    entry.setSelectionRange(cursor, cursor);
    entry.dispatchEvent(new Event('input'));
    await fixture.whenStable();
  };
  const leave = async (entry: HTMLInputElement) => {
    entry.dispatchEvent(new Event('blur'));
    await fixture.whenStable();
  };
  return { fixture, form: fixture.componentInstance, salaire, telephone, recherche, type, leave };
}

test('an amount follows while it is typed, and takes its form when the field is left', async () => {
  const { form, salaire, type, leave } = await open();
  await type(salaire, '9,');
  expect([form.salaire(), salaire.value]).toEqual([9, '9,']);
  await type(salaire, '9,359');
  await leave(salaire);
  expect([form.salaire(), salaire.value]).toEqual([9.35, '9,35\u00a0$']);
});

test('an entry that its screen takes back at once is gone, however quickly the field was left', async () => {
  const { fixture, leave } = await open();
  const cycle = (fixture.nativeElement as HTMLElement).querySelector<HTMLInputElement>(
    'app-field:last-child input',
  )!;
  cycle.value = '';
  cycle.dispatchEvent(new Event('input'));
  await leave(cycle);
  expect(cycle.value).toBe('lundi');
});

test('a text that is not understood stays, is explained, and is known to those who save', async () => {
  const { fixture, form, salaire, type, leave } = await open();
  await type(salaire, 'neuf');
  await leave(salaire);
  expect([form.salaire(), salaire.value]).toEqual([12, 'neuf']);
  expect(fixture.nativeElement.querySelector('[role=alert]').textContent).toContain('Écrivez un montant');
  expect(unreadFields()).toMatchObject([
    { label: 'Salaire', text: 'neuf', message: 'Écrivez un montant, comme 9,35.' },
  ]);
  forgetUnread();
  await fixture.whenStable();
  expect([salaire.value, unreadFields()]).toEqual(['12,00\u00a0$', []]);
});

test('a phone number takes its form at every keystroke, and the cursor stays behind its digit', async () => {
  const { form, telephone, type, leave } = await open();
  await type(telephone, '514-555.1234 poste 12');
  expect([form.telephone(), telephone.value]).toEqual(['514555123412', '(514) 555-1234, 12']);
  await type(telephone, '(5149) 555-1234', 5);
  expect([telephone.value, telephone.selectionStart]).toEqual(['(514) 955-5123, 4', 7]);
  await type(telephone, '1'.repeat(30));
  await leave(telephone);
  expect([form.telephone(), telephone.value]).toEqual(['51495551234', '1'.repeat(30)]);
});

test('a delayed field follows after a pause, or when it is left', async () => {
  const { form, recherche, type, leave } = await open();
  await type(recherche, 'léa');
  expect(form.recherche()).toBeNull();
  await leave(recherche);
  expect(form.recherche()).toBe('léa');
});

test('a number and its text form are the same choice', async () => {
  const { fixture, form } = await open();
  const select = fixture.nativeElement.querySelector('select') as HTMLSelectElement;
  expect(select.selectedOptions[0].text).toBe('Inactif');
  select.selectedIndex = 0;
  select.dispatchEvent(new Event('change'));
  expect(form.statut()).toBe(208);
});

test('a choice among records shows the chosen one', async () => {
  const { fixture } = await open();
  const [, groupe] = fixture.nativeElement.querySelectorAll('select') as HTMLSelectElement[];
  expect(groupe!.value).toBe('Poussins');
});

test.each([
  ['the key of a closed group', [{ value: 'b81', text: 'Poussins' }], 'a27', "(n'est plus offert)"],
  ['a number of minutes', [{ value: 5, text: '5 minutes' }], 7, '7'],
])('%s that is no longer offered', async (_, choices, value, text) => {
  const fixture = TestBed.createComponent(ChoiceField);
  for (const [name, input] of Object.entries({ label: 'Choix', choices, value }))
    fixture.componentRef.setInput(name, input);
  await fixture.whenStable();
  expect((fixture.nativeElement as HTMLElement).querySelector('select')!.selectedOptions[0]!.text).toBe(text);
});

test('what is chosen in an empty field shows, and not its neighbour', async () => {
  const fixture = TestBed.createComponent(ChoiceField);
  const choices = ['Érables', 'Rivière', 'Pins'].map((text, value) => ({ value, text }));
  for (const [name, input] of Object.entries({ label: 'Installation', choices }))
    fixture.componentRef.setInput(name, input);
  await fixture.whenStable();
  const entry = (fixture.nativeElement as HTMLElement).querySelector('select')!;
  entry.selectedIndex = 1;
  entry.dispatchEvent(new Event('change'));
  await fixture.whenStable();
  expect([fixture.componentInstance.value(), entry.selectedOptions[0]!.text]).toEqual([0, 'Érables']);
});

test.each([
  ['below the least', { min: 0, max: 99 }, '-5', 'Écrivez un nombre de 0 à 99.'],
  ['above the most', { min: 0, max: 99 }, '99,5', 'Écrivez un nombre de 0 à 99.'],
  ['below the only bound', { min: 0 }, '-2', 'Écrivez un nombre à partir de 0.'],
  ['no number at all', { min: 0 }, 'deux', 'Écrivez un nombre, comme 9,35.'],
  ['within its bounds', { min: 0, max: 99 }, '0,75', undefined],
])('a number %s', async (_, bounds, text, message) => {
  const fixture = TestBed.createComponent(Field<'number'>);
  for (const [name, input] of Object.entries({ kind: 'number', label: 'Pause', value: 1, ...bounds }))
    fixture.componentRef.setInput(name, input);
  await fixture.whenStable();
  const entry = (fixture.nativeElement as HTMLElement).querySelector('input')!;
  entry.value = text;
  entry.dispatchEvent(new Event('input'));
  entry.dispatchEvent(new Event('blur'));
  await fixture.whenStable();
  expect(fixture.nativeElement.querySelector('[role=alert]')?.textContent).toBe(message);
  expect(fixture.componentInstance.value()).toBe(message ? 1 : 0.75);
});

test.each([
  ['the temperature of a freezer', undefined, null],
  ['hours', 0, 'decimal'],
])('the keyboard of a phone has a minus sign where %s may need one', async (_, min, expected) => {
  const fixture = TestBed.createComponent(Field<'number'>);
  for (const [name, input] of Object.entries({ kind: 'number', label: 'Nombre', min }))
    fixture.componentRef.setInput(name, input);
  await fixture.whenStable();
  const entry = (fixture.nativeElement as HTMLElement).querySelector('input')!;
  expect(entry.getAttribute('inputmode')).toBe(expected);
});

test('the button of a picker leaves the focus in its field', async () => {
  const fixture = TestBed.createComponent(Field<'date'>);
  for (const [name, input] of Object.entries({ kind: 'date', label: 'Naissance' }))
    fixture.componentRef.setInput(name, input);
  await fixture.whenStable();
  const press = new Event('mousedown', { cancelable: true });
  (fixture.nativeElement as HTMLElement).querySelector('button')!.dispatchEvent(press);
  expect(press.defaultPrevented).toBe(true);
});

test('an hour is chosen from a list that holds the present one too', async () => {
  const fixture = TestBed.createComponent(Field<'time'>);
  for (const [name, input] of Object.entries({ kind: 'time', label: 'Arrivée', value: 'PT7H50M' }))
    fixture.componentRef.setInput(name, input);
  await fixture.whenStable();
  const list = (fixture.nativeElement as HTMLElement).querySelector('select')!;
  expect([...list.options].map(({ label }) => label).slice(30, 34)).toEqual([
    '07:30',
    '07:45',
    '07:50',
    '08:00',
  ]);
  expect(list.value).toBe('07:50');
  list.value = '08:00';
  list.dispatchEvent(new Event('change'));
  expect(fixture.componentInstance.value()).toBe('PT8H');
});

test('a pasted text that is cut says so, until it is shorter', async () => {
  const fixture = TestBed.createComponent(Field<'text'>);
  for (const [name, input] of Object.entries({ kind: 'text', label: 'SMS', rows: 6, maxlength: 10 }))
    fixture.componentRef.setInput(name, input);
  await fixture.whenStable();
  const entry = (fixture.nativeElement as HTMLElement).querySelector('textarea')!;
  const problem = () => fixture.nativeElement.querySelector('[role=alert]')?.textContent;
  const paste = async (text: string) => {
    const clipboardData = { getData: () => text };
    entry.dispatchEvent(Object.assign(new Event('paste'), { clipboardData }));
    entry.value = (entry.value + text).slice(0, 10);
    entry.dispatchEvent(new Event('input'));
    await fixture.whenStable();
  };
  await paste('Fermé');
  expect(problem()).toBeUndefined();
  await paste(' lund\r\n');
  expect(problem()).toBeUndefined();
  await paste(' lundi matin');
  expect(problem()).toContain('dépasse 10 caractères');
  entry.value = 'Fermé';
  entry.dispatchEvent(new Event('input'));
  await fixture.whenStable();
  expect(problem()).toBeUndefined();
});

test('a message waits for the finger that left the field, and what it tapped leads back to the field', async () => {
  const { fixture, salaire, type, leave } = await open();
  const page = fixture.nativeElement as HTMLElement;
  document.body.append(page);
  const send = page.appendChild(document.createElement('button'));
  const sent = vi.fn();
  send.addEventListener('click', sent);
  holdUnread(page, 'button');
  await type(salaire, 'neuf');

  const finger = (event: string) => send.dispatchEvent(new Event(event, { bubbles: true }));
  finger('pointerdown');
  await leave(salaire);
  expect(page.querySelector('[role=alert]')).toBeNull();
  finger('pointerup');
  send.click();
  await vi.waitFor(() => expect(page.querySelector('[role=alert]')).toBeTruthy());
  expect([sent.mock.calls.length, document.activeElement]).toEqual([0, salaire]);

  await type(salaire, '9');
  send.click();
  expect(sent).toHaveBeenCalledTimes(1);
});

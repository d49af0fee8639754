import { type Read, readDate, readNumber, readPhone, readTime } from './read.ts';
import {
  digits,
  nas,
  phonenumber,
  phonenumbernoext,
  toTime,
  writeAmount,
  writeDate,
  writeNumber,
} from './write.ts';

/** How one kind of value is written in a field, and read from it. */
export interface Format<V> {
  readonly read: (text: string) => Read<V>;
  readonly write: (value: V) => string;
  /** What to say of a text that `read` doesn't understand. */
  readonly refusal: string;
  readonly inputMode?: 'decimal' | 'tel' | 'numeric' | 'email';
  /** The browser's own picker that helps to choose a value. */
  readonly picker?: 'date' | 'time';
  /** What shows when the mouse rests on the field. */
  readonly title?: string;
  /** The text takes its form at every keystroke. */
  readonly live?: boolean;
}

const phoneUpTo = (most: number) => (text: string) => {
  const all = readPhone(text);
  return all && all.length > (all.startsWith('1') ? most + 1 : most) ? undefined : all;
};

export const formats = {
  text: { read: (text) => text || null, write: (value) => value, refusal: '' } satisfies Format<string>,
  /** An address that was pasted, or that a phone completed, often brings a blank along. */
  email: {
    read: (text) => text.trim() || null,
    write: (value) => value,
    refusal: '',
    inputMode: 'email',
  } satisfies Format<string>,
  number: {
    read: readNumber,
    write: writeNumber,
    refusal: 'Écrivez un nombre, comme 9,35.',
    inputMode: 'decimal',
  } satisfies Format<number>,
  /** Minutes, days, people. */
  whole: {
    read: (text) => {
      const value = readNumber(text);
      return typeof value === 'number' && !Number.isInteger(value) ? undefined : value;
    },
    write: writeNumber,
    refusal: 'Écrivez un nombre entier, comme 12.',
    inputMode: 'numeric',
  } satisfies Format<number>,
  amount: {
    // Decimals beyond the cents are cut, not rounded.
    read: (text) => readNumber(text.replace(/([.,]\d\d)\d+(?=\D*$)/, '$1')),
    write: writeAmount,
    refusal: 'Écrivez un montant, comme 9,35.',
    inputMode: 'decimal',
  } satisfies Format<number>,
  date: {
    read: readDate,
    write: writeDate,
    refusal: 'Écrivez une date, comme 2026-03-05 ou 5 mars 2026.',
    picker: 'date',
  } satisfies Format<Date>,
  time: {
    read: readTime,
    write: toTime,
    refusal: 'Écrivez une heure, comme 8:30.',
    picker: 'time',
  } satisfies Format<string>,
  phone: {
    read: phoneUpTo(20),
    write: phonenumber,
    title: 'Téléphone (999) 999-9999',
    refusal: "Écrivez un seul numéro, avec l'indicatif régional, comme 514 555-1234 poste 12.",
    inputMode: 'tel',
    live: true,
  } satisfies Format<string>,
  phoneWithoutExtension: {
    read: phoneUpTo(10),
    write: phonenumbernoext,
    title: 'Téléphone (999) 999-9999',
    refusal: "Écrivez un seul numéro, avec l'indicatif régional, comme 514 555-1234.",
    inputMode: 'tel',
    live: true,
  } satisfies Format<string>,
  nas: {
    read: (text) => (digits(text).length > 9 ? undefined : digits(text)),
    write: nas,
    title: 'N.A.S. eg: 555 555 555',
    refusal: "Un numéro d'assurance sociale a neuf chiffres.",
    inputMode: 'numeric',
    live: true,
  } satisfies Format<string>,
};

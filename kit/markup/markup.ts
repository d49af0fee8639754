import { unbroken } from '../text/unbroken.ts';

declare const safe: unique symbol;

/** Markup that is safe to show. Only `html`, `lines` and `sanitize` make it. */
export interface Markup {
  readonly markup: string;
  readonly [safe]: true;
}

/** What dialogs, notifications and cells show: a text as it stands, or markup. */
export type Text = string | Markup;

type Part = Text | number | null | undefined | readonly Part[];

const entities: Record<string, string> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&#39;',
};
const escape = (text: string): string => text.replace(/[&<>"']/g, (sign) => entities[sign]);

export const isMarkup = (value: unknown): value is Markup =>
  typeof value === 'object' && value !== null && 'markup' in value;

const partOf = (part: Part): string => {
  if (part === null || part === undefined) return '';
  if (Array.isArray(part)) return part.map(partOf).join('');
  return isMarkup(part) ? part.markup : escape(String(part));
};

/** Declares a string to be safe. For this folder only: everyone else writes `html` or calls `sanitize`. */
export const trusted = (markup: string): Markup => ({ markup }) as Markup;

/**
 * Markup with values put in: html`<b>${nom}</b> est arrivé.` Texts are escaped, markup stays, lists are joined.
 * A value stands between elements or in a quoted attribute, never in an address, a style or a script.
 */
export const html = (texts: TemplateStringsArray, ...parts: Part[]): Markup =>
  trusted(texts.map(unbroken).reduce((before, text, i) => before + partOf(parts[i - 1]) + text));

/** A text with its line breaks. */
export const lines = (text: Text): Markup =>
  isMarkup(text) ? text : trusted(escape(unbroken(text)).replace(/\r\n|\r|\n/g, '<br>'));

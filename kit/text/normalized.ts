/** No language puts as many signs on one letter. */
const most = /(\p{M}{30})\p{M}+/gu;

/**
 * `text.normalize(form)` for what anybody may have written. Putting the signs on one letter in order takes as long as their number
 * squared: a hundred thousand of them, in one name, stop a server or a page for seconds.
 */
export const normalized = (text: string, form: 'NFC' | 'NFD' | 'NFKC'): string =>
  // Names are short, and lists fold thousands of them.
  (text.length > 30 ? text.replace(most, '$1') : text).normalize(form);

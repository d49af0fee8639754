/** No line of a French text begins with a sign or with the end of « », nor ends with their beginning. */
export const unbroken = (text: string): string =>
  text.replace(/« | (?=»|[:;!?](?:\s|$))/g, (found) => found.replace(' ', '\u00a0'));

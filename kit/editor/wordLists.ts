/** A list as the first of its drawn marks says: "·" and "o" are bullets; "3.", "b)" and "i." count. */
function beginList(mark: string): HTMLElement {
  const [, count] = /^\(?([\da-z]+)[.)]/i.exec(mark) ?? [];
  if (!count) return document.createElement('ul');
  const list = document.createElement('ol');
  const isLetter = /^[a-z]$/i.test(count) && !/i/i.test(count);
  list.type = /\d/.test(count) ? '1' : (isLetter ? 'a' : 'i')[count < 'a' ? 'toUpperCase' : 'toLowerCase']();
  const start = isLetter ? parseInt(count, 36) - 9 : Number(count);
  if (start > 1) list.start = start;
  return list;
}

/**
 * Word writes the items of a list as paragraphs that begin with a drawn mark, and leaves their margins behind: pasted, they
 * would begin outside the page, where nobody sees the marks.
 */
export function withLists(markup: string): string {
  if (!markup.includes('mso-list')) return markup;
  const { body } = new DOMParser().parseFromString(markup, 'text/html');
  /** Those that the next item may belong to, the outermost first. */
  let open: HTMLElement[] = [];
  for (const line of body.querySelectorAll<HTMLElement>('p[style*="mso-list"]')) {
    const drawn = line.querySelector('[style*="mso-list:Ignore"]');
    const [, level] = /mso-list:\s*l\d+ level(\d)/.exec(line.getAttribute('style')!) ?? [];
    if (!drawn || !level) continue;
    if (line.previousElementSibling !== open[0]) open = [];
    const depth = Math.min(Number(level), open.length + 1);
    const list = beginList(drawn.textContent.trim());
    if (open[depth - 1]?.tagName !== list.tagName) {
      if (depth > 1) open[depth - 2]!.append(list);
      else line.before(list);
      open[depth - 1] = list;
    }
    open.length = depth;
    drawn.remove();
    const item = document.createElement('li');
    item.append(...line.childNodes);
    open[depth - 1]!.append(item);
    line.remove();
  }
  return body.innerHTML;
}

/**
 * Gathers every icon that the sources name (`fa-…`) into one small file, which all pages share:
 * node kit/icons/sprite.js dist/shell/assets/icons.svg
 */
import { existsSync, globSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';
import { fileURLToPath } from 'node:url';

const root = fileURLToPath(new URL('../../', import.meta.url));
const icons = `${root}node_modules/@fortawesome/fontawesome-free/svgs-full`;
/** Names that only the paid set draws, and the free icon shown in their place. */
const free = JSON.parse(readFileSync(new URL('free.json', import.meta.url), 'utf8'));

const names = new Set(Object.keys(free));
for (const file of globSync('{shell,app,kit,domain,bridge}/**/*.{ts,html}', { cwd: root })) {
  for (const [name] of readFileSync(root + file, 'utf8').matchAll(/\bfa-[a-z0-9]+(?:-[a-z0-9]+)*\b(?!-)/g)) {
    names.add(name);
  }
}

const unknown = [];
const symbols = [...names].sort().map((name) => {
  const icon = free[name] ?? name.slice(3);
  const file = ['solid', 'brands'].map((set) => `${icons}/${set}/${icon}.svg`).find(existsSync);
  if (!file) return unknown.push(name);
  const drawing = readFileSync(file, 'utf8').replace(/<!--.*?-->/s, '');
  const [, box, paths] = /viewBox="([^"]+)"[^>]*>(.*)<\/svg>/s.exec(drawing);
  return `<symbol id="${name}" viewBox="${box}">${paths}</symbol>`;
});
if (unknown.length) {
  console.error(
    `No free icon is called ${unknown.join(', ')}: choose another, or name one in kit/icons/free.json.`,
  );
  process.exit(1);
}

const [target] = process.argv.slice(2);
mkdirSync(dirname(target), { recursive: true });
writeFileSync(
  target,
  `<svg xmlns="http://www.w3.org/2000/svg"><!-- Font Awesome Free, https://fontawesome.com/license/free (CC BY 4.0) -->\n${symbols.join('\n')}\n</svg>\n`,
);

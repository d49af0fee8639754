/**
 * Lets Chromium compile a screen while its files are read, beside the page: else each function waits for the first visit.
 * For files that every start needs it would cost more than it gains. `node kit/page/compileAhead.js dist/app presence`
 */
import { globSync, readFileSync, writeFileSync } from 'node:fs';

const [folder, screen] = process.argv.slice(2);
const read = (name) => readFileSync(`${folder}/${name}`, 'utf8');
const [main] = globSync('main-*.js', { cwd: folder });
const [, first] = new RegExp(`\\b${screen}:\\s*\\(\\)\\s*=>\\s*import\\(.\\./(.+?\\.js)`).exec(read(main));

// What a file names joins the set while it is gone through.
const files = new Set([first]);
for (const file of files) {
  for (const [, name] of read(file).matchAll(/(?:from|import)\s*["'`]\.\/(.+?\.js)/g)) {
    if (name !== main) files.add(name);
  }
}
for (const file of files) writeFileSync(`${folder}/${file}`, `//# allFunctionsCalledOnLoad\n${read(file)}`);

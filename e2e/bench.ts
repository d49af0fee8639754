import { readdir } from 'node:fs/promises';
import { join } from 'node:path';
import type { Measured } from './measure.ts';

const folder = join(import.meta.dirname, 'bench');
const measured: Measured = (name, value, unit, goal) =>
  console.log(`${name.padEnd(60)} ${value.toFixed().padStart(6)} ${unit}   (goal: ${goal})`);
/** All figures, or those of some files: `node e2e/bench.ts tablette`. */
const asked = process.argv.slice(2);
const files = (await readdir(folder)).filter((file) => !asked.length || asked.includes(file.slice(0, -3)));
// One after the other: figures taken together would disturb one another.
for (const file of files.sort()) {
  const { default: measure } = (await import(join(folder, file))) as {
    default: (measured: Measured) => Promise<void>;
  };
  await measure(measured);
}
process.exit();

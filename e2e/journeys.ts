import { globSync, statSync } from 'node:fs';
import { availableParallelism } from 'node:os';
import { join } from 'node:path';
import { run } from 'node:test';
import { spec } from 'node:test/reporters';

const sizeOf = (file: string) => statSync(file).size;
/** The long ones come first: the last one would run alone. */
const files = globSync(join(import.meta.dirname, '*.test.ts')).sort((a, b) => sizeOf(b) - sizeOf(a));

// A journey waits for half of its time, so that a file for each core leaves room for its browser.
run({ files, concurrency: availableParallelism() })
  .on('test:fail', () => (process.exitCode = 1))
  .compose(new spec())
  .pipe(process.stdout);

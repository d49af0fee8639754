import { execFileSync, spawnSync } from 'node:child_process';
import { existsSync } from 'node:fs';
import { createRequire } from 'node:module';
import { delimiter, dirname, join } from 'node:path';
import { chromium } from 'playwright-core';

const works = (program: string) => spawnSync(program, ['--version']).status === 0;

/** An installed browser of the machine, else the one that playwright-core has brought. */
export function findChromium(): string | undefined {
  const brought = chromium.executablePath();
  const folders = process.env['PATH']?.split(delimiter) ?? [];
  // The one without a window does the same in a third of the time.
  const names = ['chromium-headless-shell', 'chromium', 'google-chrome', 'chromium-browser'];
  const installed = names.flatMap((name) => folders.map((folder) => join(folder, name)));
  return [...installed, brought].find((program) => existsSync(program) && works(program));
}

/** Brings a browser to a machine without one: the package of Debian where that is allowed, else a download. */
function installChromium() {
  const run = (program: string, ...args: string[]) => execFileSync(program, args, { stdio: 'inherit' });
  console.log('No Chromium found: installing one for the journeys.');
  if (process.getuid?.() === 0 && works('apt-get')) {
    for (const name of ['chromium-headless-shell', 'chromium']) {
      try {
        run('apt-get', 'update', '-qq');
        run('apt-get', 'install', '-y', '-qq', '--no-install-recommends', name);
        if (findChromium()) return;
      } catch {
        // Not every distribution has the package.
      }
    }
  }
  const cli = join(dirname(createRequire(import.meta.url).resolve('playwright-core')), 'cli.js');
  run(process.execPath, cli, 'install', 'chromium');
}

if (import.meta.main && !findChromium()) installChromium();

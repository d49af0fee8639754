import type { Page, Request } from 'playwright-core';
import { arrive, Person } from '../app.ts';
import { type Measured, median } from '../measure.ts';

export default async function measure(measured: Measured): Promise<void> {
  const known = (await arrive()).page;
  const browser = known.context().browser()!;
  const runs = 7;
  const pages: Page[] = [];
  while (pages.length < runs) pages.push(await browser.newPage()); // each with an empty cache of its own
  const coldStart = await median(runs, async () => {
    const page = pages.pop()!;
    await page.goto(known.url());
    await page.locator('#btnConnectWithEmail').click();
    await page.getByLabel('Adresse courriel').waitFor();
  });
  measured('from an empty browser to the fields of the sign-in', coldStart, 'ms', 1000);

  const person = new Person(await browser.newPage());
  const shell = follow(person.page, '/');
  await person.page.goto(known.url());
  // Told by the page itself: a moment later the dialogs load behind it.
  await person.page.getByText('Bienvenue').waitFor();
  measured("script before the shell's first page", await shell.size(), 'kB', 130);

  const app = follow(person.page, '/assets/sub/');
  await person.signIn('direction');
  await person.open('Liste', 'Enfant');
  measured('script of the management application that comes with the sign-in', await app.size(), 'kB', 300);
}

/** Adds up the compressed scripts of one application until it asks for a token. The first screen is among them, since typing takes longer. */
function follow(page: Page, base: string) {
  const scripts: Request[] = [];
  let done = false;
  page.on('request', (request) => {
    const { pathname } = new URL(request.url());
    const folder = pathname.slice(0, pathname.lastIndexOf('/') + 1);
    done ||= scripts.length > 0 && pathname.toLowerCase() === '/token';
    if (!done && folder === base && request.resourceType() === 'script') scripts.push(request);
  });
  return {
    async size() {
      done = true;
      const sizes = await Promise.all(scripts.map((request) => request.sizes()));
      return sizes.reduce((sum, { responseBodySize }) => sum + responseBodySize, 0) / 1000;
    },
  };
}

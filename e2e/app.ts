import { execFileSync } from 'node:child_process';
import { after } from 'node:test';
import { type Browser, type FrameLocator, type Locator, type Page, chromium } from 'playwright-core';
import { frameId } from '../bridge/messages.ts';
import { createBackend } from '../server/backend.ts';

export interface Device {
  readonly width?: number;
  readonly height?: number;
  /** Added to the address of the page: `device=iphone`. */
  readonly query?: string;
}

/** One back-end with its own data and one browser for each file of journeys. */
export const backend = await createBackend();
const address = await backend.listen();
const browser: Browser = await chromium.launch({
  executablePath: execFileSync('which', ['chromium'], { encoding: 'utf8' }).trim(),
  args: ['--no-sandbox'],
});
after(async () => {
  await browser.close();
  await backend.close();
});

/** A person at a device of her own, who signs in with one of the demonstration accounts. */
export async function signIn(account: string, device: Device = {}): Promise<Person> {
  const { width = 1440, height = 900, query = '' } = device;
  const viewport = { width, height };
  const context = await browser.newContext({ viewport, locale: 'fr-CA', timezoneId: 'America/Montreal' });
  context.setDefaultTimeout(10_000);
  const person = new Person(await context.newPage());
  await person.page.goto(`${address}/?${query}`);
  await person.tap('Se connecter avec mon adresse courriel');
  await person.fill('Adresse courriel', `${account}@demo.example`);
  await person.fill('Mot de passe', 'demo');
  await person.tap('Se connecter');
  await person.page.locator(`#${frameId}`).waitFor();
  return person;
}

/** What a person does and sees. Names are those that she reads, or that a screen reader tells her. */
export class Person {
  readonly page: Page;
  /** The screens of the daily work. */
  readonly work: FrameLocator;

  constructor(page: Page) {
    this.page = page;
    this.work = page.frameLocator(`#${frameId}`);
  }

  /** Opens an entry of the menus: `open('Liste', 'Enfant')`. */
  async open(entry: string, group = 'Auj.'): Promise<void> {
    await this.page.getByRole('button', { name: group, exact: true }).click();
    const tab = this.page.getByRole('button', { name: entry, exact: true });
    const more = this.page.getByRole('button', { name: 'Plus', exact: true });
    await tab.or(more).first().waitFor();
    if (!(await tab.isVisible())) await more.first().click();
    await tab.click();
  }

  /** Taps a button, a link or a text, in the menus or on the screen. */
  async tap(name: string): Promise<void> {
    await (
      await this.find((place) => place.getByRole('button', { name, exact: true }).or(place.getByText(name)))
    ).click();
  }

  async fill(label: string, text: string): Promise<void> {
    await (await this.find((place) => place.getByLabel(label, { exact: true }))).fill(text);
  }

  async sees(...texts: (string | RegExp)[]): Promise<void> {
    for (const text of texts) await this.find((place) => place.getByText(text));
  }

  /** The text is gone, or goes within a moment. */
  async seesNo(text: string | RegExp): Promise<void> {
    for (const place of [this.page, this.work]) {
      await place.getByText(text).filter({ visible: true }).first().waitFor({ state: 'hidden' });
    }
  }

  /** The first visible match, on the screen or around it. */
  private async find(search: (place: Page | FrameLocator) => Locator): Promise<Locator> {
    const places = [this.page, this.work].map((place) => search(place).filter({ visible: true }).first());
    return Promise.any(places.map(async (found) => (await found.waitFor(), found)));
  }
}

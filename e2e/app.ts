import assert from 'node:assert/strict';
import { randomUUID } from 'node:crypto';
import { join } from 'node:path';
import { after, afterEach } from 'node:test';
import { setTimeout as pause } from 'node:timers/promises';
import axe, { type default as Axe } from 'axe-core';
import { type FrameLocator, type Locator, type Page, type Route, chromium } from 'playwright-core';
import type { SimulatedDevice } from '#bridge/device';
import { frameId } from '#bridge/messages';
import { profilesOf } from '../server/accounts/profiles.ts';
import { createBackend } from '../server/backend.ts';
import { findChromium } from './chromium.ts';
import { beginMorning } from './morning.ts';

export interface Device {
  readonly width?: number;
  readonly height?: number;
  /** It has no mouse. */
  readonly touch?: boolean;
  /** Added to the address of the page: `device=iphone`. */
  readonly query?: string;
  /** Where it believes to be. */
  readonly timezoneId?: string;
  readonly userAgent?: string;
  /** Runs in each page before anything else. An arrow function: the text of a method would be no script. */
  readonly before?: () => void;
}

/** One back-end with its own data and one browser for each file of journeys. */
export const backend = await createBackend();
beginMorning(backend.databases.cpe);
const address = await backend.listen();
const browser = await chromium.launch({ executablePath: findChromium(), args: ['--no-sandbox'] });
let people: Person[] = [];

afterEach(async (context) => {
  const { passed, name } = context as unknown as { passed: boolean; name: string };
  for (const [i, { page }] of people.entries()) {
    const file = `${name.replace(/[^\p{L}\d]+/gu, '-')}-${i + 1}.png`;
    if (!passed && !page.isClosed())
      await page.screenshot({ path: join(import.meta.dirname, 'screenshots', file) });
    // What is still intercepted has nobody to answer any more.
    for (const tab of page.context().pages()) await tab.unrouteAll({ behavior: 'ignoreErrors' });
    await page.context().close();
  }
  people = [];
});
after(async () => {
  await browser.close();
  await backend.close();
});

/** A person whose session with one of the demonstration accounts is open: who signs in herself has just arrived. */
export async function signIn(account: string, device: Device = {}): Promise<Person> {
  const simulated = new URLSearchParams(device.query).get('device');
  const deviceId = simulated ? `simulated-${simulated}` : randomUUID();
  const person = await arrive(device, { deviceId, session: await openSession(account, deviceId) });
  await person.page.locator(`#${frameId}`).waitFor();
  return person;
}

/** What the sign-in page keeps once the password was right. */
async function openSession(account: string, device_id: string): Promise<string> {
  const email = `${account}@demo.example`;
  const payload = { grant_type: 'password', username: email, password: 'demo', device_id };
  const answer = await backend.app.inject({ method: 'POST', url: '/token', payload });
  const { access_token: id_token, refresh_token } = answer.json<Record<string, string>>();
  const authentication = JSON.stringify(profilesOf(backend, email));
  return JSON.stringify({ id_token, refresh_token, email, authentication, loginPending: 'true' });
}

/** A person before the first page, at a device of her own, which may have kept something. */
export async function arrive(
  device: Device = {},
  kept?: { readonly deviceId: string; readonly session: string },
): Promise<Person> {
  const { width = 1440, height = 900, query = '', touch: hasTouch = false } = device;
  const { timezoneId = 'America/Montreal', userAgent, before } = device;
  const viewport = { width, height };
  const context = await browser.newContext({ viewport, hasTouch, locale: 'fr-CA', timezoneId, userAgent });
  if (before) await context.addInitScript(before);
  const person = new Person(await context.newPage(), hasTouch);
  people.push(person);
  if (kept) {
    await person.page.goto(`${address}/assets/environment.json`);
    await person.page.evaluate(({ deviceId, session }) => {
      localStorage.setItem('deviceId', deviceId);
      sessionStorage.setItem('session', session);
    }, kept);
  }
  await person.page.goto(`${address}/?${query}`);
  return person;
}

/** Opens one more tab in the same browser. */
export async function openTab({ page }: Person, path = '/'): Promise<Person> {
  const person = new Person(await page.context().newPage());
  people.push(person);
  await person.page.goto(address + path);
  return person;
}

/** A new version was installed: these scripts of the open page are gone, until it loads itself or its frame anew. */
export async function replaceVersion({ page }: Person, scripts: string): Promise<void> {
  let areGone = true;
  await page.route(scripts, (route) => (areGone ? route.fulfill({ status: 404 }) : route.continue()));
  page.on('request', (request) => {
    if (request.isNavigationRequest()) areGone = false;
  });
}

/** Screens show a change before the server has it. A wait in vain ends too: the journey then tells what is missing. */
export async function until(holds: () => boolean): Promise<void> {
  for (const end = Date.now() + patience; !holds() && Date.now() < end;) await pause(50);
}

/** Runs in the page. */
async function findFaults(): Promise<string[]> {
  const { axe } = window as unknown as { axe: typeof Axe };
  const { violations } = await axe.run(document, {
    resultTypes: ['violations'],
    runOnly: ['wcag2a', 'wcag2aa', 'wcag21a', 'wcag21aa', 'best-practice'],
    iframes: false,
    // A child's card is called by her name; her state follows as its description.
    rules: { 'label-content-name-mismatch': { enabled: false } },
  });
  return violations
    .filter(({ impact }) => impact === 'serious' || impact === 'critical')
    .flatMap(({ id, nodes }) => nodes.map(({ html }) => `${id}: ${html.slice(0, 200)}`));
}

/** Signs on the page that a parent gets. */
export async function signAsParent(page: Page): Promise<void> {
  await page.getByText('Signez ici').waitFor();
  const pad = (await page.locator('canvas').boundingBox())!;
  await page.mouse.move(pad.x + 20, pad.y + 20);
  await page.mouse.down();
  await page.mouse.move(pad.x + 120, pad.y + 60, { steps: 5 });
  await page.mouse.up();
  await page.getByRole('button', { name: 'Signer' }).click();
  await page.getByText('Votre signature est enregistrée').waitFor();
}

type Place = Page | FrameLocator | Locator;
type Search = (place: Place) => Locator;
/** Long enough for a busy machine; nobody waits for it otherwise. */
const patience = 30_000;
const controls = [
  'button',
  'link',
  'tab',
  'menuitem',
  'menuitemradio',
  'option',
  'checkbox',
  'radio',
] as const;
/** What a person takes for one thing: a row, a card, a line of a list. */
const things =
  'tr, li, button, article, [role=row], [role=listitem], [role=option], [role=button], [role=group], [role=dialog]';

/** What a person does and sees. Names are those that she reads, or that a screen reader tells her. */
export class Person {
  readonly page: Page;
  /** The screens of the daily work. */
  readonly work: FrameLocator;
  private readonly press: 'click' | 'tap';

  constructor(page: Page, hasTouch = false) {
    this.page = page;
    this.press = hasTouch ? 'tap' : 'click';
    this.work = page.frameLocator(`#${frameId}`);
  }

  /** Fills in the sign-in, and sends it. */
  async signIn(account: string, password = 'demo'): Promise<void> {
    await this.tap(/courriel$/);
    await this.fill('Adresse courriel', `${account}@demo.example`);
    await this.fill('Mot de passe', password);
    await this.tap('Se connecter');
  }

  async signOut(): Promise<void> {
    await this.tap('Mon profil');
    await this.tap('Se déconnecter');
    await this.sees('Voulez-vous vous déconnecter?');
    await this.tap('Se déconnecter');
    await this.sees('Bienvenue');
  }

  /**
   * Answers these requests in the server's place: so many of them, or until the result is called. The browser goes on
   * asking for the others, since one that is on its way when it stops to ask gets lost at times.
   */
  async intercept(address: string, answer: (route: Route) => unknown, times = Infinity): Promise<() => void> {
    let left = times;
    await this.page.route(address, (route) => (left-- > 0 ? answer(route) : route.fallback()));
    return () => void (left = 0);
  }

  /** Opens an entry of the menus: `open('Liste', 'Enfant')`. */
  async open(entry: string, group = 'Auj.'): Promise<void> {
    await this.page.getByRole('button', { name: group, exact: true }).click();
    const tab = this.page.getByRole('button', { name: entry, exact: true });
    const more = this.page.getByRole('button', { name: /^Plus( : |$)/ }).first();
    await tab.or(more).first().waitFor();
    const stands = () =>
      tab.waitFor({ timeout: 500 }).then(
        () => true,
        () => false,
      );
    // For a moment the entries of the group before still stand there, with their own "Plus", which goes with them.
    for (const end = Date.now() + patience; !(await stands()) && Date.now() < end;)
      await more.click({ timeout: 1000 }).catch(() => undefined);
    await tab.click();
  }

  /** Opens a screen that stands in no menu. */
  async goTo(path: string): Promise<void> {
    // The frame is empty for a moment: an address that it gets then is lost.
    await this.work.locator('app-root').evaluate((_, hash) => {
      location.hash = hash;
    }, `#!${path}`);
  }

  /** Gives the connection back to a simulated device, or takes it away. */
  async connect(connected: boolean): Promise<void> {
    await this.page.evaluate((on) => {
      (window.device as SimulatedDevice).network.connected = on;
    }, connected);
  }

  /** Takes the data of an installation along on a simulated device, and loses the connection. */
  async workOffline(installation = 'Installation des Érables'): Promise<void> {
    await this.sees('Présence');
    await this.goTo('/download_locally');
    await this.tap('Suivant');
    await this.tap(installation);
    await this.tap('Mode hors-connexion');
    await this.isAt('/presence');
    await this.connect(false);
  }

  /** Taps a control by its name, else a text. */
  async tap(name: string | RegExp): Promise<void> {
    const named = controls.map(
      (role): Search =>
        (place) =>
          place.getByRole(role, { name, exact: true }),
    );
    const searches: Search[] = [
      ...named,
      (place) => place.getByText(name, { exact: true }),
      (place) => place.getByText(name),
    ];
    for (const end = Date.now() + patience; ;) {
      const found = await this.find(String(name), ...searches);
      try {
        return await found[this.press]({ timeout: 5000 });
      } catch (error) {
        // The click is on its way, and the page too busy to say so: a second one would meet what has taken its place.
        if (/performing click action(?!.*retrying)/s.test((error as Error).message)) return;
        // It has gone meanwhile, as a menu does when a file opens: she looks again.
        if (Date.now() > end) throw error;
      }
    }
  }

  async fill(label: string, text: string): Promise<void> {
    const found = await this.find(
      label,
      (place) => place.getByLabel(label, { exact: true }),
      // Its component carries the same attribute.
      (place) => place.locator('input, textarea').and(place.getByPlaceholder(label, { exact: true })),
    );
    // She can't reach it either while the page is covered: what a list loads would take the text away.
    await found[this.press]({ trial: true });
    await found.fill(text);
  }

  /** Sees a text, or several on one and the same thing: `sees('Léa Tremblay', 'présente')`. */
  async sees(...texts: readonly (string | RegExp)[]): Promise<void> {
    const [text, ...more] = texts;
    await this.find(texts.join(' + '), (place) =>
      more.length
        ? texts.reduce((all: Locator, hasText) => all.filter({ hasText }), place.locator(things))
        : place.getByText(text!),
    );
  }

  /** The screen of this address is open. */
  async isAt(path: string): Promise<void> {
    let hash = '';
    for (const end = Date.now() + patience; Date.now() < end; await pause(50)) {
      hash = await this.work.locator('body').evaluate(() => location.hash);
      if (hash === `#!${path}`) return;
    }
    throw new Error(`Not at ${path}, but at ${hash}`);
  }

  /** The browser asks before it closes the page over what was typed, as soon as the screen has heard of it. */
  async holdsPage(): Promise<void> {
    await this.work.locator('body').evaluate(async () => {
      const closes = () => dispatchEvent(new Event('beforeunload', { cancelable: true }));
      for (let frames = 0; closes() && frames < 300; frames++) await new Promise(requestAnimationFrame);
    });
    const question = this.page.waitForEvent('dialog');
    await this.page.close({ runBeforeUnload: true });
    await (await question).dismiss();
  }

  /** Screen readers and weak eyes find their way in all that shows now: `await person.isAccessible()`. */
  async isAccessible(): Promise<void> {
    const places = [
      this.page.mainFrame(),
      ...this.page.frames().filter((frame) => frame.url().includes('/sub/')),
    ];
    const faults: string[] = [];
    for (const place of places) {
      await place.evaluate(axe.source);
      faults.push(...(await place.evaluate(findFaults)));
    }
    assert.deepEqual(faults, []);
  }

  /** The text is gone, or goes within a moment. */
  async seesNo(text: string | RegExp): Promise<void> {
    for (const place of [this.page, this.work]) {
      await place
        .getByText(text)
        .filter({ visible: true })
        .first()
        .waitFor({ state: 'hidden', timeout: patience });
    }
  }

  /** The first visible match of the first search that has one; an open dialog hides what lies behind it. */
  private async find(what: string, ...searches: readonly Search[]): Promise<Locator> {
    let best = 0;
    for (const end = Date.now() + patience; Date.now() < end; await pause(50)) {
      const dialogs = [this.page, this.work].map((place) =>
        place.locator('[role=dialog], [role=alertdialog]').filter({ visible: true }).last(),
      );
      const open = await Promise.all(dialogs.map((dialog) => dialog.count()));
      const places: Place[] = open.some(Boolean) ? dialogs.filter((_, i) => open[i]) : [this.work, this.page];
      const matches = searches.flatMap((search, rank) =>
        places.map((place) => ({ rank, found: search(place).filter({ visible: true }).first() })),
      );
      for (const { rank, found } of matches) {
        if (!(await found.count())) continue;
        // The page may have been drawn since the better searches looked: they look once more.
        if (rank <= best) return found;
        best = rank;
        break;
      }
    }
    const texts = await Promise.all([this.page, this.work].map((place) => place.locator('body').innerText()));
    throw new Error(
      `Not to be seen: ${what}. There is:\n${texts
        .join('\n')
        .replace(/\s*\n\s*/g, ' | ')
        .slice(0, 2000)}`,
    );
  }
}

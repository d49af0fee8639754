import { createBackend } from '../../server/backend.ts';
import { arrive, Person } from '../app.ts';
import { type Measured, middle } from '../measure.ts';

/** The schedule of 300 children, each change until it is drawn. */
export default async function measure(measured: Measured): Promise<void> {
  const backend = await createBackend({ demoSize: 'large' });
  const { page } = await arrive();
  await page.goto(await backend.listen());
  const person = new Person(page);
  await person.signIn('direction');
  await person.open('Horaire', 'Enfant');
  await person.work.locator('app-horaire-enfant td .nom').first().waitFor();

  /** Clicks, and waits in the page itself until so many things are there, or the first one begins with a text. */
  const time = (click: string, things: string, holds: number | string) =>
    person.work.locator('body').evaluate(
      async (body, { click, things, holds }) => {
        const isThere = () => {
          const found = body.querySelectorAll(things);
          if (typeof holds === 'number') return found.length === holds;
          return found[0]?.textContent.trim().startsWith(holds);
        };
        const before = performance.now();
        body.querySelector<HTMLElement>(click)!.click();
        do await new Promise((drawn) => requestAnimationFrame(() => setTimeout(drawn)));
        while (!isThere());
        return performance.now() - before;
      },
      { click, things, holds },
    );

  const [oneWeek, fourWeeks] = ['first', 'last'].map(
    (place) => `[aria-label=Durée] mat-button-toggle:${place}-child button`,
  ) as [string, string];
  const weeks: number[] = [];
  for (let run = 0; run < 5; run++) {
    weeks.push(await time(fourWeeks, '.entete', 28));
    await time(oneWeek, '.entete', 7);
  }
  measured('28 days of 300 children after the click', middle(weeks), 'ms', 1000);

  await time(fourWeeks, '.entete', 28);
  await person.tap(/^A-Z/);
  const letters: number[] = [];
  for (const letter of 'TGTGTGTG')
    letters.push(await time(`#ButtonPageHeaderFilterAlpha${letter}`, 'td .nom', letter));
  measured('28 days of those whose name begins with a letter', middle(letters), 'ms', 100);

  const day = 'tbody tr:nth-child(4) [data-cell$=":5"]';
  const changes: number[] = [];
  for (const code of 'AMVAMV') {
    await person.work.locator(day).click();
    await person.work.locator('.codes').getByText(code, { exact: true }).click();
    changes.push(await time('button[modalActions]', day, code));
    await person.work.locator('app-modal').waitFor({ state: 'detached' });
  }
  measured('a changed day', middle(changes), 'ms', 100);
  await backend.close();
}

import { createBackend } from '../../server/backend.ts';
import { arrive, Person } from '../app.ts';
import { type Measured, middle } from '../measure.ts';

/** The mailbox with 5,000 e-mails, and the choice of recipients among 300 children. */
export default async function measure(measured: Measured): Promise<void> {
  const backend = await createBackend({ demoSize: 'large' });
  const { page } = await arrive();
  const person = new Person(page);
  await page.goto(await backend.listen());
  await person.signIn('direction');
  await person.sees('Accueil');
  await person.goTo('/sms');
  await person.sees('/ 153');

  const { work } = person;
  /** Until the rows are drawn. */
  const opened = () =>
    work.locator('body').evaluate(async (body) => {
      const start = performance.now();
      location.hash = '#!/email';
      while (!body.querySelector('app-emails td')) await new Promise(requestAnimationFrame);
      return performance.now() - start;
    });
  const times: number[] = [];
  for (let run = 0; run < 7; run++) {
    times.push(await opened());
    await person.goTo('/sms');
    await person.sees('/ 153');
  }
  measured('the mailbox of 5,000 e-mails, until its first page shows', middle(times), 'ms', 500);

  await opened();
  await person.tap('Nouveau');
  await work.getByRole('group', { name: 'À' }).getByRole('button', { name: 'Ajouter' }).click();
  await person.tap('Enfant');
  const list = work.locator('app-contact-list').first();
  const drawn = (selector: string, word: string) =>
    list.evaluate(
      async (list, { selector, word }) => {
        const control = list.querySelector<HTMLInputElement>(selector)!;
        const start = performance.now();
        if (word) {
          control.value = word;
          control.dispatchEvent(new Event('input', { bubbles: true }));
        } else control.click();
        await new Promise((done) => requestAnimationFrame(() => setTimeout(done)));
        return performance.now() - start;
      },
      { selector, word },
    );
  const [ticks, searches]: [number[], number[]] = [[], []];
  for (const word of ['t', 'tr', 'tre', 'trem', 'a', 'an', 'e']) {
    ticks.push(await drawn('th input[type=checkbox]', ''));
    searches.push(await drawn('input[type=search]', word));
  }
  measured('300 recipients ticked', middle(ticks), 'ms', 100);
  measured('300 recipients searched, a keystroke', middle(searches), 'ms', 100);
  await backend.close();
}

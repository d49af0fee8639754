import { createBackend } from '../../server/backend.ts';
import { arrive, Person } from '../app.ts';
import { type Measured, middle } from '../measure.ts';

/** The office of a centre of 300 children goes through their weeks, corrects a day, and has a month analysed. */
export default async function measure(measured: Measured): Promise<void> {
  const backend = await createBackend({ demoSize: 'large' });
  // Whoever corrects a signed day is told so, and has to close the message first.
  backend.databases.cpe.raw.exec('UPDATE enfant_document_fiche SET signature = NULL');
  const { page } = await arrive();
  const person = new Person(page);
  await page.goto(await backend.listen());
  await person.signIn('direction');
  await person.sees('Accueil');
  const { work } = person;

  /** From a tap until what it replaces has gone and `selector` is drawn. */
  const drawn = (button: string, selector: string, before = selector) =>
    work.locator('body').evaluate(
      async (body, { button, selector, before }) => {
        const frame = () => new Promise(requestAnimationFrame);
        const start = performance.now();
        [...body.querySelectorAll('button')]
          .find((one) => one.ariaLabel === button || one.textContent?.trim() === button)!
          .click();
        while (body.querySelector(before)) await frame();
        while (!body.querySelector(selector)) await frame();
        return performance.now() - start;
      },
      { button, selector, before },
    );

  /** From "Enregistrer" until one more day of the grid shows that the child was ill. */
  const corrected = (sick: number) =>
    work.locator('body').evaluate(async (body, sick) => {
      const count = () =>
        [...body.querySelectorAll('app-cellule-jour .code')].filter(
          (code) => code.textContent?.trim() === 'M',
        ).length;
      const start = performance.now();
      [...body.querySelectorAll('button')].find((one) => one.textContent?.trim() === 'Enregistrer')!.click();
      while (count() <= sick) await new Promise(requestAnimationFrame);
      return performance.now() - start;
    }, sick);

  await person.goTo('/histo_presence_enfant');
  await person.sees(/^Tous \(\d+\)$/);
  const weeks: number[] = [];
  for (let run = 0; run < 7; run++) weeks.push(await drawn('Semaine précédente', 'app-cellule-jour'));
  measured('another week in a centre of 300 children, until its grid shows', middle(weeks), 'ms', 1000);

  const corrections: number[] = [];
  for (let run = 0; run < 7; run++) {
    const sick = await work.locator('app-cellule-jour', { hasText: /^\s*M/ }).count();
    await work.locator('app-cellule-jour', { hasText: /^\s*P/ }).first().click();
    await person.tap(/Maladie$/);
    corrections.push(await corrected(sick));
  }
  measured('a corrected day, until the week shows again', middle(corrections), 'ms', 100);

  await person.goTo('/analyse');
  await person.tap('Sommaire');
  await work.getByRole('menuitem', { name: 'Analyse' }).click();
  const months: number[] = [];
  for (let run = 0; run < 3; run++) {
    await person.tap('Supprimer');
    await person.tap("Exécuter l'analyse");
    months.push(await drawn('OK', 'app-grille-tranches'));
  }
  measured('the analysis of a month in a centre of 300 children', middle(months), 'ms', 2000);
  await backend.close();
}

import type { Locator } from 'playwright-core';
import { signIn } from '../app.ts';
import { type Measured, middle } from '../measure.ts';

/** The first grid of the page of widgets has 5,000 rows. Times run until the new rows are drawn. */
export default async function measure(measured: Measured): Promise<void> {
  const direction = await signIn('direction');
  await direction.sees('Accueil');
  const { work } = direction;
  await direction.goTo('/composants');
  const grid = work.locator('app-grid').first();
  await grid.locator('td').first().waitFor();
  const time = (control: Locator, texts: readonly string[]) =>
    control.evaluate(async (control, texts) => {
      const times: number[] = [];
      for (const text of texts) {
        const start = performance.now();
        if (control instanceof HTMLInputElement) {
          control.value = text;
          control.dispatchEvent(new Event('input', { bubbles: true }));
        } else (control as HTMLElement).click();
        await new Promise((drawn) => requestAnimationFrame(() => setTimeout(drawn)));
        times.push(performance.now() - start);
      }
      return times.sort((a, b) => a - b)[Math.floor(times.length / 2)]!;
    }, texts);
  const rows = (done: string, value: number) => measured(`5,000 rows ${done}`, value, 'ms', 100);
  const search = grid.locator('input[type=search]');
  const runs = Array<string>(11).fill('');
  const words = runs.map((_, i) => 'tremblay léa'.slice(0, i + 1));
  rows('sorted by name', await time(grid.locator('th:nth-of-type(2) .title'), runs));
  rows('sorted by date', await time(grid.locator('th:nth-of-type(3) .title'), runs));
  rows('searched, a keystroke', await time(search, words));

  await search.fill('');
  const filter = work.getByRole('dialog');
  const times: number[] = [];
  for (const word of words) {
    await grid.locator('th:nth-of-type(2) .menu').click();
    await filter.getByLabel('Valeur').fill(word);
    times.push(await time(filter.getByRole('button', { name: 'Filtrer' }), ['']));
  }
  rows('filtered by name', middle(times));

  // A key falls within one frame, and its letter is drawn with the next.
  const field = work.getByRole('textbox', { name: /^Prénom/ }).first();
  measured('a keystroke in a form', await time(field, words), 'ms', 33);
}

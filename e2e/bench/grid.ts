import { signIn } from '../app.ts';
import type { Measured } from '../measure.ts';

/** The first grid of the page of widgets has 5,000 rows. Times run until the new rows are drawn. */
export default async function measure(measured: Measured): Promise<void> {
  const direction = await signIn('direction');
  await direction.sees('Accueil');
  const { work } = direction;
  await work.locator('body').evaluate(() => (location.hash = '#!/composants'));
  const grid = work.locator('app-grid').first();
  await grid.locator('td').first().waitFor();
  const time = (selector: string, texts: readonly string[]) =>
    grid.locator(selector).evaluate(async (control, texts) => {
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
  const runs = Array<string>(11).fill('');
  measured('5,000 rows sorted by name', await time('th:nth-of-type(2) .title', runs), 'ms', 100);
  measured('5,000 rows sorted by date', await time('th:nth-of-type(3) .title', runs), 'ms', 100);
  const words = runs.map((_, i) => 'tremblay léa'.slice(0, i + 1));
  measured('5,000 rows searched, a keystroke', await time('input[type=search]', words), 'ms', 100);
}

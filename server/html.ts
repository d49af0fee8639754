import { randomUUID } from 'node:crypto';

const signs: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;', "'": '&#39;' };
const escape = (text: string) => text.replace(/[&<>"']/g, (sign) => signs[sign]!);

/** Markup; an endpoint that gives it is answered with a page. */
export class Html {
  readonly text: string;
  constructor(text: string) {
    this.text = text;
  }
}

/** Markup whose filled-in values are escaped; pieces of markup fit into one another. */
export const html = (parts: TemplateStringsArray, ...values: (string | Html)[]): Html =>
  new Html(
    parts.reduce((done, part, i) => {
      const value = values[i - 1]!;
      return done + (value instanceof Html ? value.text : escape(value)) + part;
    }),
  );

const entities: Record<string, string> = {
  ...Object.fromEntries(Object.entries(signs).map(([sign, entity]) => [entity, sign])),
  '&nbsp;': ' ',
};

/** What a reader sees of markup: each of its blocks on a line of its own. */
export const plainText = (markup: string): string =>
  markup
    .replace(/<br[^>]*>|<\/(p|div|li|h\d|tr)>/gi, '\n')
    .replace(/<[^>]*>/g, '')
    .replace(/&#?\w+;/g, (entity) => entities[entity] ?? entity)
    .trim();

/** The colours and shapes of the applications, to which these pages lead back. */
const style = new Html(`<style>
  @font-face { font-family: 'Source Sans 3'; font-weight: 200 900; font-display: swap;
    src: url('/assets/fonts/source-sans-3-latin-wght-normal.woff2') format('woff2'); }
  body { margin: 0; background: #f4f7f6; color: #181c1c; font: 450 1.0625rem/1.5 'Source Sans 3', 'Segoe UI', sans-serif; }
  body > header { display: flex; align-items: center; gap: 10px; height: 56px; padding: 0 1rem; background: #0a5558; color: #fff;
    font-size: 1.25rem; font-weight: 650; }
  body > header img { width: 32px; height: 32px; }
  main { box-sizing: border-box; width: min(30rem, 100% - 2rem); margin: clamp(1rem, 6vh, 4rem) auto; padding: 1.5rem;
    background: #fff; border: 1px solid #dbe3e1; border-radius: 10px; box-shadow: 0 1px 2px #14282614, 0 2px 8px #1428260f; }
  h1 { margin: 0 0 1rem; font-size: 1.5rem; line-height: 1.25; font-weight: 650; }
  a { color: #0b6b6e; }
  label { display: block; margin: 1rem 0; font-weight: 600; }
  input, select { display: block; box-sizing: border-box; width: 100%; min-height: 48px; margin-top: 0.25rem; padding: 0 0.75rem;
    border: 1px solid #6f7978; border-radius: 8px; background: #fff; color: inherit; font: inherit; font-weight: 450; }
  input:read-only { background: #f4f7f6; }
  ul { margin: 0 0 1rem; padding-left: 1.25rem; color: #4a5453; font-size: 1rem; }
  button, .button { display: block; box-sizing: border-box; width: 100%; min-height: 48px; margin-top: 1rem; padding: 0.7rem;
    border: 1px solid #0b6b6e; border-radius: 8px; background: #0b6b6e; color: #fff; font: inherit; font-weight: 600;
    text-align: center; text-decoration: none; cursor: pointer; }
  .quiet { background: none; color: #0b6b6e; }
  .error { padding: 0.75rem; border-radius: 8px; background: #fde5e3; color: #8c1d18; }
</style>`);

/** A page of the few that stand outside the applications: links in e-mails, partner sign-in. */
export const page = (title: string, content: Html): Html =>
  html`<!doctype html>
    <html lang="fr-CA">
      <head>
        <meta charset="utf-8" />
        <meta name="viewport" content="width=device-width, initial-scale=1" />
        <title>${title} – Tolvanex</title>
        <link rel="icon" type="image/svg+xml" href="/assets/images/logo.svg" />
        ${style}
      </head>
      <body>
        <header><img src="/assets/images/logo.svg" alt="" /> Tolvanex</header>
        <main>
          <h1>${title}</h1>
          ${content}
        </main>
      </body>
    </html>`;

export const errorLine = (message: string | null): Html =>
  message ? html`<p class="error" role="alert">${message}</p>` : html``;

/**
 * Stands in a form of such a page: when it is sent twice, by a double tap or by the browser itself, it counts once.
 * While the server can't be reached the page stays, with what was written and signed on it.
 */
export const requestId = (): Html =>
  html`<input type="hidden" name="requestId" value="${randomUUID()}" />
    <p class="error" role="alert" hidden>
      Le serveur est injoignable. Gardez cette page ouverte, puis essayez de nouveau.
    </p>
    <script>
      {
        const unreached = document.currentScript.previousElementSibling;
        const form = unreached.parentElement;
        let isReached = false;
        form.addEventListener('submit', async (event) => {
          // Telephones of before 2022 can't be asked to send it later.
          if (isReached || !form.requestSubmit) return;
          event.preventDefault();
          const { submitter } = event;
          const signal = AbortSignal.timeout(15000);
          isReached = await fetch('/assets/environment.json', { cache: 'no-store', signal }).then(
            ({ status }) => status < 500,
            () => false,
          );
          unreached.hidden = isReached;
          form.append(unreached);
          if (isReached) form.requestSubmit(submitter);
          isReached = false;
        });
      }
    </script>`;

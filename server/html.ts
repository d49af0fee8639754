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

const style = new Html(`<style>
  body { margin: 0; min-height: 100vh; display: grid; place-items: center; background: #f4f7f6; color: #1d2b28;
    font: 1rem/1.5 system-ui, sans-serif; }
  main { box-sizing: border-box; width: min(26rem, 100% - 2rem); margin: 1rem; padding: 2rem; background: #fff;
    border-radius: 16px; box-shadow: 0 2px 16px #1d2b2822; }
  h1 { margin: 0 0 1rem; font-size: 1.4rem; }
  label { display: block; margin: 1rem 0; }
  input, select { display: block; box-sizing: border-box; width: 100%; min-height: 48px; margin-top: 0.25rem; padding: 0 0.75rem;
    border: 1px solid #6d7f7a; border-radius: 8px; font: inherit; }
  button, .button { display: block; box-sizing: border-box; width: 100%; min-height: 48px; margin-top: 1.5rem; padding: 0.7rem;
    border: 0; border-radius: 24px; background: #0b6b6e; color: #fff; font: inherit; font-weight: 600; text-align: center;
    text-decoration: none; cursor: pointer; }
  .error { padding: 0.75rem; border-radius: 8px; background: #fbe9e7; color: #8c1d18; }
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
        <main>
          <h1>${title}</h1>
          ${content}
        </main>
      </body>
    </html>`;

export const errorLine = (message: string | null): Html =>
  message ? html`<p class="error" role="alert">${message}</p>` : html``;

/** Stands in a form of such a page: when it is sent twice, by a double tap or by the browser itself, it counts once. */
export const requestId = (): Html => html`<input type="hidden" name="requestId" value="${randomUUID()}" />`;

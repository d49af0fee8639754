import { api, check, notFound, refuse, type OpenCall } from '../api.ts';
import type { Db } from '../db.ts';
import { unattended } from '../errors.ts';
import { typePorte } from '../portes/controleur.ts';
import { presenter, pucesPortees } from '../portes/portes.ts';
import { childrenAtDoor, play, scenes, type Scene } from './parentsPorte.ts';
import { type Html, html, page } from '../html.ts';

const rhythm = 4000;

/**
 * `/demo/parents`: plays parents and badges at the door, so that notices, sounds and live changes can be tried by
 * one person. For development only: this server listens to its own computer alone.
 */
export default api((app) => {
  app.open.get('/demo/parents', (call) => stage(call));

  app.open.post('/demo/parents', (call) => {
    const { scene, enfant, fois } = check(call.body, { scene: 'text', enfant: 'text?', fois: 'integer?' });
    const db = call.databases.cpe;
    const answer = (message: string) =>
      call.request.headers.accept?.includes('text/html') ? stage(call, message) : { message };
    if (scene === 'porte') return answer(openDoor(db, call.body));
    if (!Object.hasOwn(scenes, scene)) refuse(`Scène inconnue : ${scene}.`);
    const perform = () => play(db, scene as Scene, enfant || null);
    const told = perform() ?? notFound("Personne n'est à la porte.");
    let left = Math.min(fois ?? 1, 50) - 1;
    const timer = setInterval(() => {
      if (left-- > 0 && db.raw.isOpen) unattended(perform);
      else clearInterval(timer);
    }, rhythm).unref();
    return answer(told);
  });
});

/** Holds a badge to the reader of a door. */
function openDoor(db: Db, body: unknown): string {
  const { porte: id, puce } = check(body, { porte: 'integer', puce: 'text' });
  const porte = db.one('tableau', { id, type: typePorte }) ?? notFound("Cette porte n'existe plus.");
  return `${porte.description}\u00a0: ${presenter(db, id, puce) ? 'la porte ouvre' : 'la porte reste fermée'}.`;
}

function stage({ databases: { cpe } }: OpenCall, told = ''): Html {
  const { inside, outside } = childrenAtDoor(cpe);
  const children = (some: typeof inside) =>
    options(some.map(({ id, prenom, nom }) => [id, `${prenom} ${nom}`]));
  const buttons = Object.entries(scenes).reduce(
    (done, [scene, label]) => html`${done}<button name="scene" value="${scene}">${label}</button>`,
    html``,
  );
  const portes = cpe.all('tableau', { type: typePorte });
  return page(
    'À la porte du service de garde',
    html`<p role="status">${told || 'Choisissez un enfant, ou laissez le hasard choisir.'}</p>
      <form method="post">
        <label
          >Enfant
          <select name="enfant">
            <option value="">Au hasard</option>
            <optgroup label="Attendus ou partis">${children(outside)}</optgroup>
            <optgroup label="Présents">${children(inside)}</optgroup>
          </select>
        </label>
        <label
          >Combien de fois, toutes les quatre secondes
          <input type="number" name="fois" value="1" min="1" max="50"
        /></label>
        ${buttons}
      </form>
      <hr />
      <form method="post">
        <label
          >Porte
          <select name="porte">
            ${options(portes.map(({ id, description }) => [id, description ?? '']))}
          </select>
        </label>
        <label
          >Puce
          <select name="puce">
            ${options(pucesPortees(cpe).map(({ code, porteur }) => [code, `${porteur} (${code})`]))}
          </select>
        </label>
        <button name="scene" value="porte">Tient la puce devant la porte</button>
      </form>`,
  );
}

const options = (choices: readonly (readonly [value: unknown, text: string])[]): Html =>
  choices.reduce(
    (done, [value, text]) =>
      html`${done}
        <option value="${String(value)}">${text}</option>`,
    html``,
  );

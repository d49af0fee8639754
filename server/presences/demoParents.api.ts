import { api, check, notFound, refuse, type OpenCall } from '../api.ts';
import { unattended } from '../errors.ts';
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
    if (!Object.hasOwn(scenes, scene)) refuse(`Scène inconnue : ${scene}.`);
    const db = call.databases.cpe;
    const perform = () => play(db, scene as Scene, enfant || null);
    const told = perform() ?? notFound("Personne n'est à la porte.");
    let left = Math.min(fois ?? 1, 50) - 1;
    const timer = setInterval(() => {
      if (left-- > 0 && db.raw.isOpen) unattended(perform);
      else clearInterval(timer);
    }, rhythm).unref();
    return call.request.headers.accept?.includes('text/html') ? stage(call, told) : { message: told };
  });
});

function stage({ databases }: OpenCall, told = ''): Html {
  const { inside, outside } = childrenAtDoor(databases.cpe);
  const options = (children: typeof inside) =>
    children.reduce(
      (done, { id, prenom, nom }) =>
        html`${done}
          <option value="${id!}">${prenom!} ${nom!}</option>`,
      html``,
    );
  const buttons = Object.entries(scenes).reduce(
    (done, [scene, label]) => html`${done}<button name="scene" value="${scene}">${label}</button>`,
    html``,
  );
  return page(
    'À la porte du service de garde',
    html`<p role="status">${told || 'Choisissez un enfant, ou laissez le hasard choisir.'}</p>
      <form method="post">
        <label
          >Enfant
          <select name="enfant">
            <option value="">Au hasard</option>
            <optgroup label="Attendus ou partis">${options(outside)}</optgroup>
            <optgroup label="Présents">${options(inside)}</optgroup>
          </select>
        </label>
        <label
          >Combien de fois, toutes les quatre secondes
          <input type="number" name="fois" value="1" min="1" max="50"
        /></label>
        ${buttons}
      </form>`,
  );
}

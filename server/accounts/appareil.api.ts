import { api, check, type OpenCall } from '../api.ts';
import { type Html, html, page, requestId } from '../html.ts';
import { accountsOf } from './accounts.ts';
import { devicesOf } from './devices.ts';
import { linkCode } from './letters.ts';

/** The only administrator of a house lets her new device in herself, by the link of a letter. */
export default api((app) => {
  app.open.get('/compte/appareil', (call) => {
    const attempt = attemptOf(call);
    if (!attempt || attempt.allowed) return answered(!!attempt);
    const { email, description, emplacement, last_access } = attempt;
    return page(
      'Autoriser cet appareil?',
      html`<p>Quelqu'un a ouvert Tolvanex avec le compte <b>${email}</b>.</p>
        <ul>
          <li>Appareil : ${description}</li>
          <li>Emplacement : ${emplacement}</li>
          <li>Date : ${last_access.slice(0, 16).replace('T', ' ')}</li>
        </ul>
        <form method="post">
          ${requestId()}
          <button>Autoriser</button>
        </form>`,
    );
  });

  app.open.post('/compte/appareil', (call) => {
    const attempt = attemptOf(call);
    if (attempt) devicesOf(call.common).decide(attempt.client, attempt.id, true, 'un lien reçu par courriel');
    return answered(!!attempt);
  });
});

function attemptOf({ common, query }: OpenCall) {
  const { id, code } = check(query, { id: 'integer', code: 'text' });
  const email = accountsOf(common).ownerOf(linkCode(`appareil/${id}`, code));
  return email === undefined ? undefined : devicesOf(common).attemptWith(email, id);
}

const answered = (isAllowed: boolean): Html =>
  page(
    isAllowed ? 'Cet appareil est autorisé' : "Ce lien n'est plus valide",
    html`<p>
        ${
          isAllowed
            ? "Connectez-vous de nouveau sur l'appareil."
            : 'Connectez-vous de nouveau pour en recevoir un autre.'
        }
      </p>
      <a class="button" href="/">Ouvrir Tolvanex</a>`,
  );

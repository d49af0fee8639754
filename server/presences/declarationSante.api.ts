import { randomUUID } from 'node:crypto';
import { prenomNom } from '#domain/rules/noms';
import { api, check, day, droit, notFound, type OpenCall, refuse } from '../api.ts';
import type { Db } from '../db.ts';
import { mayMeet, mayMeetChild, recognition } from '../entity-service/sight.ts';
import { type Html, html, page, requestId } from '../html.ts';
import { parentsOf } from '../personnes/parents.ts';

/** What the form asks, by the field of the answer. */
const questions = {
  symptome: "Nouveaux symptômes : toux, difficulté à respirer, perte de l'odorat ou du goût",
  temperature: 'Fièvre de 38,1 °C ou plus',
  medicament_temperature: 'Médicament contre la fièvre au cours des dernières heures',
  attente_test: "En attente du résultat d'un test",
  test_positif: 'Test positif au cours des derniers jours',
  lettre_sante_publique: "Consigne d'isolement de la santé publique",
  voyage: "Retour d'un voyage à l'étranger au cours des deux dernières semaines",
} as const;
const others = Array.from({ length: 10 }, (_, i) => `question_${i + 1}`);

interface Form {
  readonly db: Db;
  readonly personneId: string;
  readonly repondantId: string;
}

/** One that was opened today and not sent yet. Whoever has the address may fill it in, once. */
function formOf({ databases, params }: OpenCall): Form | undefined {
  for (const db of Object.values(databases)) {
    const form = db.prepare('SELECT * FROM _declaration WHERE cle = ?').get(params['cle']!);
    if (form)
      return { db, personneId: String(form['personne_id']), repondantId: String(form['repondant_id']) };
  }
  return undefined;
}

/** It was sent, or is of an earlier day. */
const closed =
  "Ce formulaire n'est plus ouvert. S'il n'a pas été envoyé, demandez au service de garde de l'ouvrir de nouveau.";

/** The health declaration, which a parent fills in at the door. Clients who have its questions use it. */
export default api((app) => {
  const families = app.forFamilies(droit.presences);
  const everybody = app.forFamilies(droit.presences, droit.presencesEmployes);
  everybody.get('/api/presence/show_questionnaire', ({ db }) => !!db.one('covid_questionnaire_question', {}));

  families.get('/api/presence/parents', ({ db, query, user }) => {
    const { enfantId: personne_id } = check(query, { enfantId: 'text' });
    if (!mayMeetChild(db, user, personne_id)) notFound("Cet enfant n'existe pas.");
    return parentsOf(db, [personne_id]).map((parent) => ({
      id: parent.id,
      description: prenomNom(parent),
    }));
  });

  everybody.get('/api/presence/questionnaire', ({ db, query, request, user }) => {
    const { enfantId, personneId } = check(query, { enfantId: 'text', personneId: 'text' });
    // Employees declare too, each for herself.
    const isKnown = mayMeet(db, user, enfantId) && [enfantId, personneId].every(recognition(db, user));
    if (!isKnown || [enfantId, personneId].some((id) => !db.one('personne', { id })))
      notFound("Cette personne n'existe pas.");
    const key = randomUUID();
    db.prepare('INSERT INTO _declaration VALUES (?, ?, ?, ?)').run(key, enfantId, personneId, day());
    return `${request.protocol}://${request.host}/declaration/${key}`;
  });

  app.open.get('/declaration/:cle', (call) => {
    const form = formOf(call);
    if (!form) return page('Déclaration obligatoire', html`<p>${closed}</p>`);
    const enfant = form.db.one('personne', { id: form.personneId });
    const lines = Object.entries(questions).reduce(
      (done, [field, text]) =>
        html`${done}<label class="ligne"
            ><input type="checkbox" name="${field}" value="true" />${text}</label
          >`,
      html``,
    );
    return page(
      'Déclaration obligatoire',
      html`<style>
          .ligne {
            display: flex;
            align-items: center;
            gap: 0.75rem;
            min-height: 44px;
          }
          .ligne input {
            flex: none;
            width: 1.5rem;
            min-height: 1.5rem;
            margin: 0;
          }
        </style>
        <form method="post">
          ${requestId()}
          <p>Cochez ce qui concerne <b>${prenomNom(enfant)}</b> aujourd'hui.</p>
          ${lines}
          <button>Envoyer</button>
        </form>`,
    );
  });

  app.open.post('/declaration/:cle', receive);
});

function receive(call: OpenCall): Html {
  const { db, personneId, repondantId } = formOf(call) ?? refuse(closed);
  const given = (call.body ?? {}) as Record<string, unknown>;
  const answers = [...Object.keys(questions), ...others].map((field) => [field, given[field] === 'true']);
  db.atomic(() => {
    db.save('covid_questionnaire', {
      ...(Object.fromEntries(answers) as Record<keyof typeof questions, boolean>),
      personne_id: personneId,
      personne_formulaire_id: repondantId,
      date: day(),
    });
    db.prepare('DELETE FROM _declaration WHERE cle = ?').run(call.params['cle']!);
  });
  return page('Déclaration obligatoire', html`<p>Merci. Vous pouvez fermer cette page.</p>`);
}

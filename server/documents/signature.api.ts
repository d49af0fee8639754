import { createHash } from 'node:crypto';
import { typeDocument } from '#domain/entities/codes';
import { statutOf } from '#domain/rules/autorisations';
import { prenomNom } from '#domain/rules/noms';
import { readNumber } from '#kit/fields/read';
import { api, check, day, notFound, now, refuse, type Call, type OpenCall, droit } from '../api.ts';
import type { Db } from '../db.ts';
import {
  addDocument,
  addIncident,
  autorisations,
  completeDocuments,
  etatOf,
  sign,
  type Signable,
  signable,
} from './documentsEnfant.ts';
import { estTerminee, joursDe, motsDe } from './fichesAssiduite.ts';
import { mayMeet, mayMeetChild } from '../entity-service/sight.ts';
import { sendFile } from '../files.ts';
import { errorLine, type Html, html, page, requestId } from '../html.ts';
import { parentsOf } from '../parents.ts';
import { documentsPdf } from './documents.report.ts';
import { isParent } from '../session.ts';
import { signingAddress, toSign } from './signingAddress.ts';
import { incidentIn } from './ficheprotocole.api.ts';

/** One document at a time: made for a child, read, and signed by her parents. */
export default api((app) => {
  const families = app.forFamilies(droit.enfants, droit.signatures);

  families.get('/api/ficheprotocole/parents', ({ db, query, user }) => {
    const { enfantId } = check(query, { enfantId: 'text' });
    if (!mayMeetChild(db, user, enfantId)) notFound("Cet enfant n'existe pas.");
    return parentsOf(db, [enfantId])
      .filter(({ usager, telephone3 }) => usager || telephone3)
      .map((parent) => ({ id: parent.id, description: prenomNom(parent) }));
  });

  families.post('/api/ficheprotocole/checkDefault', ({ body, db, user }) => {
    const { personneId } = check(body, { personneId: 'text' });
    if (!mayMeetChild(db, user, personneId)) notFound("Cet enfant n'existe pas.");
    completeDocuments(db, personneId);
    return true;
  });

  families.post('/api/ficheprotocole/add', (call) => {
    const { body, db, user } = call;
    const given = check(body, {
      enfantDocumentTypeId: 'integer',
      personneId: 'text',
      sign: 'boolean',
      parentId: 'text?',
    });
    const { enfantDocumentTypeId: type, personneId } = given;
    if (!mayMeetChild(db, user, personneId)) notFound("Cet enfant n'existe pas.");
    if (type === typeDocument.incident) {
      addIncident(db, personneId, incidentIn(user, body).fields);
      return true;
    }
    const added =
      addDocument(db, personneId, type) ??
      refuse("Ce type de document n'est pas activé dans les paramètres.");
    return signingAddress(call, { documentId: added.document.id!, ...signerOf(call, given.parentId) });
  });

  families.post('/api/ficheprotocole/sign', (call) => {
    const { body, db, user } = call;
    const { enfantDocumentId, parentId } = check(body, { enfantDocumentId: 'integer', parentId: 'text?' });
    const document = db.one('enfant_document', { id: enfantDocumentId });
    if (!document || !mayMeet(db, user, document.personne_id ?? '')) notFound("Ce document n'existe plus.");
    return signingAddress(call, { documentId: enfantDocumentId, ...signerOf(call, parentId) });
  });

  families.get('/api/ficheprotocole/getDocument', (call) =>
    download(call, check(call.query, { enfDocId: 'integer' }).enfDocId),
  );
  families.get('/api/ficheprotocole/getFicheAssiduite', (call) => {
    const { ficheId: id } = check(call.query, { ficheId: 'integer' });
    return download(call, call.db.one('enfant_document_fiche', { id })?.enfant_document_id ?? 0);
  });

  app.open.get('/signature', (call) => signingPage(call));
  app.open.get('/signature/document', (call) => {
    const { db, thing } = asked(call) ?? notFound(expired);
    return sendFile(call.reply, 'document', 'pdf', documentsPdf(db, [thing ?? notFound(gone)]));
  });
  app.open.post('/signature', (call) => receive(call));
});

const expired = "Ce lien n'est plus valide. Demandez-en un nouveau au service de garde.";
const gone = "Ce document n'existe plus.";
const thanks = page('Merci', html`<p>Votre signature est enregistrée. Vous pouvez fermer cette page.</p>`);

/** A parent signs herself; an employee opens the page for the one who is with her. */
const signerOf = ({ user }: Call, parentId: string | null) =>
  isParent(user) ? { parentId: user.personneId } : { parentId, witness: user.email };

function download({ db, reply, user }: Call, documentId: number): Buffer {
  const thing = signable(db, documentId);
  if (!thing || !mayMeet(db, user, thing.document.personne_id ?? '')) return notFound(gone);
  return sendFile(reply, 'document', 'pdf', documentsPdf(db, [thing]));
}

/** What the address is about. A letter lies in a mailbox for weeks: who is the child's parent no more opens nothing by it. */
function asked(call: OpenCall) {
  const { client, documentId, parentId, witness } = toSign(call) ?? {};
  if (!client || !documentId) return undefined;
  const db = call.databases[client];
  const thing = signable(db, documentId);
  const isParent =
    !parentId || parentsOf(db, [thing?.document.personne_id ?? '']).some(({ id }) => id === parentId);
  return thing && !isParent ? undefined : { db, parentId, thing, witness };
}

/** Stands for what a document says: whoever signs must have read its last words, and a page that is sent again adds nothing. */
function wordsOf(db: Db, thing: Signable): string {
  const drugs = autorisations(db, thing).map((drug) => ({ ...drug, signature: null, signature_date: null }));
  const weights = db
    .all('enfant_document_poids', { enfant_document_id: thing.document.id })
    .map(({ id }) => id);
  const days = thing.fiche && joursDe(db, thing.document, thing.fiche).map(motsDe);
  return createHash('sha256')
    .update(JSON.stringify([thing.incident, drugs, weights, days]))
    .digest('base64url');
}

/** Weights and drugs can be added to a signed document; all others take one signature. */
const isSettled = (db: Db, thing: Signable): boolean =>
  etatOf(db, thing) === 'signed' &&
  thing.document.enfant_document_type_id !== typeDocument.acetaminophene &&
  thing.document.enfant_document_type_id !== typeDocument.medicament;

const canBeSigned = ({ fiche }: Signable): boolean => !fiche || estTerminee(fiche);

function receive(call: OpenCall): Html {
  const { db, parentId, thing, witness } = asked(call) ?? {};
  if (!db || !thing || !canBeSigned(thing)) return signingPage(call);
  const given = check(call.body, {
    signature: 'text',
    lu: 'text?',
    poids: 'text?',
    medicament: 'text?',
    instructions: 'text?',
    fin: 'date?',
    revoquer: 'integer?',
  });
  if (!/^data:image\/png;base64,[A-Za-z0-9+/=]+$/.test(given.signature))
    return signingPage(call, 'Une signature est obligatoire.');
  const poids = readNumber(given.poids ?? '');
  if (poids === undefined || (poids !== null && (poids < 2 || poids > 120)))
    return signingPage(call, 'Écrivez un poids de 2 à 120 kg, comme 12,5.');
  return db.atomic(() => {
    const { id: enfant_document_id, enfant_document_type_id: type } = thing.document;
    if (isSettled(db, thing)) {
      return signingPage(call, "Ce document était déjà signé : votre signature n'a pas été ajoutée.");
    }
    if (given.lu !== wordsOf(db, thing))
      return signingPage(
        call,
        'Ce document a changé depuis que vous avez ouvert cette page. Relisez-le, puis signez.',
      );
    if (given.medicament && given.fin && given.fin < day())
      return signingPage(call, 'La dernière journée de cette autorisation est déjà passée.');
    const revoquee = revocables(db, thing).find(({ id }) => id === given.revoquer);
    if (revoquee) {
      db.save('enfant_document_autorisation_medicament', { id: revoquee.id, revocated: true });
      db.save('enfant_modif', {
        personne_id: thing.document.personne_id,
        date_modif: now(),
        usager: witness ?? db.one('personne', { id: parentId ?? null })?.usager ?? null,
        modifications: `Autorisation de médicament révoquée par le parent : ${revoquee.medicament_description}`,
      });
    }
    if (given.medicament && type === typeDocument.medicament) {
      db.save('enfant_document_autorisation_medicament', {
        enfant_document_id,
        medicament_description: given.medicament,
        instructions: given.instructions,
        autorisation_debut: day(),
        autorisation_fin: given.fin,
        autorisation_fin_frequentation: !given.fin,
      });
    }
    if (poids && type === typeDocument.acetaminophene) {
      db.save('enfant_document_poids', {
        enfant_document_id,
        date: now(),
        parent_id: parentId ?? null,
        poids,
        poidsCalc: poids,
        signature: given.signature,
      });
    }
    if (etatOf(db, thing) === 'not_signed') sign(db, thing, given.signature, parentId);
    else if (!poids && !given.medicament && !revoquee)
      return signingPage(
        call,
        type === typeDocument.medicament ? 'Indiquez le médicament à autoriser.' : null,
      );
    if (witness) {
      const title = titleOf(db, thing);
      db.save('enfant_modif', {
        personne_id: thing.document.personne_id,
        date_modif: now(),
        usager: witness,
        modifications: `Signature donnée sur un appareil du service de garde : ${title}`,
      });
    }
    return thanks;
  });
}

const titleOf = (db: Db, { document }: Signable): string =>
  db.one('enfant_document_type', { id: document.enfant_document_type_id })?.description ??
  'Document à signer';

function signingPage(call: OpenCall, error: string | null = null): Html {
  const { db, thing } = asked(call) ?? {};
  if (!db || !thing) return page('Document à signer', html`<p>${db ? gone : expired}</p>`);
  const { document } = thing;
  const type = document.enfant_document_type_id;
  const enfant = db.one('personne', { id: document.personne_id });
  const title = titleOf(db, thing);
  const isSigned = etatOf(db, thing) === 'signed';
  const typed = (call.body ?? {}) as Typed;
  const { date_debut = null, date_fin = null } = thing.fiche ?? {};
  const more = type === typeDocument.acetaminophene ? weightField(typed) : drugFields(db, thing, typed);
  return page(
    title,
    html`<p><b>${prenomNom(enfant)}</b></p>
      ${date_debut && date_fin ? html`<p>Du ${date_debut.slice(0, 10)} au ${date_fin.slice(0, 10)}</p>` : html``}
      <a
        class="button quiet"
        href="${`/signature/document?${call.request.url.split('?')[1]}`}"
        target="_blank"
        >Lire le document</a
      >
      ${isSigned ? html`<p>Ce document est signé.</p>` : html``}
      ${
        canBeSigned(thing)
          ? html``
          : html`<p>
              Vous pourrez signer une fois la période terminée, à partir du ${day(1, date_fin!).slice(0, 10)}.
            </p>`
      }
      ${errorLine(error)}
      ${
        isSettled(db, thing) || !canBeSigned(thing)
          ? html``
          : form(html`${more}<input type="hidden" name="lu" value="${wordsOf(db, thing)}" />`)
      }`,
  );
}

type Typed = Readonly<Record<string, string | undefined>>;

/** Drugs that parents have allowed, and may forbid again. */
const revocables = (db: Db, thing: Signable) =>
  autorisations(db, thing).filter(({ signature, revocated }) => signature && !revocated);

/** No entry of the type "number": some browsers leave out a comma that they don't expect, and 8,5 kg become 85. */
const weightField = ({ poids = '' }: Typed) =>
  html`<label
    >Poids de l'enfant, en kilogrammes
    <input
      name="poids"
      inputmode="decimal"
      pattern="\\s*\\d{1,3}([.,]\\d*)?\\s*"
      title="Un nombre, comme 12,5"
      autocomplete="off"
      value="${poids}"
      required
  /></label>`;

function drugFields(db: Db, thing: Signable, { medicament = '', instructions = '', fin = '' }: Typed): Html {
  if (thing.document.enfant_document_type_id !== typeDocument.medicament) return html``;
  const depart = db.one('personne', { id: thing.document.personne_id })?.date_depart ?? null;
  const list = autorisations(db, thing).reduce(
    (done, drug) =>
      html`${done}
        <li>${drug.medicament_description ?? ''} : ${statutOf(drug, depart, day())}</li>`,
    html``,
  );
  const choices = revocables(db, thing).reduce(
    (done, { id, medicament_description: drug }) =>
      html`${done}
        <option value="${String(id)}">${drug ?? ''}</option>`,
    html``,
  );
  return html`<ul>
      ${list}
    </ul>
    ${
      choices.text
        ? html`<label
            >Révoquer une autorisation
            <select name="revoquer">
              <option value="">Aucune</option>
              ${choices}
            </select></label
          >`
        : html``
    }
    <label>Ajouter un médicament <input name="medicament" maxlength="100" value="${medicament}" /></label>
    <label>Instructions <input name="instructions" maxlength="250" value="${instructions}" /></label>
    <label>Jusqu'au (vide : fin de la fréquentation) <input name="fin" type="date" value="${fin}" /></label>`;
}

/** The pad needs no library: strokes on a canvas, which leaves as a picture. */
const form = (more: Html) =>
  html`<style>
      canvas {
        box-sizing: border-box;
        display: block;
        width: 100%;
        height: 9rem;
        border: 1px solid #6f7978;
        border-radius: 8px;
        touch-action: none;
      }
    </style>
    <form method="post">
      ${requestId()} ${more}
      <p id="ici">Signez ici :</p>
      <canvas width="684" height="288" role="img" aria-labelledby="ici"></canvas>
      <p class="error" id="vide" role="alert" hidden>Une signature est obligatoire.</p>
      <input type="hidden" name="signature" />
      <button type="button" class="quiet">Effacer</button>
      <button>Signer</button>
    </form>
    <script>
      const canvas = document.querySelector('canvas');
      const pen = canvas.getContext('2d');
      const missing = document.querySelector('#vide');
      let drawn = false;
      pen.strokeStyle = '#1e4f7a';
      pen.lineWidth = 4;
      pen.lineCap = pen.lineJoin = 'round';
      const at = (event) => {
        const place = canvas.getBoundingClientRect();
        return [
          ((event.clientX - place.left) * canvas.width) / place.width,
          ((event.clientY - place.top) * canvas.height) / place.height,
        ];
      };
      canvas.onpointerdown = (event) => {
        canvas.setPointerCapture(event.pointerId);
        pen.beginPath();
        pen.moveTo(...at(event));
      };
      canvas.onpointermove = (event) => {
        if (!canvas.hasPointerCapture(event.pointerId)) return;
        pen.lineTo(...at(event));
        pen.stroke();
        drawn = true;
        missing.hidden = true;
      };
      document.querySelector('button.quiet').onclick = () => {
        pen.clearRect(0, 0, canvas.width, canvas.height);
        drawn = false;
      };
      document.querySelector('form').onsubmit = (event) => {
        if (drawn) {
          event.target.elements.signature.value = canvas.toDataURL('image/png');
        } else {
          event.preventDefault();
          missing.hidden = false;
        }
      };
    </script>`;

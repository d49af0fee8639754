import { createHash } from 'node:crypto';
import { typeDocument } from '#domain/entities/codes';
import { statutOf } from '#domain/rules/autorisations';
import { prenomNom } from '#domain/rules/noms';
import { readNumber } from '#kit/fields/read';
import { addressesOf, recordsOf } from '../accounts/access.ts';
import { api, check, day, notFound, now, type OpenCall } from '../api.ts';
import type { Db } from '../db.ts';
import { sendFile } from '../files/sendFile.ts';
import { errorLine, type Html, html, page } from '../html.ts';
import { parentsOf } from '../personnes/parents.ts';
import { documentName, documentsPaper } from './documents.report.ts';
import { autorisations, etatOf, sign, type Signable, signable, termesDe } from './documentsEnfant.ts';
import { estTerminee, joursDe, motsDe } from './fichesAssiduite.ts';
import { signatureForm } from './signatureForm.ts';
import { toSign } from './signingAddress.ts';

/** The page that a parent's link opens: she reads a document there, and signs it. */
export default api((app) => {
  app.open.get('/signature', (call) => signingPage(call));
  app.open.get('/signature/document', async (call) => {
    const { db, thing = notFound(gone) } = asked(call) ?? notFound(expired);
    return sendFile(call.reply, documentName(db, thing), 'pdf', await documentsPaper(db, [thing]).printed());
  });
  app.open.post('/signature', (call) => receive(call));
});

const expired = "Ce lien n'est plus valide. Demandez-en un nouveau au service de garde.";
const gone = "Ce document n'existe plus.";
const thanks = page('Merci', html`<p>Votre signature est enregistrée. Vous pouvez fermer cette page.</p>`);

/**
 * What the address is about. A letter lies in a mailbox for weeks: it opens nothing once its reader is the child's parent no
 * more, or was written to by mistake.
 */
function asked(call: OpenCall) {
  const { client, documentId, parentId, courriel, witness } = toSign(call) ?? {};
  if (!client || !documentId) return undefined;
  const db = call.databases[client];
  const thing = signable(db, documentId);
  if (!parentId || !thing) return { db, parentId, thing, witness };
  const own = courriel ? [] : recordsOf(db, parentId);
  const signers = parentsOf(db, [thing.document.personne_id!]).filter((parent) =>
    courriel ? addressesOf(parent).includes(courriel) : own.includes(parent.id!),
  );
  const signer = signers.find(({ id }) => id === parentId) ?? signers[0];
  return signer && { db, parentId: signer.id, thing, witness };
}

/** Stands for what a document says: whoever signs must have read its last words, and a page that is sent again adds nothing. */
function wordsOf(db: Db, thing: Signable): string {
  const drugs = autorisations(db, thing).map((drug) => ({ ...drug, signature: null, signature_date: null }));
  const weights = db
    .all('enfant_document_poids', { enfant_document_id: thing.document.id })
    .map(({ id }) => id);
  const days = thing.fiche && joursDe(db, thing.document, thing.fiche).map(motsDe);
  return createHash('sha256')
    .update(JSON.stringify([thing.incident, termesDe(db, thing), drugs, weights, days]))
    .digest('base64url');
}

/** Weights and drugs can be added to a signed document; all others take one signature. */
const isSettled = (db: Db, thing: Signable): boolean =>
  etatOf(db, thing) === 'signed' &&
  thing.document.enfant_document_type_id !== typeDocument.acetaminophene &&
  thing.document.enfant_document_type_id !== typeDocument.medicament;

const canBeSigned = ({ fiche }: Signable): boolean => !fiche || estTerminee(fiche);

interface Given {
  readonly signature: string;
  /** What stood on the page. */
  readonly lu: string | null;
  readonly poids: number | null;
  readonly medicament: string | null;
  readonly instructions: string | null;
  readonly fin: string | null;
  readonly revoquer: number | null;
}

function receive(call: OpenCall): Html {
  const { db, parentId, thing, witness } = asked(call) ?? {};
  if (!db || !thing || !canBeSigned(thing)) return signingPage(call);
  const sent = check(call.body, {
    signature: 'drawing',
    lu: 'text?',
    poids: 'text?',
    medicament: 'text?',
    instructions: 'text?',
    fin: 'date?',
    revoquer: 'integer?',
  });
  if (!/^data:image\/png;base64,[A-Za-z0-9+/=]+$/.test(sent.signature))
    return signingPage(call, 'Une signature est obligatoire.');
  const poids = readNumber(sent.poids ?? '');
  if (poids === undefined || (poids !== null && (poids < 2 || poids > 120)))
    return signingPage(call, 'Écrivez un poids de 2 à 120 kg, comme 12,5.');
  const given = { ...sent, poids };
  return db.atomic(() => {
    const refus = refusDe(db, thing, given);
    if (refus !== null) return signingPage(call, refus || null);
    const usager = witness ?? db.one('personne', { id: parentId ?? null })?.usager ?? null;
    addGiven(db, thing, given, { parentId: parentId ?? null, usager });
    if (etatOf(db, thing) === 'not_signed') sign(db, thing, given.signature, parentId);
    if (witness)
      note(
        db,
        thing,
        witness,
        `Signature donnée sur un appareil du service de garde : ${titleOf(db, thing)}`,
      );
    return thanks;
  });
}

/** Why the page comes back in place of thanks, if so; empty where it needs no word. */
function refusDe(db: Db, thing: Signable, given: Given): string | null {
  if (isSettled(db, thing)) return "Ce document était déjà signé : votre signature n'a pas été ajoutée.";
  if (given.lu !== wordsOf(db, thing))
    return 'Ce document a changé depuis que vous avez ouvert cette page. Relisez-le, puis signez.';
  if (given.medicament && given.fin && given.fin < day())
    return 'La dernière journée de cette autorisation est déjà passée.';
  if (given.poids || given.medicament || revokedBy(db, thing, given) || etatOf(db, thing) === 'not_signed')
    return null;
  const isDrugs = thing.document.enfant_document_type_id === typeDocument.medicament;
  return isDrugs ? 'Indiquez le médicament à autoriser.' : '';
}

const revokedBy = (db: Db, thing: Signable, { revoquer }: Given) =>
  revocables(db, thing).find(({ id }) => id === revoquer);

/** Keeps what a parent adds to a document with her signature: a weight, a drug, or that she allows one no more. */
function addGiven(
  db: Db,
  thing: Signable,
  given: Given,
  { parentId: parent_id, usager }: { readonly parentId: string | null; readonly usager: string | null },
): void {
  const { id: enfant_document_id, enfant_document_type_id: type } = thing.document;
  const revoquee = revokedBy(db, thing, given);
  if (revoquee) {
    db.save('enfant_document_autorisation_medicament', { id: revoquee.id, revocated: true });
    const drug = revoquee.medicament_description;
    note(db, thing, usager, `Autorisation de médicament révoquée par le parent : ${drug}`);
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
  if (given.poids && type === typeDocument.acetaminophene) {
    const { poids, signature } = given;
    const row = { enfant_document_id, parent_id, poids, poidsCalc: poids, signature };
    db.save('enfant_document_poids', { ...row, date: now() });
  }
}

/** In the history of the child's file. */
const note = (db: Db, { document }: Signable, usager: string | null, modifications: string) =>
  db.save('enfant_modif', { personne_id: document.personne_id, date_modif: now(), usager, modifications });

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
          : signatureForm(html`${more}<input type="hidden" name="lu" value="${wordsOf(db, thing)}" />`)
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

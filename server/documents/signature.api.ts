import { typeDocument } from '#domain/entities/codes';
import { prenomNom } from '#domain/rules/noms';
import { api, type Call, check, droit, notFound, refuse } from '../api.ts';
import { mayMeet, mayMeetChild } from '../entity-service/sight.ts';
import { sendFile } from '../files/sendFile.ts';
import { parentsOf } from '../personnes/parents.ts';
import { isParent } from '../session.ts';
import { documentName, documentsPaper } from './documents.report.ts';
import { addDocument, addIncident, completeDocuments, signable } from './documentsEnfant.ts';
import { incidentIn } from './ficheprotocole.api.ts';
import { signingAddress } from './signingAddress.ts';

/** One document at a time: made for a child, read, and opened for her parents to sign. */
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
});

const gone = "Ce document n'existe plus.";

/** A parent signs herself; an employee opens the page for the one who is with her. */
const signerOf = ({ user }: Call, parentId: string | null) =>
  isParent(user) ? { parentId: user.personneId, courriel: user.email } : { parentId, witness: user.email };

async function download({ db, reply, user }: Call, documentId: number): Promise<Buffer> {
  const thing = signable(db, documentId);
  if (!thing || !mayMeet(db, user, thing.document.personne_id ?? '')) return notFound(gone);
  return sendFile(reply, documentName(db, thing), 'pdf', await documentsPaper(db, [thing]).printed());
}

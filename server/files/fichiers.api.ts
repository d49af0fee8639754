import { extname } from 'node:path';
import { droit } from '#domain/entities/codes';
import { api, check, notFound, refuse, type Call } from '../api.ts';
import { attach, contentOf, detach, type Owner } from './attachedFiles.ts';
import { dossier } from '../communications/courriels.ts';
import { eventFor } from '../dossiers/droitsEvenements.ts';
import { sendFile } from './sendFile.ts';
import { holdersOnly } from '../session.ts';

const endings =
  '.pdf .doc .docx .xls .xlsx .ppt .pptx .odt .ods .txt .csv .rtf .jpg .jpeg .png .gif .heic .zip'.split(' ');

const ownerNamed = (name: string): Owner =>
  name === 'event' || name === 'email' ? name : refuse(`« ${name} » ne peut pas avoir de fichier.`);

/** Attached to an e-mail that has left, it would reach nobody. */
function allowChange(call: Call, owner: Owner, ownerId: string): void {
  allow(call, owner, ownerId);
  if (owner === 'email' && call.db.one('email', { id: Number(ownerId) })?.statut !== dossier.brouillon) {
    refuse('Ce courriel est déjà parti.');
  }
}

/** A file is for those who see what it belongs to. */
function allow({ db, user }: Call, owner: Owner, ownerId: string): void {
  if (owner === 'event') eventFor(db, user, Number(ownerId));
  else holdersOnly(user, [droit.bureau]);
}

/** Files attached to events and e-mails. */
export default api((all) => {
  const app = all.for(droit.evenementsEnfants, droit.evenementsEmployes, droit.bureau);

  app.get('/api/file/getAuthorizedFileExtensionList', () => endings);

  app.post('/api/file/uploadFile', (call) => {
    const { body, db } = call;
    const { referenceId, referenceTable, file } = check(body, {
      referenceId: 'text',
      referenceTable: 'text',
      file: 'file',
    });
    if (!endings.includes(extname(file.name).toLowerCase())) {
      return refuse(`Ce type de fichier n'est pas accepté. Types acceptés : ${endings.join(', ')}`);
    }
    const owner = ownerNamed(referenceTable);
    allowChange(call, owner, referenceId);
    return { fileData: attach(db, owner, referenceId, file.name, file.content) };
  });

  app.get('/api/file/downloadFile', (call) => {
    const { fileId } = check(call.query, { fileId: 'integer' });
    const { name, content, owner, ownerId } =
      contentOf(call.db, fileId) ?? notFound("Ce fichier n'existe plus.");
    allow(call, owner, ownerId);
    const ending = extname(name);
    return sendFile(call.reply, name.slice(0, -ending.length), ending.slice(1), Buffer.from(content));
  });

  app.get('/api/file/deleteFile', (call) => {
    const { fileId, referenceTable } = check(call.query, { fileId: 'integer', referenceTable: 'text' });
    const file = contentOf(call.db, fileId);
    if (file) allowChange(call, file.owner, file.ownerId);
    return detach(call.db, ownerNamed(referenceTable), fileId);
  });
});

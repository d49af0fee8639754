import { extname } from 'node:path';
import { api, check, notFound, refuse } from '../api.ts';
import { attach, contentOf, detach, type Owner } from '../attachedFiles.ts';
import { sendFile } from '../files.ts';
import { staffOnly } from '../session.ts';

const endings =
  '.pdf .doc .docx .xls .xlsx .ppt .pptx .odt .ods .txt .csv .rtf .jpg .jpeg .png .gif .heic .zip'.split(' ');

const ownerOf = (name: string): Owner =>
  name === 'event' || name === 'email' ? name : refuse(`« ${name} » ne peut pas avoir de fichier.`);

/** Files attached to events and e-mails. */
export default api((app) => {
  app.get('/api/file/getAuthorizedFileExtensionList', () => endings);

  app.post('/api/file/uploadFile', (call) => {
    staffOnly(call.user);
    const { body, db } = call;
    const { referenceId, referenceTable, file } = check(body, {
      referenceId: 'text',
      referenceTable: 'text',
      file: 'file',
    });
    if (!endings.includes(extname(file.name).toLowerCase())) {
      return refuse(`Ce type de fichier n'est pas accepté. Types acceptés : ${endings.join(', ')}`);
    }
    return { fileData: attach(db, ownerOf(referenceTable), referenceId, file.name, file.content) };
  });

  app.get('/api/file/downloadFile', (call) => {
    staffOnly(call.user);
    const { fileId } = check(call.query, { fileId: 'integer' });
    const { name, content } = contentOf(call.db, fileId) ?? notFound("Ce fichier n'existe plus.");
    const ending = extname(name);
    return sendFile(call.reply, name.slice(0, -ending.length), ending.slice(1), Buffer.from(content));
  });

  app.get('/api/file/deleteFile', (call) => {
    staffOnly(call.user);
    const { fileId, referenceTable } = check(call.query, { fileId: 'integer', referenceTable: 'text' });
    return detach(call.db, ownerOf(referenceTable), fileId);
  });
});

import type { Db } from '../db.ts';
import { recognition, Sight } from '../entity-service/sight.ts';
import { previewOf } from '../tele/affichage.ts';
import { photoOf } from '../files/pictures.ts';
import { sendFile, sendPicture } from '../files/sendFile.ts';
import { rapportVisitePdf } from '../visites/rapportVisite.report.ts';
import { api, type Call, check, droit, notFound } from '../api.ts';

function sendPhoto({ db, user, reply }: Call, personne_id: string): Buffer {
  if (!recognition(db, user)(personne_id)) return notFound("Il n'y a pas d'image ici.");
  return sendPicture(reply, photoOf(db, personne_id));
}

/** The PDF of a visit report is drawn when somebody first opens it. */
function drawn(db: Db, document_id: string): Buffer {
  const rapport = db.one('rapport_visite_resultat', { document_id });
  if (!rapport) return notFound("Ce document n'existe plus.");
  const content = rapportVisitePdf(db, rapport.id!);
  db.save('documents', { id: document_id, file: content.toString('base64') });
  return content;
}

/** Pictures of persons, one by one for pages and in groups for the entity cache; pictures of the screens. */
export default api((app) => {
  app.everyone.get('/api/Photo/getPhoto', (call) =>
    sendPhoto(call, check(call.query, { personneId: 'text' }).personneId),
  );

  app.everyone.get('/api/Photo/getPhotoPerson', (call) =>
    sendPhoto(call, check(call.query, { id: 'text' }).id),
  );

  const screens = app.for(droit.ecransTv);
  screens.get('/api/Photo/getImage', (call) =>
    sendPicture(call.reply, call.db.one('image', check(call.query, { id: 'integer' }))?.image1),
  );

  screens.get('/api/Photo/getPhotoPersonScreen', (call) => {
    const { id, size } = check(call.query, { id: 'integer', size: 'text?' });
    const shown = call.db.one('source_detail_image', { id });
    const photoId = size === 'Thumbnail' ? shown?.photo1_id : shown?.photo_id;
    return sendPicture(call.reply, photoId ? call.db.one('photo', { id: photoId })?.photo1 : null);
  });

  screens.get('/api/Photo/getPhotoTemplate', ({ db, query, reply }) => {
    const template = db.one('template', { id: check(query, { id: 'integer' }).id });
    reply.type('image/svg+xml');
    return previewOf(template?.title ?? '');
  });

  app.everyone.get('/api/Document/getDocument', ({ db, user, query, reply }) => {
    const { id } = check(query, { id: 'text' });
    const document = db.one('documents', { id });
    if (!document || !new Sight(db, user).includes('documents', id))
      return notFound("Ce document n'existe plus.");
    const content = document.file ? Buffer.from(document.file, 'base64') : drawn(db, id);
    return sendFile(reply, document.file_name ?? 'document', (document.type ?? 'PDF').toLowerCase(), content);
  });

  app.everyone.get('/api/Document/getPhotos', ({ db, user, query }) => {
    const { personneIds } = check(query, { personneIds: ['text'] });
    return personneIds.filter(recognition(db, user)).flatMap((personne_id) => {
      const photo = photoOf(db, personne_id);
      return photo ? { personne_id, photo } : [];
    });
  });
});

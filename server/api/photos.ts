import { api, check, notFound, type Call } from '../api.ts';

const photo = 1;

/** The last picture taken of a person. */
function photoOf({ db, reply }: Call, personne_id: string): Buffer {
  const document = db.all('documents', { personne_id, categorie_id: photo }).at(-1);
  if (!document?.file) return notFound("Cette personne n'a pas de photo.");
  reply
    .type(document.type === 'JPG' ? 'image/jpeg' : 'image/png')
    .header('cache-control', 'private, max-age=3600');
  return Buffer.from(document.file, 'base64');
}

/** Pictures of persons: one by one for pages, in groups for the entity cache. */
export default api((app) => {
  app.get('/api/Photo/getPhoto', (call) =>
    photoOf(call, check(call.query, { personneId: 'text' }).personneId),
  );

  app.get('/api/Photo/getPhotoPerson', (call) => photoOf(call, check(call.query, { id: 'text' }).id));

  app.get('/api/Document/getPhotos', ({ db, query }) => {
    const { personneIds } = check(query, { personneIds: ['text'] });
    const documents = db.all('documents', { personne_id: personneIds, categorie_id: photo });
    return [
      ...new Map(
        documents.map(({ personne_id, file }) => [personne_id, { personne_id, photo: file }]),
      ).values(),
    ];
  });
});

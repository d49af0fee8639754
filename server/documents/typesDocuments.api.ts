import { typeDocument } from '#domain/entities/codes';
import { api, check, droit, refuse } from '../api.ts';
import type { Db } from '../db.ts';
import { careOf } from '../personnes/priseEnCharge.ts';
import { day } from '../time.ts';
import { addDocument, named, remove } from './documentsEnfant.ts';
import { listed } from './listesDocuments.ts';

/** Which types of documents the client uses, and the children who get one of each. */
export default api((all) => {
  const app = all.for(droit.gererDocuments);

  app.post('/api/ficheprotocole/activateDoc', ({ body, db }) => {
    const { enfantDocumentTypeId: type } = check(body, { enfantDocumentTypeId: 'integer' });
    if (!db.one('enfant_document_type_defaut', { enfant_document_type_id: type })) {
      const office = db.one('bureau_coord', {});
      db.save('enfant_document_type_defaut', {
        enfant_document_type_id: type,
        bc_id: office?.id ?? null,
        nom_autorise: office?.nom ?? null,
      });
    }
    // Authorisations that were kept go on; without any, the drugs of the files become some.
    const isNew = !db.one('enfant_document', { enfant_document_type_id: type });
    if (type === typeDocument.medicament && isNew) authorizeDrugs(db);
    return true;
  });

  app.post('/api/ficheprotocole/desactivateDoc', ({ body, db }) => {
    const { enfantDocumentTypeId: type, deleteAll } = check(body, {
      enfantDocumentTypeId: 'integer',
      deleteAll: 'boolean',
    });
    db.remove('enfant_document_type_defaut', { enfant_document_type_id: type });
    const ids = deleteAll
      ? db.all('enfant_document', { enfant_document_type_id: type }).map(({ id }) => id!)
      : [];
    remove(db, named(db, type, { enfantDocumentIds: ids }));
    return true;
  });

  /** Children who came after the type was activated have none yet. */
  app.post('/api/ficheprotocole/refreshalldoc', ({ body, db, user }) => {
    const {
      installationId,
      enfantDocumentTypeId: type,
      dateDebut,
      dateFin,
    } = check(body, {
      installationId: 'integer',
      enfantDocumentTypeId: 'integer',
      dateDebut: 'date',
      dateFin: 'date',
    });
    // New documents are today's: those of another year would not be known again the next time.
    if (day() < dateDebut || day() > dateFin)
      refuse("Des documents ne s'ajoutent qu'à l'année scolaire en cours.");
    const known = documentedChildren(db, type, { dateDebut, dateFin });
    for (const { enfant } of careOf(db, user, { installationId, start: day(), end: day() })) {
      if (!known.has(enfant.id)) addDocument(db, enfant.id!, type);
    }
    return true;
  });
});

/** The children who have a document of the type in a period. */
function documentedChildren(
  db: Db,
  type: number,
  period: { readonly dateDebut: string; readonly dateFin: string },
): ReadonlySet<string | null> {
  const details = listed(db, 'enfant_document_detail', { ...period, enfantDocumentTypeId: String(type) });
  const documents = db.all('enfant_document', { id: details.map((row) => row.enfant_document_id) });
  return new Set(documents.map(({ personne_id }) => personne_id));
}

function authorizeDrugs(db: Db): void {
  for (const [personne_id, drugs] of Map.groupBy(
    db.all('medicament_personne'),
    ({ personne_id }) => personne_id,
  )) {
    const added = personne_id && addDocument(db, personne_id, typeDocument.medicament);
    if (!added) continue;
    for (const { medicament_id, note } of drugs) {
      db.save('enfant_document_autorisation_medicament', {
        enfant_document_id: added.document.id,
        medicament_description: db.one('medicament', { id: medicament_id })?.description ?? null,
        instructions: note,
        autorisation_debut: day(),
        autorisation_fin_frequentation: true,
      });
    }
  }
}

import { typeDocument } from '#domain/entities/codes';
import type { Row, TypeName } from '#domain/entities/index';
import type { Db } from '../db.ts';
import { now } from '../time.ts';

/** What an office puts in the place of a signature that stands on paper. */
export const surPapier = `data:image/svg+xml;base64,${Buffer.from(
  '<svg xmlns="http://www.w3.org/2000/svg" width="240" height="42"><text x="120" y="28" text-anchor="middle" ' +
    'font-family="sans-serif" font-size="20" fill="#182448">Signé sur papier</text></svg>',
).toString('base64')}`;

/** One thing to sign: a document, or an attendance sheet or incident report that stands on it. */
export interface Signable {
  readonly document: Row<'enfant_document'>;
  readonly fiche?: Row<'enfant_document_fiche'>;
  readonly incident?: Row<'enfant_document_incident'>;
}

const ofDocument = (db: Db, document: Row<'enfant_document'>): Signable => ({
  document,
  fiche: db.one('enfant_document_fiche', { enfant_document_id: document.id }),
  incident: db.one('enfant_document_incident', { enfant_document_id: document.id }),
});

export function signable(db: Db, documentId: number): Signable | undefined {
  const document = db.one('enfant_document', { id: documentId });
  return document && ofDocument(db, document);
}

/** Those that a request names by its three lists. Others of another type than it says are left alone. */
export function named(
  db: Db,
  type: number,
  ids: {
    readonly enfantDocumentIds?: readonly number[];
    readonly enfantDocumentFicheIds?: readonly number[];
    readonly enfantDocumentIncidentIds?: readonly number[];
  },
): Signable[] {
  const owners = [
    ...(ids.enfantDocumentIds ?? []),
    ...db.all('enfant_document_fiche', { id: ids.enfantDocumentFicheIds ?? [] }).map(ownerOf),
    ...db.all('enfant_document_incident', { id: ids.enfantDocumentIncidentIds ?? [] }).map(ownerOf),
  ];
  return db
    .all('enfant_document', { id: owners, enfant_document_type_id: type })
    .map((row) => ofDocument(db, row));
}
const ownerOf = ({ enfant_document_id }: { enfant_document_id: number | null }) => enfant_document_id;

export const autorisations = (db: Db, { document }: Signable) =>
  db.all('enfant_document_autorisation_medicament', { enfant_document_id: document.id });

type Etat = 'signed' | 'not_signed' | 'not_required';

export function etatOf(db: Db, thing: Signable): Etat {
  const { document, fiche, incident } = thing;
  if (document.enfant_document_type_id === typeDocument.medicament) {
    const rows = autorisations(db, thing);
    if (!rows.length) return 'not_required';
    return rows.every(({ signature }) => signature) ? 'signed' : 'not_signed';
  }
  return (fiche ?? incident ?? document).signature ? 'signed' : 'not_signed';
}

/** Puts the signature where the lists look for it; null takes it away. */
export function sign(db: Db, thing: Signable, signature: string | null, parent_id?: string | null): void {
  const { document, fiche, incident } = thing;
  const date_signature = signature && now();
  if (parent_id) db.save('enfant_document', { id: document.id, parent_id });
  if (fiche) db.save('enfant_document_fiche', { id: fiche.id, signature, date_signature });
  else if (incident) db.save('enfant_document_incident', { id: incident.id, signature, date_signature });
  else db.save('enfant_document', { id: document.id, signature, ...(signature && { date: now() }) });
  for (const drug of autorisations(db, thing)) {
    // A drug that was signed for keeps its date.
    if (signature && drug.signature) continue;
    const signature_date = date_signature;
    db.save('enfant_document_autorisation_medicament', { id: drug.id, signature, signature_date });
  }
}

const parts = [
  'enfant_document_detail',
  'enfant_document_fiche',
  'enfant_document_incident',
  'enfant_document_poids',
  'enfant_document_autorisation_medicament',
] as const satisfies readonly TypeName[];

export function remove(db: Db, things: readonly Signable[]): void {
  const ids = things.map(({ document }) => document.id);
  for (const type of parts) db.remove(type, { enfant_document_id: ids });
  db.remove('enfant_document', { id: ids });
}

/** A document with its form, in the words that the client has set for the type; none for a type that is not in use. */
export function addDocument(db: Db, personne_id: string, type: number): Signable | undefined {
  const activation = db.one('enfant_document_type_defaut', { enfant_document_type_id: type });
  if (!activation) return undefined;
  const document = newDocument(db, personne_id, type);
  const { nom_autorise, element_autorise, duree_autorisation } = activation;
  const enfant_document_id = document.id;
  db.save('enfant_document_detail', {
    enfant_document_id,
    nom_autorise,
    element_autorise,
    duree_autorisation,
  });
  return { document };
}

/** Documents that every child's file holds, once the client has them signed. */
const ofEveryChild = [
  typeDocument.acetaminophene,
  typeDocument.insectifuge,
  typeDocument.solaire,
  typeDocument.photos,
  typeDocument.medicament,
];

/** Adds the documents that a child lacks. */
export function completeDocuments(db: Db, personne_id: string): void {
  const known = new Set(
    db.all('enfant_document', { personne_id }).map(({ enfant_document_type_id: type }) => type),
  );
  for (const type of ofEveryChild) if (!known.has(type)) addDocument(db, personne_id, type);
}

export const newDocument = (db: Db, personne_id: string, enfant_document_type_id: number) =>
  db.save('enfant_document', { personne_id, enfant_document_type_id, date: now(), poids: 0 });

export function addIncident(
  db: Db,
  personne_id: string,
  incident: Partial<Row<'enfant_document_incident'>>,
): void {
  const { id: enfant_document_id } = newDocument(db, personne_id, typeDocument.incident);
  db.save('enfant_document_incident', { ...incident, enfant_document_id });
}

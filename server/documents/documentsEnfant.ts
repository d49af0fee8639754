import { typeDocument } from '#domain/entities/codes';
import type { Row, TypeName } from '#domain/entities/index';
import { anneeScolaireDe } from '#domain/rules/anneeScolaire';
import { estFerme } from '#domain/rules/arriveeDepart';
import type { Db } from '../db.ts';
import { sql } from '../sql.ts';
import { day, now } from '../time.ts';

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

/**
 * What parents allowed until the child left is not allowed again because she is back. Her file has room for one departure:
 * where it forgets that of an earlier stay, the drugs keep it.
 */
export function finirAutorisations(
  db: Db,
  row: Row<'personne'>,
  { date_depart: depart, ...old }: Row<'personne'>,
) {
  if (!depart || depart >= day() || depart === row.date_depart) return;
  // Otherwise it was a mistake, and is corrected.
  const isBack = estFerme(old) || (row.date_embauche ?? '') > depart;
  if (!isBack) return;
  const documents = db.all('enfant_document', {
    personne_id: row.id,
    enfant_document_type_id: typeDocument.medicament,
  });
  const ouvertes = db.all('enfant_document_autorisation_medicament', {
    enfant_document_id: documents.map(({ id }) => id),
    autorisation_fin: null,
  });
  const fin = { autorisation_fin: depart, autorisation_fin_frequentation: false };
  for (const { id, autorisation_debut } of ouvertes)
    if ((autorisation_debut ?? '') <= depart)
      db.save('enfant_document_autorisation_medicament', { id, ...fin });
}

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

/**
 * What a form authorises: its own words once it is signed. Until then it says what the settings do, where a product may
 * have been named, or exchanged for another, since the form was made.
 */
export function termesDe(db: Db, { document }: Signable) {
  const { id: enfant_document_id, enfant_document_type_id, signature } = document;
  const detail = db.one('enfant_document_detail', { enfant_document_id });
  const reglage = signature ? undefined : db.one('enfant_document_type_defaut', { enfant_document_type_id });
  const { nom_autorise, element_autorise, duree_autorisation } = reglage ?? detail ?? {};
  return { id: detail?.id, nom_autorise, element_autorise, duree_autorisation };
}

/** Puts the signature where the lists look for it; null takes it away. */
export function sign(db: Db, thing: Signable, signature: string | null, parent_id?: string | null): void {
  const { document, fiche, incident } = thing;
  const date_signature = signature && now();
  if (parent_id) db.save('enfant_document', { id: document.id, parent_id });
  if (fiche) db.save('enfant_document_fiche', { id: fiche.id, signature, date_signature });
  else if (incident) db.save('enfant_document_incident', { id: incident.id, signature, date_signature });
  else {
    const termes = termesDe(db, thing);
    if (signature && termes.id) db.save('enfant_document_detail', termes);
    db.save('enfant_document', { id: document.id, signature, ...(signature && { date: now() }) });
  }
  for (const drug of autorisations(db, thing)) {
    // A drug that was signed for keeps its date.
    if (signature && drug.signature) continue;
    const signature_date = date_signature;
    db.save('enfant_document_autorisation_medicament', { id: drug.id, signature, signature_date });
  }
}

export const isTypeActive = (db: Db, type: number): boolean =>
  !!db.one('enfant_document_type_defaut', { enfant_document_type_id: type });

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
  const documents = db.all('enfant_document', { personne_id });
  const known = new Set(documents.map(({ enfant_document_type_id: type }) => type));
  const [contrat] = db.all('contrat', sql`personne_id = ${personne_id} ORDER BY date_debut LIMIT 1`);
  const debut = contrat?.date_debut;
  // Until she has come, her first day may be put off to another school year, or brought forward. Some offices write next
  // year's dates onto the agreement of a child who has been there for years.
  if (debut && debut >= day() && !db.one('presence_histo', { personne_id })) {
    const annee_scolaire = anneeScolaireDe(debut);
    for (const { id } of documents.filter((document) => document.annee_scolaire !== annee_scolaire))
      db.save('enfant_document', { id, annee_scolaire });
  }
  for (const type of ofEveryChild) if (!known.has(type)) addDocument(db, personne_id, type);
}

export function newDocument(db: Db, personne_id: string, enfant_document_type_id: number) {
  const annee_scolaire = anneeDe(db, personne_id, day());
  return db.save('enfant_document', {
    personne_id,
    enfant_document_type_id,
    annee_scolaire,
    date: now(),
    poids: 0,
  });
}

/** Who registers in spring signs for the year in which she begins. The year stays when `date` becomes that of a signature. */
function anneeDe(db: Db, personne_id: string | null, date: string): number {
  const [contrat] = db.all(
    'contrat',
    sql`personne_id = ${personne_id} AND ifnull(date_fin, ${date}) >= ${date} ORDER BY date_debut LIMIT 1`,
  );
  const debut = contrat?.date_debut ?? date;
  return anneeScolaireDe(debut > date ? debut : date);
}

/** Documents of earlier versions, and those of the demonstration, have no school year yet. */
export function classerDocuments(db: Db): void {
  db.atomic(() => {
    for (const { id, personne_id, date } of db.all('enfant_document', { annee_scolaire: null }))
      db.save('enfant_document', { id, annee_scolaire: anneeDe(db, personne_id, day(0, date ?? day())) });
  });
}

export function addIncident(
  db: Db,
  personne_id: string,
  incident: Partial<Row<'enfant_document_incident'>>,
): void {
  const { id: enfant_document_id } = newDocument(db, personne_id, typeDocument.incident);
  db.save('enfant_document_incident', { ...incident, enfant_document_id });
}

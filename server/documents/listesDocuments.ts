import { typeDocument } from '#domain/entities/codes';
import type { Row } from '#domain/entities/index';
import type { Db } from '../db.ts';
import { check, sql, within, type Asked } from '../rules.ts';
import { join, Sql } from '../sql.ts';

interface OwnFields {
  /** Where it was made; without it, a document follows its child. */
  readonly installation?: Sql;
  readonly debut?: string;
  readonly fin?: string;
  readonly signature?: string;
}

/** What stands on a child's document, with the fields by which its lists are asked for. */
const forms = {
  enfant_document_detail: {},
  enfant_document_fiche: {
    debut: 'date_debut',
    fin: 'date_fin',
    signature: 'signature',
    // Those of earlier years do not name it.
    installation: sql`ifnull(installation_id, (SELECT p.installation_id FROM enfant_document d
      JOIN personne p ON p.id = d.personne_id WHERE d.id = enfant_document_id))`,
  },
  enfant_document_incident: { debut: 'date', signature: 'signature' },
  enfant_document_poids: { debut: 'date', signature: 'signature' },
  enfant_document_autorisation_medicament: { signature: 'signature' },
} as const satisfies Record<string, OwnFields>;
type FormType = keyof typeof forms;
export const formTypes = Object.keys(forms) as FormType[];

/** The rows that a list with these parameters shows. */
export const listed = <T extends FormType>(db: Db, type: T, parameters: Asked['parameters']): Row<T>[] =>
  db.all(type, documents(type, parameters));

/** Forms of documents, by what they say themselves where they have a date or signature, else by their document. */
export function documents(type: FormType, parameters: Asked['parameters']): Sql {
  const { debut, fin = debut, signature, installation }: OwnFields = forms[type];
  const given = check(parameters, {
    enfantId: 'text?',
    docId: 'integer?',
    installationId: 'integer?',
    enfantDocumentTypeId: 'integer?',
    statut: 'integer?',
    dateDebut: 'date?',
    dateFin: 'date?',
    filterSigned: 'text?',
  });
  const form: Sql[] = [sql`TRUE`];
  const document: Sql[] = [sql`TRUE`];
  if (given.docId !== null) document.push(sql`d.id = ${given.docId}`);
  if (given.enfantId) document.push(sql`d.personne_id = ${given.enfantId}`);
  if (given.enfantDocumentTypeId !== null)
    document.push(sql`d.enfant_document_type_id = ${given.enfantDocumentTypeId}`);
  if (given.installationId)
    (installation ? form : document).push(
      sql`${installation ?? sql`p.installation_id`} = ${given.installationId}`,
    );
  if (given.statut) document.push(sql`p.statut = ${given.statut}`);
  const since = within(fin ?? 'd.date', given.dateDebut, null);
  // A drug stays authorised from one school year to the next.
  const counts = debut ? since : sql`(d.enfant_document_type_id = ${typeDocument.medicament} OR ${since})`;
  (debut ? form : document).push(sql`${counts} AND ${within(debut ?? 'd.date', null, given.dateFin)}`);
  const signed = new Sql(`ifnull(${signature ?? 'd.signature'}, '') <> ''`);
  if (given.filterSigned === 'signed') (signature ? form : document).push(signed);
  if (given.filterSigned === 'unsigned') (signature ? form : document).push(sql`NOT (${signed})`);
  return sql`${join(form, ' AND ')} AND enfant_document_id IN (SELECT d.id FROM enfant_document d
      JOIN personne p ON p.id = d.personne_id WHERE ${join(document, ' AND ')})`;
}

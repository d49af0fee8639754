import { typeDocument } from '#domain/entities/codes';
import type { Row } from '#domain/entities/index';
import type { Db } from '../db.ts';
import { followAgreement } from '../ententes/ententes.ts';
import { check, having, rules, sql, within, type Asked } from '../rules.ts';
import { join, Sql } from '../sql.ts';

/** What belongs to one child, and the documents that parents sign. */
export default rules((on) => {
  on.asked('contrat', having({ personneId: 'personne_id' }));
  on.asked('contrat_detail', ({ parameters }) => {
    const { personneId } = check(parameters, { personneId: 'text?' });
    return personneId
      ? sql`contrat_id IN (SELECT id FROM contrat WHERE personne_id = ${personneId})`
      : undefined;
  });
  on.saved('contrat', ({ db, row }) => followAgreement(db, row.personne_id));
  on.saved('contrat_detail', ({ db, row }) =>
    followAgreement(db, db.one('contrat', { id: row.contrat_id })?.personne_id),
  );
  on.asked('medicament_personne', having({ personneId: 'personne_id' }));

  for (const type of Object.keys(forms) as FormType[])
    on.asked(type, ({ parameters }) => documents(forms[type], parameters));
});

interface OwnFields {
  readonly debut?: string;
  readonly fin?: string;
  readonly signature?: string;
}

/** What stands on a child's document, with the fields by which its lists are asked for. */
const forms = {
  enfant_document_detail: {},
  enfant_document_fiche: { debut: 'date_debut', fin: 'date_fin', signature: 'signature' },
  enfant_document_incident: { debut: 'date', signature: 'signature' },
  enfant_document_poids: { debut: 'date', signature: 'signature' },
  enfant_document_autorisation_medicament: { signature: 'signature' },
} as const satisfies Record<string, OwnFields>;
type FormType = keyof typeof forms;

/** The rows that a list with these parameters shows. */
export const listed = <T extends FormType>(db: Db, type: T, parameters: Asked['parameters']): Row<T>[] =>
  db.all(type, documents(forms[type], parameters));

/** Forms of documents, by what they say themselves where they have a date or signature, else by their document. */
function documents({ debut, fin = debut, signature }: OwnFields, parameters: Asked['parameters']): Sql {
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
  if (given.installationId) document.push(sql`p.installation_id = ${given.installationId}`);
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

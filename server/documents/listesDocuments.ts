import { etat, typeDocument } from '#domain/entities/codes';
import type { Row } from '#domain/entities/index';
import { anneeScolaireDe } from '#domain/rules/anneeScolaire';
import type { Db } from '../db.ts';
import { check, sql, within, type Asked } from '../rules.ts';
import { join, Sql } from '../sql.ts';
import { day } from '../time.ts';

interface OwnFields {
  /** Where it was made; without it, a document follows its child. */
  readonly installation?: Sql;
  readonly debut?: string;
  readonly fin?: string;
  readonly signature?: string;
}

/** Those of earlier years do not name it. */
const installation = sql`ifnull(installation_id, (SELECT p.installation_id FROM enfant_document d
  JOIN personne p ON p.id = d.personne_id WHERE d.id = enfant_document_id))`;

/** What stands on a child's document, with the fields by which its lists are asked for. */
const forms = {
  enfant_document_detail: {},
  enfant_document_fiche: { debut: 'date_debut', fin: 'date_fin', signature: 'signature', installation },
  enfant_document_incident: { debut: 'date', signature: 'signature', installation },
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
  // Whoever has left is looked for under "Archivé", whichever way the office has closed the file.
  if (given.statut)
    document.push(
      sql`p.statut IN ${given.statut === etat.archive ? [etat.archive, etat.inactif] : [given.statut]}`,
    );
  if (debut) {
    form.push(sql`${within(fin!, given.dateDebut, null)} AND ${within(debut, null, given.dateFin)}`);
  } else {
    // Papers for the coming year are asked for before it begins.
    const annee = sql`min(d.annee_scolaire, ${anneeScolaireDe(day())})`;
    // A drug stays authorised from one school year to the next.
    if (given.dateDebut)
      document.push(
        sql`(d.enfant_document_type_id = ${typeDocument.medicament} OR ${annee} >= ${anneeScolaireDe(given.dateDebut)})`,
      );
    if (given.dateFin) document.push(sql`${annee} <= ${anneeScolaireDe(given.dateFin)}`);
  }
  const signed = new Sql(`ifnull(${signature ?? 'd.signature'}, '') <> ''`);
  if (given.filterSigned === 'signed') (signature ? form : document).push(signed);
  if (given.filterSigned === 'unsigned') (signature ? form : document).push(sql`NOT (${signed})`);
  return sql`${join(form, ' AND ')} AND enfant_document_id IN (SELECT d.id FROM enfant_document d
      JOIN personne p ON p.id = d.personne_id WHERE ${join(document, ' AND ')})`;
}

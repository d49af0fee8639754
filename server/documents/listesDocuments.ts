import { etat, typeDocument } from '#domain/entities/codes';
import type { Row } from '#domain/entities/index';
import { anneeScolaireDe } from '#domain/rules/anneeScolaire';
import type { Db } from '../db.ts';
import { check, sql, within, type Asked } from '../rules.ts';
import { join, Sql } from '../sql.ts';
import { day } from '../time.ts';

interface Fields {
  readonly installation: Sql;
  readonly signature: Sql;
  readonly debut?: string;
  readonly fin?: string;
}

/** A document is signed as a whole and follows its child, unless what stands on it says more. */
const ofDocument = { installation: sql`p.installation_id`, signature: sql`d.signature` };
/** Those of earlier years do not name it. */
const installation = sql`ifnull(f.installation_id, p.installation_id)`;
const signature = sql`f.signature`;

/** What stands on a child's document, with the fields by which its lists are asked for. */
const forms = {
  enfant_document_detail: {},
  enfant_document_fiche: { debut: 'f.date_debut', fin: 'f.date_fin', signature, installation },
  enfant_document_incident: { debut: 'f.date', signature, installation },
  enfant_document_poids: { debut: 'f.date', signature },
  enfant_document_autorisation_medicament: { signature },
} as const satisfies Record<string, Partial<Fields>>;
type FormType = keyof typeof forms;
export const formTypes = Object.keys(forms) as FormType[];

/** The rows that a list with these parameters shows. */
export const listed = <T extends FormType>(db: Db, type: T, parameters: Asked['parameters']): Row<T>[] =>
  db.all(type, documents(type, parameters));

/** Forms of documents, by what they say themselves where they have a date or signature, else by their document. */
export function documents(type: FormType, parameters: Asked['parameters']): Sql {
  const { debut, fin = debut, signature, installation }: Fields = { ...ofDocument, ...forms[type] };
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
  const asked: Sql[] = [sql`TRUE`];
  if (given.docId !== null) asked.push(sql`d.id = ${given.docId}`);
  if (given.enfantId) asked.push(sql`d.personne_id = ${given.enfantId}`);
  if (given.enfantDocumentTypeId !== null)
    asked.push(sql`d.enfant_document_type_id = ${given.enfantDocumentTypeId}`);
  if (given.installationId) asked.push(sql`${installation} = ${given.installationId}`);
  // Whoever has left is looked for under "Archivé", whichever way the office has closed the file.
  if (given.statut)
    asked.push(
      sql`p.statut IN ${given.statut === etat.archive ? [etat.archive, etat.inactif] : [given.statut]}`,
    );
  if (debut) {
    asked.push(within(fin!, given.dateDebut, null), within(debut, null, given.dateFin));
  } else {
    // Papers for the coming year are asked for before it begins.
    const annee = sql`min(d.annee_scolaire, ${anneeScolaireDe(day())})`;
    // A drug stays authorised from one school year to the next.
    if (given.dateDebut)
      asked.push(
        sql`(d.enfant_document_type_id = ${typeDocument.medicament} OR ${annee} >= ${anneeScolaireDe(given.dateDebut)})`,
      );
    if (given.dateFin) asked.push(sql`${annee} <= ${anneeScolaireDe(given.dateFin)}`);
  }
  const signed = sql`ifnull(${signature}, '') <> ''`;
  if (given.filterSigned === 'signed') asked.push(signed);
  if (given.filterSigned === 'unsigned') asked.push(sql`NOT (${signed})`);
  return sql`id IN (SELECT f.id FROM ${new Sql(type)} f JOIN enfant_document d ON d.id = f.enfant_document_id
    JOIN personne p ON p.id = d.personne_id WHERE ${join(asked, ' AND ')})`;
}

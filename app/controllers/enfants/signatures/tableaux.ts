import { typeDocument } from '#domain/entities/codes';
import type { Entity } from '#domain/entities/index';
import type { AnneeScolaire } from '#domain/rules/anneeScolaire';
import type { ListeDemandee } from '../documents/liste.ts';
import type { Periode, Summary } from '../service/documentSignatureService.ts';

/** A type of documents, or a period of one, with how many are signed. */
export interface Resume {
  readonly id: number;
  readonly type: number;
  readonly description: string;
  /** Title of its list. */
  readonly titre: string;
  readonly dateDebut: string;
  readonly dateFin: string;
  readonly signed?: number;
  readonly notSigned?: number;
}

const day = (date: string) => date.slice(0, 10);

/** The periods that meet the school year, the newest first. */
export function resumesPeriodes(
  type: number,
  periodes: readonly Periode[],
  annee: AnneeScolaire,
  summaryOf: (debut: string) => Summary | undefined,
): Resume[] {
  return periodes
    .map(({ id, date_debut, date_fin }) => ({ id, dateDebut: day(date_debut), dateFin: day(date_fin) }))
    .filter(({ dateDebut, dateFin }) => dateDebut <= annee.dateFin && dateFin >= annee.dateDebut)
    .map((periode) => {
      const description = `${periode.dateDebut} au ${periode.dateFin}`;
      const summary = summaryOf(periode.dateDebut);
      return {
        ...periode,
        type,
        description,
        titre: description,
        signed: summary?.signed,
        notSigned: summary?.not_signed,
      };
    })
    .sort((a, b) => b.description.localeCompare(a.description));
}

/** The types that parents sign for a whole school year. */
export function resumesTypes(
  activations: readonly Entity<'enfant_document_type_defaut'>[],
  annee: AnneeScolaire,
  summaryOf: (type: number) => Summary | undefined,
): Resume[] {
  return activations
    .map(({ enfant_document_type_id, enfant_document_type: type }) => {
      const summary = summaryOf(enfant_document_type_id!);
      return {
        id: enfant_document_type_id!,
        type: enfant_document_type_id!,
        description: type?.description ?? '',
        titre: type?.abreviation || type?.description || '',
        dateDebut: annee.dateDebut,
        dateFin: annee.dateFin,
        signed: summary?.signed,
        notSigned: summary?.not_signed,
      };
    })
    .sort((a, b) => a.description.localeCompare(b.description, 'fr'));
}

/** The list that a tapped cell opens. Of attendance sheets only the latest period can be deleted. */
export function listeDe(
  resume: Resume,
  field: string,
  statut: number,
  derniere: Periode | undefined,
): ListeDemandee {
  const { type, titre, dateDebut, dateFin } = resume;
  const isLatest = !!derniere && day(derniere.date_fin) === dateFin;
  return {
    title: titre,
    enfantDocumentTypeId: type,
    dateDebut,
    dateFin,
    statut,
    filter: field === 'signed' ? 'signed' : field === 'notSigned' ? 'unsigned' : 'all',
    canDelete: type === typeDocument.assiduite ? isLatest : type !== typeDocument.incident,
  };
}

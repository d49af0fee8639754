import type { Row, TypeName } from '#domain/entities/index';
import { reponseLisible } from '#domain/rules/rapports';
import type { Db } from '../db.ts';

type Reponse = Row<'rapport_visite_resultat_detail'>;

/** A change as a save bundle carries it: of a row that stands, only the fields that it changes. */
interface Changed {
  readonly [field: string]: unknown;
  readonly entityAspect: { readonly entityTypeName: string; readonly entityState: string };
}

/** The row as it stands, and the report that it belongs to. */
function standing(db: Db, { id, entityAspect, ...fields }: Changed) {
  const type = entityAspect.entityTypeName as TypeName;
  const row = db.one(type, { id: id as never }) as Partial<Reponse> | undefined;
  const owner =
    type === 'rapport_visite_resultat'
      ? id
      : (fields['rapport_visite_resultat_id'] ?? row?.rapport_visite_resultat_id);
  return { row, type, rapport: db.one('rapport_visite_resultat', { id: String(owner) }) };
}

/** Changes of reports that were signed meanwhile: these stay as they are. */
export function comingTooLate<C extends Changed>(db: Db, changes: readonly C[]): readonly C[] {
  const ofReports = changes.filter(({ entityAspect }) =>
    entityAspect.entityTypeName.startsWith('rapport_visite_resultat'),
  );
  const known = new Map(ofReports.map((change) => [change, standing(db, change)]));
  const signedAgain = ofReports
    .filter((change) => {
      const { type, rapport } = known.get(change)!;
      const { signature } = change;
      const isSigned = type === 'rapport_visite_resultat' && !!signature && !!rapport?.signature;
      return isSigned && signature !== rapport.signature;
    })
    .map(({ id }) => id);
  return ofReports.filter((change) => {
    const { type, rapport } = known.get(change)!;
    if (type !== 'rapport_visite_resultat_detail') return signedAgain.includes(rapport?.id);
    // New answers come with their report alone: these were signed with it, and come a second time.
    return !!rapport?.signature && change.entityAspect.entityState !== 'Added';
  });
}

/** Tells their author what is not in the reports: the office has both texts. Nothing, when all of it is there. */
export function notTaken(db: Db, late: readonly Changed[]): object | null {
  const isAnswer = ({ entityAspect }: Changed) =>
    entityAspect.entityTypeName === 'rapport_visite_resultat_detail';
  // An answer that was changed several times is what it was in the end.
  const last = Map.groupBy(late.filter(isAnswer), ({ id }) => id);
  const lines = [...last.values()].flatMap((changes) => {
    const change = Object.assign({}, ...changes) as Changed;
    const { row, rapport } = standing(db, change);
    const isOther = (field: 'text_value' | 'note') =>
      field in change && (change[field] ?? '') !== (row?.[field] ?? '');
    if (!isOther('text_value') && !isOther('note')) return [];
    const answer = [change['text_value'] && reponseLisible(String(change['text_value'])), change['note']];
    const question = `${row?.detail_code ?? ''} ${row?.detail_description ?? ''}`.trim();
    return `${rapport!.rapport_description}, ${question} : ${answer.filter(Boolean).join(' – ')}`;
  });
  if (!lines.length && late.every(isAnswer)) return null;
  const text =
    "Un rapport que vous avez rempli hors-connexion a été signé entre-temps. Il reste tel qu'il a été signé.";
  return {
    subject: 'Rapport déjà signé',
    text: [text, ...(lines.length ? ["Vos réponses qui n'y sont pas :", ...lines] : [])].join('\n'),
  };
}

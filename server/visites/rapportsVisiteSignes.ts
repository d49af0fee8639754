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
  const lines = missingAnswers(db, late.filter(isAnswer) as readonly Partial<Reponse>[]);
  return lines.length || !late.every(isAnswer) ? letterAbout(lines) : null;
}

/** One line for each of these answers that its report does not have. */
export function missingAnswers(db: Db, written: readonly Partial<Reponse>[]): readonly string[] {
  // An answer that was changed several times is what it was in the end.
  return [...Map.groupBy(written, ({ id }) => id)].flatMap(([id, changes]) => {
    const answer: Partial<Reponse> = Object.assign({}, ...changes);
    const row = db.one('rapport_visite_resultat_detail', { id });
    const isOther = (field: 'text_value' | 'note') =>
      field in answer && (answer[field] ?? '') !== (row?.[field] ?? '');
    if (!isOther('text_value') && !isOther('note')) return [];
    const rapport = db.one('rapport_visite_resultat', { id: row?.rapport_visite_resultat_id });
    const question = `${row?.detail_code ?? ''} ${row?.detail_description ?? ''}`.trim();
    const text = 'text_value' in answer && reponseLisible(answer.text_value!, row?.detail_type);
    return `${rapport?.rapport_description}, ${question} : ${[text, answer.note].filter(Boolean).join(' – ')}`;
  });
}

export function letterAbout(lines: readonly string[]): object {
  const text = "Un rapport que vous avez rempli a été signé entre-temps. Il reste tel qu'il a été signé.";
  return {
    subject: 'Rapport déjà signé',
    text: [text, ...(lines.length ? ["Vos réponses qui n'y sont pas :", ...lines] : [])].join('\n'),
  };
}

import type { Row, TypeName } from '../domain/entities/index.ts';
import { reponseLisible } from '../domain/rules/rapports.ts';
import type { Db } from './db.ts';

type Reponse = Row<'rapport_visite_resultat_detail'>;

/** A change as a save bundle carries it: of a row that stands, only the fields that it changes. */
export interface Changed {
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

/** Which of these changes would change what was signed meanwhile; the same text again changes nothing. */
export function comingTooLate<C extends Changed>(db: Db, changes: readonly C[]): readonly C[] {
  const ofReports = changes.filter(({ entityAspect }) =>
    entityAspect.entityTypeName.startsWith('rapport_visite_resultat'),
  );
  const known = new Map(ofReports.map((change) => [change, standing(db, change)]));
  const isSignedAgain = ({ signature }: Changed, rapport?: Row<'rapport_visite_resultat'>) =>
    !!signature && !!rapport?.signature && signature !== rapport.signature;
  const signedAgain = ofReports
    .filter((change) => known.get(change)!.type === 'rapport_visite_resultat')
    .filter((change) => isSignedAgain(change, known.get(change)!.rapport))
    .map(({ id }) => id);
  return ofReports.filter((change) => {
    const { row, type, rapport } = known.get(change)!;
    if (type !== 'rapport_visite_resultat_detail') return signedAgain.includes(rapport?.id);
    const isOther = (field: 'text_value' | 'note') =>
      field in change && (change[field] ?? '') !== (row?.[field] ?? '');
    // New answers come with their report alone: these were signed with it, and come a second time.
    const isNew = change.entityAspect.entityState === 'Added';
    return !!rapport?.signature && !isNew && (isOther('text_value') || isOther('note'));
  });
}

/** What its author can still do with it: the office has both texts. */
export function notTaken(db: Db, changes: readonly Changed[]): object {
  const lines = changes.flatMap((change) => {
    const { row, type, rapport } = standing(db, change);
    if (type !== 'rapport_visite_resultat_detail') return [];
    const answer = [change['text_value'] && reponseLisible(String(change['text_value'])), change['note']];
    const question = `${row?.detail_code ?? ''} ${row?.detail_description ?? ''}`.trim();
    return `${rapport!.rapport_description}, ${question} : ${answer.filter(Boolean).join(' – ')}`;
  });
  const text =
    'Un rapport que vous avez rempli hors connexion a été signé entre-temps. Il reste tel qu’il a été signé.';
  return {
    subject: 'Rapport déjà signé',
    text: [text, ...(lines.length ? ['Vos réponses qui n’y sont pas :', ...lines] : [])].join('\n'),
  };
}

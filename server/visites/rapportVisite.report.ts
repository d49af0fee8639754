/*
 * Builds the PDF of one report from its rows and returns the bytes. The report row leads to its
 * owner, its author and its answers; one `Paper` then takes title, answers and ending in reading
 * order. The row must be stored before the call, as a missing one makes it throw.
 */
import { parCategorie, reponseLisible, sansSignature } from '#domain/rules/rapports';
import { prenomNom } from '#domain/rules/noms';
import type { Db } from '../db.ts';
import { Paper } from '../paper/paper.ts';
import { moment } from '../french.ts';

/** A visit or inspection report as it is filed: the answers by category, then the signatures. */
export function rapportVisitePdf(db: Db, id: string): Buffer {
  const rapport = db.one('rapport_visite_resultat', { id })!;
  const owner = rapport.mf_id
    ? db.one('milieu_familial', { id: rapport.mf_id })
    : db.one('installation', { id: rapport.installation_id });
  const author = db.one('personne', { id: rapport.personne_id });
  const categories = parCategorie(
    db.all('rapport_visite_resultat_detail', { rapport_visite_resultat_id: id }),
  );

  const paper = new Paper()
    .letterhead(db)
    .title(rapport.rapport_description ?? '', `${owner?.nom ?? ''}, le ${moment(rapport.date_rapport)}`)
    .text(`Complété par ${prenomNom(author)}`);
  for (const { description, reponses } of categories) {
    paper.heading(description);
    for (const answer of reponses) {
      // An empty text or note is dropped with its separator: `Oui` and `À revoir` print as `Oui. À
      // revoir`, a note alone as `À revoir`.
      paper.answered(
        `${answer.detail_code ?? ''} ${answer.detail_description ?? ''}`,
        [reponseLisible(answer.text_value, answer.detail_type), answer.note].filter(Boolean).join('. '),
      );
    }
  }
  const date = moment(rapport.date_visite ?? rapport.date_rapport);
  // The marker is no image, so it has to end the paper before the signature places are built.
  if (rapport.signature === sansSignature) return paper.text(`Complété sans signature, le ${date}`).bytes();
  // Without a home daycare there is no provider to sign, and the author's place stands alone.
  const places = [
    ...(rapport.mf_id ? [{ image: rapport.signature, name: owner?.nom ?? '' }] : []),
    { image: rapport.signature2, name: prenomNom(author) },
  ];
  return paper.signatures(places, date).bytes();
}

import { typeDocument } from '#domain/entities/codes';
import type { Rappel } from '../service/documentSignatureService.ts';

/** What the questions and refusals call the documents of a list. */
type Famille = 'fiche' | 'rapport' | 'document';

export const familleDe = (type: number): Famille =>
  type === typeDocument.assiduite ? 'fiche' : type === typeDocument.incident ? 'rapport' : 'document';

const aucun: Readonly<Record<Famille, string>> = {
  fiche: "Aucune fiche n'est sélectionnée.",
  rapport: "Aucun rapport n'est sélectionné.",
  document: "Aucun document n'est sélectionné.",
};

export const rienDeChoisi = (action: string, famille: Famille): string =>
  `${action} impossible. ${aucun[famille]}`;

/** `all`: the action takes every row that the filter shows. */
export function confirmerSuppression(famille: Famille, all: boolean): string {
  const what =
    famille === 'fiche'
      ? all
        ? "Toutes les fiches d'assiduité de la période seront supprimées."
        : "Les fiches d'assiduité ainsi que les signatures sélectionnées seront supprimées."
      : all
        ? 'Tous les documents ainsi que les signatures seront supprimés.'
        : 'Les documents ainsi que les signatures sélectionnés seront supprimés.';
  return `${what} Cette action ne pourra être annulée. Saisir 'supprimer' pour confirmer la suppression.`;
}

const nonSigne: Readonly<Record<Famille, string>> = {
  fiche: "la fiche d'assiduité n'est pas signée",
  rapport: "le rapport d'incident n'est pas signé",
  document: "le document n'est pas signé",
};

export function confirmerRappel(famille: Famille, all: boolean): string {
  const who = all ? 'à tous les parents des enfants' : 'aux parents des enfants sélectionnés';
  return `Un courriel de rappel sera envoyé ${who} dont ${nonSigne[famille]}. Un seul courriel par jour sera envoyé. Voulez-vous poursuivre ?`;
}

/** Whom a reminder has reached, and whom not. */
export function bilanRappel({ envoyes, dejaEcrits, sansCourriel }: Rappel): string {
  const s = envoyes > 1 ? 's' : '';
  return [
    envoyes ? `${envoyes} rappel${s} envoyé${s}.` : "Aucun rappel n'a été envoyé.",
    dejaEcrits && `Parents déjà avisés aujourd'hui : ${dejaEcrits}.`,
    sansCourriel.length && `Aucun parent avec une adresse courriel : ${sansCourriel.join(', ')}.`,
    !envoyes && !dejaEcrits && !sansCourriel.length && 'Tout est signé.',
  ]
    .filter(Boolean)
    .join(' ');
}

/** Reports leave for the insurer without the parent's signature too; the office is told of them. */
export function nonSignes(count: number): string {
  if (!count) return '';
  return count === 1
    ? "Un rapport sélectionné n'a pas été signé par le parent."
    : `${count} rapports sélectionnés n'ont pas été signés par les parents.`;
}

import type { Entity } from '#domain/entities/index';
import { fold } from '#kit/text/fold';

interface Article {
  readonly detail: Entity<'reglement_detail'>;
  readonly reglement: Entity<'reglement'>;
  /** Where it stands: regulation, chapter, section. */
  readonly lieu: string;
  /** What people read of it, as they search it: "strong" must not find every bold word, and « evacuation » finds « l’évacuation ». */
  readonly texte: string;
}

const parser = new DOMParser();
const textOf = (markup: string | null): string =>
  // Words of neighbouring paragraphs are not one.
  parser.parseFromString((markup ?? '').replace(/<(\/p|\/li|\/div|br)/gi, ' <$1'), 'text/html').body
    .textContent ?? '';

/** The articles in the order of their regulations. */
export const articles = (details: readonly Entity<'reglement_detail'>[]): readonly Article[] =>
  details
    .flatMap((detail): Article[] => {
      const { reglement_section: section } = detail;
      const chapitre = section?.reglement_chapitre;
      const reglement = chapitre?.reglement;
      if (!section || !reglement) return [];
      const lieu = [reglement.code, chapitre.code, section.code].join(' ');
      const texte = fold(textOf(detail.description)).replace(/\s+/g, ' ');
      return [{ detail, reglement, lieu, texte }];
    })
    .sort((a, b) => order.compare(a.lieu, b.lieu));

const order = new Intl.Collator('fr', { numeric: true });

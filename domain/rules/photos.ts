import { categorieDocument } from '../entities/codes.ts';

interface Taken {
  readonly id?: string | null;
  readonly date: Date | string | null;
}

/**
 * The picture that holds, for screens, papers and whoever replaces it: two people may each have added one, of somebody or
 * as the logo of the house. The newest does, in whatever order they come.
 */
export const derniere = <P extends Taken>(pictures: readonly P[]): P | undefined =>
  pictures.toSorted((a, b) => time(a) - time(b) || (a.id ?? '').localeCompare(b.id ?? '')).at(-1);

const time = ({ date }: Taken): number => (date ? new Date(date).getTime() : 0);

interface Document extends Taken {
  readonly categorie_id: number | null;
}

/** The photo of somebody among all documents that name her. */
export const photoParmi = <D extends Document>(documents: readonly D[]): D | undefined =>
  derniere(documents.filter(({ categorie_id }) => categorie_id === categorieDocument.photo));

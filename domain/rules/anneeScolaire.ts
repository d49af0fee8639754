/** 1 September of the school year in which a day lies. */
export const rentree = (date: Date): Date =>
  new Date(date.getMonth() >= 8 ? date.getFullYear() : date.getFullYear() - 1, 8, 1);

/** The calendar year in which the school year of a day begins. */
export const anneeScolaireDe = (jour: string): number => rentree(new Date(jour)).getFullYear();

export interface AnneeScolaire {
  /** Calendar year in which it begins. */
  readonly id: number;
  readonly description: string;
  /** Its first and last day, as `YYYY-MM-DD`. */
  readonly dateDebut: string;
  readonly dateFin: string;
}

export const anneeScolaire = (id: number): AnneeScolaire => ({
  id,
  description: `${id}-${id + 1}`,
  dateDebut: `${id}-09-01`,
  dateFin: `${id + 1}-08-31`,
});

/** The current school year and the nine before it. */
export function anneesScolaires(today: Date): AnneeScolaire[] {
  const first = rentree(today).getFullYear();
  return Array.from({ length: 10 }, (_, i) => anneeScolaire(first - i));
}

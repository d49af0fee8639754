/** Units of reminders, by their code; "x" stands for the count. */
export const unitesRappel: Readonly<Record<number, string>> = {
  194: 'x an(s)',
  195: 'x mois',
  196: 'x jour(s)',
  197: 'x semaine(s)',
  212: 'N/A',
};

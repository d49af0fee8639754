/** How a screen shows a person in a group. */
export interface PersonneEnGroupe {
  /** Has arrived and not left. */
  readonly present?: boolean;
  /** Is expected and has not arrived. */
  readonly attente?: boolean;
  /** The screen's filters let the person through. */
  readonly visible?: boolean;
  readonly sansHoraire?: boolean;
}

/** Everyone but the expected ones whom the screen hides. */
export const isCounted = ({ present, attente, visible, sansHoraire }: PersonneEnGroupe): boolean =>
  !!present || !attente || (!!visible && !sansHoraire);

/** How many persons a group counts. */
export const tailleGroupe = (personnes: readonly PersonneEnGroupe[], everyone: boolean): number =>
  everyone ? personnes.length : personnes.filter(isCounted).length;

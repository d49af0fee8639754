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

/** How many persons a group counts: everyone, or all but the expected ones whom the screen hides. */
export const tailleGroupe = (personnes: readonly PersonneEnGroupe[], everyone: boolean): number =>
  personnes.filter(
    ({ present, attente, visible, sansHoraire }) =>
      everyone || present || !attente || (visible && !sansHoraire),
  ).length;

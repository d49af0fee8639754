export interface Correction {
  readonly id: string;
  /** To be typed before many children are corrected. */
  readonly mot: string;
  readonly title: string;
  readonly label: string;
}

/** By title. */
export const corrections: readonly Correction[] = [
  {
    id: 'fermeture',
    mot: 'férié',
    title: 'Inscrire un jour férié',
    label: 'Les présences seront supprimées et un code de férié sera inscrit pour la sélection effectuée: ',
  },
  {
    id: 'absence',
    mot: 'absence',
    title: 'Inscrire une absence',
    label: "Les présences seront supprimées et un code d'absence sera inscrit pour la sélection effectuée: ",
  },
  {
    id: 'depart',
    mot: 'départ',
    title: 'Inscrire une heure de départ',
    label:
      "Une heure de départ sera inscrite à toutes les transactions n'en ayant pas pour la sélection effectuée:  ",
  },
  {
    id: 'maladie',
    mot: 'maladie',
    title: 'Inscrire une maladie',
    label: 'Les présences seront supprimées et un code de maladie sera inscrit pour la sélection effectuée: ',
  },
  {
    id: 'vacances',
    mot: 'vacances',
    title: 'Inscrire des vacances',
    label:
      'Les présences seront supprimées et un code de vacances sera inscrit  pour la sélection effectuée: ',
  },
  {
    id: 'reset',
    mot: 'fréquentation',
    title: 'Remettre selon la fréquentation par défaut',
    label:
      'Les absences seront remplacées par des présences selon la fréquentation et les présences ou absences hors fréquentation seront supprimées pour la sélection effectuée: ',
  },
];

const several = (count: number, name: string): string => `${count} ${name}${count > 1 ? 's' : ''}`;

export const selectionDe = (enfants: number, jours: number) => ({
  enfants,
  jours,
  titre: `${several(enfants, 'enfant')} - ${several(jours, 'jour')}`,
});

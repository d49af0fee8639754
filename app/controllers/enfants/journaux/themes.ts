/** What a daily journal rates, in its order. */
export const themes = [
  { field: 'activite_exterieur', title: 'Activités extérieures', icon: 'fa-tree' },
  { field: 'alimentation', title: 'Alimentation', icon: 'fa-utensils' },
  { field: 'humeur', title: 'Humeur', icon: 'fa-face-smile' },
  { field: 'interaction', title: 'Interaction', icon: 'fa-people-group' },
  { field: 'participation', title: 'Participation', icon: 'fa-hand' },
  { field: 'selle', title: 'Selle', icon: 'fa-toilet' },
  { field: 'sommeil', title: 'Sommeil', icon: 'fa-bed' },
] as const;

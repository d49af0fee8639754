export const inclure = [
  { id: 'non_dispo', label: 'Non-disponible' },
  { id: 'contrainte_horaire', label: "Ayant une contrainte d'horaire" },
  { id: 'autre_installation', label: 'Non-disponible pour cette installation' },
  { id: 'travaille_deja', label: "Déjà inscrit à l'horaire" },
  { id: 'heure_semaine_max', label: "Dépassant le maximum d'heures par semaine" },
] as const;
export const exclure = [
  { id: 'excludeRefus', label: 'Ayant refusé' },
  { id: 'excludeNonRejoint', label: "N'ayant pas été rejoints" },
] as const;

/** Whom the recall list proposes. */
export interface Parametres extends Readonly<Record<(typeof exclure)[number]['id'], boolean>> {
  readonly inclus: Readonly<Record<(typeof inclure)[number]['id'], boolean>>;
}

export const parametresInitiaux: Parametres = {
  inclus: {
    non_dispo: false,
    contrainte_horaire: false,
    autre_installation: false,
    travaille_deja: false,
    heure_semaine_max: false,
  },
  excludeRefus: true,
  excludeNonRejoint: true,
};

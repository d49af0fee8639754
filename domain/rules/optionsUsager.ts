/** What holds for a user who has chosen nothing yet: her row begins with it. */
export const optionsInitiales = {
  presence_affichage_nom: 'NOM_PRENOM',
  presence_type_affichage: 'photos',
  presence_dossier_puce: 0,
  presence_click_simple: 1,
  depart_click_simple: 1,
  presence_absent_a_la_fin: 1,
  presence_show_personne_no_contract: 1,
  presence_deplacement: 1,
  presence_ask_service: 1,
  presence_cadre_couleur: 1,
} as const;

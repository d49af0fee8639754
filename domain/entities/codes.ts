/** Kinds of persons, by `personne_type_id`. */
export const typePersonne = { enfant: -1, parent: 1, employe: 2, utilisateur: 3 } as const;

/** Where persons, groups and installations stand, by `statut`. */
export const etat = { actif: 208, inactif: 209, archive: 220, supprime: -1 } as const;

/** Documents that mean something to the applications, by `categorie_id`. */
export const categorieDocument = { photo: 1, logo: -300, sauvegarde: -1000 } as const;

/** The system's own codes of a child's day, by the key of `horairecode`. */
export const codeJour = { absence: 240, ferie: 242, maladie: 243, presence: 244, vacances: 246 } as const;

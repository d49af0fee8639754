/** Kinds of persons, by `personne_type_id`. */
export const typePersonne = { enfant: -1, parent: 1, employe: 2, utilisateur: 3 } as const;

/** Where persons, groups and installations stand, by `statut`. `nouveau`: just created, and nothing is written yet. */
export const etat = { actif: 208, inactif: 209, archive: 220, supprime: -1, nouveau: -100 } as const;

/** Documents that mean something to the applications, by `categorie_id`. */
export const categorieDocument = { photo: 1, logo: -300, sauvegarde: -1000 } as const;

/** The system's own codes of a child's day, by the key of `horairecode`. */
export const codeJour = {
  absence: 240,
  ferie: 242,
  maladie: 243,
  presence: 244,
  remplacement: 245,
  vacances: 246,
  /** A parent has confirmed that the child comes. */
  confirme: 967,
} as const;

/** Day codes of somebody who comes. */
const codesDePresence: readonly number[] = [codeJour.presence, codeJour.remplacement, codeJour.confirme];
/** Whether a day code says that somebody stays away. */
export const isAbsence = (horairecode_id: number | null): boolean =>
  horairecode_id !== null && !codesDePresence.includes(horairecode_id);

/** What a record of attendance tells, by `statut`: a stay with its hours, or a code for the whole period. */
export const statutPresence = { sejour: 0, codeJour: 2 } as const;

/** How far a row has come on its way to the partner, by `imported`. */
export const exportation = { non: 0, demandee: 1, faite: 2, changeeDepuis: 5 } as const;

/** Documents of the children's files that parents sign, by `enfant_document_type_id`. */
export const typeDocument = {
  conditions: 0,
  acetaminophene: 1,
  insectifuge: 2,
  solaire: 3,
  assiduite: 4,
  incident: 5,
  photos: 6,
  medicament: 7,
} as const;

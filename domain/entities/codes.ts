/** Kinds of persons, by `personne_type_id`. */
export const typePersonne = { enfant: -1, parent: 1, employe: 2, utilisateur: 3 } as const;
/** Who works for the client. */
export const personnel: readonly number[] = [typePersonne.employe, typePersonne.utilisateur];

/** Where persons, groups and installations stand, by `statut`. `nouveau`: just created, and nothing is written yet. */
export const etat = { actif: 208, inactif: 209, archive: 220, supprime: -1, nouveau: -100 } as const;

/** Files taken over with this in their number, `import_key`, keep identity and contacts open to changes. */
export const dossierOuvert = '-19';

/** How parents are asked for their children's days, by `type` of `horaire_sondage`. */
export const typeSondage = { sms: 1, portail: 2 } as const;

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

/** What a code of schedules and attendance is for, by `type` of `horairecode`. */
export const typeCode = { travail: 0, absence: 1, enfant: 2, autreEnfant: 3 } as const;

/** Where somebody has planned a day, by `mod` of `horaire`. */
export const planifieDans = {
  /** The calendar of a child's file. */
  dossier: 0,
  /** The children's schedule, or attendance. */
  horaireEnfants: 1,
  horaireEmployes: 2,
} as const;

/** What a record of attendance tells, by `statut`: a stay with its hours, or a code for the whole period. */
export const statutPresence = { sejour: 0, codeJour: 2 } as const;

/** Whose a row of a timesheet is, by `type_ft`: the official one is the manager's. */
export const typeFt = { officielle: 0, employe: 1 } as const;
/** Whether a row of a timesheet counts, by `statut`. A removed one is kept. */
export const statutFt = { retiree: 0, comptee: 1 } as const;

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

/** Alerts that mean something to the applications, by `rappel_id`. */
export const alerte = {
  anniversaire: 1,
  entente: 2,
  premiersSoins: 3,
  empechement: 4,
  confirmerAbsences: 5,
  reponseSms: 7,
  /** Parents are offered a place that falls free. */
  proposerPlaces: 10,
  puceOublieeParent: 18,
  puceOublieeEducatrice: 19,
  declarationPositive: 21,
} as const;

/** Units of reminders, by `frequence_rappel`. */
export const uniteRappel = { ans: 194, mois: 195, jours: 196, semaines: 197, aucune: 212 } as const;

/** What an administrator lets persons do, by `role_id`. */
export const droit = {
  administration: 1,
  accueil: 2,
  conges: 6,
  gererConges: 22,
  presences: 7,
  departEnLot: 32,
  arriveeEnLot: 36,
  heuresEnfants: 41,
  enfants: 8,
  journal: 9,
  allergies: 10,
  visites: 11,
  inspections: 12,
  horaires: 15,
  tousHoraires: 16,
  listeRappel: 17,
  dispos: 18,
  feuillesTemps: 19,
  gererFeuillesTemps: 20,
  employes: 21,
  tousEmployes: 44,
  presencesEmployes: 23,
  tousPresencesEmployes: 24,
  heuresEmployes: 42,
  bureau: 29,
  milieuFamilial: 30,
  portes: 31,
  ecransTv: 33,
  communications: 34,
  signatures: 35,
  gererDocuments: 43,
  incidents: 50,
  norvise: 51,
  evenementsEnfants: 57,
  evenementsEmployes: 58,
  portailParents: 60,
} as const;

/** French labels of entity fields, for forms and for what a save refuses. */
const labels: Readonly<Record<string, Readonly<Record<string, string>>>> = {
  personne: {
    nom: 'Nom',
    prenom: 'Prénom',
    usager: 'Adresse courriel',
    email_work: 'Courriel professionnel',
    email_other: 'Courriel autre',
    emailWork: 'Courriel professionnel',
    emailOther: 'Courriel autre',
  },
  allergie: { description: 'Description' },
  groupe_age: {
    description: 'Description',
    age_min: 'Âge minimum',
    age_max: 'Âge maximum',
    ratio: 'Ratio',
  },
  milieu_familial: { nom: 'Nom', note: 'Note' },
  groupe: { nom: 'Nom', note: 'Note' },
  installation: {
    nom: 'Nom',
    note: 'Note',
    place_total: 'Places totales',
    place_poupon: 'Places poupon',
    license: 'License',
    adresse: 'Adresse',
    ville: 'Ville',
    code_postal: 'Code postal',
    telephone1: 'Téléphone',
    fax: 'Télécopieur',
  },
  medicament: { description: 'Description' },
  service: {
    description: 'Description',
    heure_debut: 'Début',
    heure_fin: 'Fin',
    depart_auto: 'Départ automatique',
  },
  ferie: { description: 'Nom du férié', date_ferie: 'Date du férié' },
  rappel_bc: { sujet: 'Sujet', statut: 'Notification', rappel_description: 'Alerte' },
  alerte: {
    sujet: 'Sujet',
    statut: 'Notification',
    rappel_description: 'Alerte',
    delai: "Délai d'alerte",
  },
  suivi: { unite_rappel: "Délai d'alerte" },
  contrat: {
    date_debut: 'Date de début',
    date_fin: 'Date de fin',
    periodicite: 'Fréquence',
    mf_id: 'Groupe',
    installation_id: 'Installation',
  },
  contrat_detail: { semaine: 'Semaine', week: 'Semaine', mf_id: 'Groupe', installation_id: 'Installation' },
  allergie_personne: { allergie_id: 'Allergie', note: 'Note' },
  horaire_sondage: {
    dateDebut: 'Début',
    dateFin: 'Fin',
    debut_inscription: 'Début inscription',
    fin_inscription: 'Fin inscription',
    description: 'Description',
  },
  medicament_personne: { medicament_id: 'Médicament', note: 'Note' },
};

/** The type's name may carry its namespace. */
export const knownLabel = (type: string, field: string): string | undefined =>
  labels[type.split(':')[0]!]?.[field];

export const fieldLabel = (type: string, field: string): string => knownLabel(type, field) ?? 'Non-défini';

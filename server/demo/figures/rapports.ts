/** Answer types of questions. */
const [texte, suivi, ouiNon, date, nombre, conformite, ouiNonNa, choix] = [0, 1, 2, 3, 4, 5, 7, 8];

export interface Modele {
  readonly description: string;
  readonly categories: Readonly<Record<string, readonly (readonly [type: number, question: string])[]>>;
}

export const choixDeReponses = {
  niveau: ['À soutenir', 'En développement', 'Bien présent'],
};

const conformiteDuMilieu: Modele = {
  description: 'Visite de conformité',
  categories: {
    'Présences et registres': [
      [nombre, "Nombre d'enfants présents"],
      [conformite, "Le nombre d'enfants respecte la reconnaissance"],
      [conformite, "Les fiches d'assiduité sont à jour et signées"],
      [ouiNon, 'Une assistante est présente'],
    ],
    'Sécurité des lieux': [
      [conformite, "Les issues sont dégagées et le plan d'évacuation est affiché"],
      [date, "Dernier exercice d'évacuation"],
      [conformite, 'Avertisseurs de fumée et de monoxyde de carbone : en état de marche'],
      [conformite, 'Les produits toxiques et les médicaments sont sous clé'],
      [ouiNonNa, 'La piscine est clôturée et son accès est verrouillé'],
      [conformite, 'La cour est clôturée et exempte de danger'],
    ],
    'Santé et hygiène': [
      [conformite, 'Le lavage des mains se fait avant les repas et après les soins'],
      [conformite, 'Les surfaces de change et les jouets sont désinfectés'],
      [conformite, 'Les protocoles signés sont au dossier de chaque enfant'],
      [conformite, 'La trousse de premiers soins est complète'],
    ],
    'Repas et repos': [
      [suivi, 'Le menu de la semaine est affiché et suivi'],
      [conformite, 'Les allergies sont connues et affichées à la cuisine'],
      [conformite, 'Chaque enfant a son lit ou son matelas, et la sieste est surveillée'],
    ],
    Conclusion: [
      [texte, 'Points forts'],
      [texte, 'Correctifs demandés et échéances'],
    ],
  },
};

const soutienPedagogique: Modele = {
  description: 'Soutien pédagogique',
  categories: {
    Observation: [
      [choix, 'Qualité des échanges entre la responsable et les enfants'],
      [choix, 'Place laissée au jeu libre'],
      [choix, "Sorties et jeux à l'extérieur"],
      [choix, 'Soutien au langage'],
    ],
    Accompagnement: [
      [texte, 'Objectif choisi avec la responsable'],
      [suivi, 'Documentation du développement des enfants'],
      [date, 'Dernière formation suivie'],
    ],
  },
};

const inspectionDesLieux: Modele = {
  description: 'Inspection des lieux',
  categories: {
    'Cour et accès': [
      [conformite, 'Clôture et barrières en bon état'],
      [conformite, 'Modules de jeu solides, sans pièce saillante'],
      [suivi, 'Entrée déneigée et éclairée'],
    ],
    Locaux: [
      [conformite, 'Issues dégagées'],
      [conformite, 'Coins de meubles et prises protégés'],
      [nombre, 'Température de la pouponnière (°C)'],
      [conformite, 'Matériel de sieste propre et rangé'],
    ],
    Cuisine: [
      [conformite, 'Aliments couverts et datés'],
      [nombre, 'Température du réfrigérateur (°C)'],
      [conformite, 'Liste des allergies affichée'],
    ],
    "Mesures d'urgence": [
      [date, "Dernier exercice d'évacuation"],
      [conformite, 'Extincteurs vérifiés dans les douze derniers mois'],
      [ouiNon, 'Trousse de premiers soins complète'],
    ],
  },
};

export const modeles = {
  bureau: [conformiteDuMilieu, soutienPedagogique],
  cpe: [inspectionDesLieux],
  ecole: [inspectionDesLieux],
};

/** The client's own rules, which agents look up during a visit. */
export const reglements: Record<string, Record<string, Record<string, readonly string[]>>> = {
  'Guide des milieux familiaux': {
    Sécurité: {
      Évacuation: [
        "Un exercice d'évacuation a lieu au moins une fois par saison; sa date est notée au registre.",
        "Le plan d'évacuation est affiché près de chaque sortie, à la hauteur des yeux.",
      ],
      'Produits dangereux': [
        "Les produits d'entretien sont rangés sous clé, loin des aliments.",
        "Les médicaments portent le nom de l'enfant et restent dans leur contenant d'origine.",
      ],
      Extérieur: [
        'La cour est inspectée chaque matin avant la première sortie.',
        'Une piscine reste verrouillée pendant les heures de garde.',
      ],
    },
    Santé: {
      Hygiène: [
        "Les mains sont lavées avant chaque repas, après chaque change et au retour de l'extérieur.",
        'Les jouets portés à la bouche sont désinfectés chaque jour.',
      ],
      Exclusion: ['Un enfant fiévreux qui ne peut pas suivre le groupe retourne à la maison.'],
    },
  },
  'Entente de reconnaissance': {
    Documents: {
      'À fournir': [
        "L'assurance responsabilité civile est renouvelée avant son échéance.",
        "Chaque adulte qui vit au domicile a une attestation d'absence d'empêchement.",
      ],
      'À tenir à jour': ["La fiche d'inscription de chaque enfant est révisée une fois par année."],
    },
    Remplacement: {
      Occasionnel: ['La remplaçante est connue du bureau coordonnateur avant son premier jour.'],
    },
  },
};

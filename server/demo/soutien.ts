import { demo } from '../demo.ts';

const issues = {
  KB: [
    [
      "Corriger une heure d'arrivée",
      "Ouvrez la fiche de présence de l'enfant, puis touchez l'heure à corriger.",
    ],
    [
      'Travailler sans connexion',
      'Avant de partir, choisissez « Mode hors-connexion » pour copier les données.',
    ],
  ],
  FAQ: [
    [
      "Pourquoi une photo n'apparaît-elle pas?",
      'Les photos se chargent après la liste : elles arrivent en quelques secondes.',
    ],
  ],
  VOTE: [
    ['Imprimer le menu de la semaine', 'Une page prête à afficher à la cuisine.'],
    ['Rappel des anniversaires', 'Un message le matin de la fête de chaque enfant.'],
  ],
  DEMANDE: [['Ajouter une installation', "Ouverture d'une deuxième installation en septembre."]],
} as const;

/** Articles, questions and wishes of the support base. */
export default demo(440_000, ({ add }) => {
  for (const [type, list] of Object.entries(issues)) {
    for (const [summary, description] of list) add('jiraissue', { type, summary, description });
  }
});

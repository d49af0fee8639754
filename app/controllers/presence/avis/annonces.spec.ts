import { annonceOf } from './annonces.ts';

const etats = {
  attendu: { present: false, absent: false, attente: true },
  present: { present: true, absent: false, attente: false },
  parti: { present: false, absent: false, attente: false },
};

test.each<[string, keyof typeof etats, string]>([
  ['Notification arrivée', 'attendu', "L'enfant est arrivé: effacer present pret"],
  ['Notification arrivée', 'parti', "L'enfant est arrivé: effacer"],
  ['Notification départ', 'present', 'Le parent est arrivé: effacer depart pret'],
  ['Notification départ', 'parti', 'Le parent est arrivé: effacer'],
  ['Prêt - Départ', 'present', 'Prêt à accueillir: effacer depart'],
  ['Départ', 'parti', 'a quitté: effacer'],
  ['Notification code', 'attendu', 'En attente: effacer'],
  ['Hophop - Parent en route', 'present', 'Parent en route: preparing'],
])('%s, the child is %s', (action, etat, expected) => {
  const { badge, reponses } = annonceOf(action, 'new', etats[etat]);
  expect(`${badge}: ${reponses.join(' ')}`).toBe(expected);
});

test('the pick-up app has the next word after an answer', () => {
  const { badge, reponses } = annonceOf('Hophop - Prêt', 'done', etats.present);
  expect([badge, reponses]).toEqual(["Vérification de l'état", []]);
});

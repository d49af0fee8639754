import { etat, typePersonne, uniteRappel } from '#domain/entities/codes';
import { at, day, demo, type Demo } from '../demo.ts';
import { workday } from './figures/jours.ts';

const [enCours, complete] = [11, 18];
const { mois: months, semaines: weeks, aucune: none } = uniteRappel;
const [forEmployes, forEnfants] = [0, 1];

/** Title, reminder unit and count, then what such events say. */
const types = {
  [forEmployes]: [
    [
      'Rencontre de suivi',
      weeks,
      2,
      'Rencontre de suivi',
      "Échange sur l'organisation du local et la charge de travail.",
    ],
    [
      'Évaluation annuelle',
      months,
      1,
      'Évaluation annuelle',
      "Objectifs de l'année revus ensemble; prochaine étape à planifier.",
    ],
    [
      'Accident de travail',
      weeks,
      1,
      'Chute dans la cour',
      'Premiers soins donnés sur place; formulaire remis à la direction.',
    ],
    ['Retard', none, 0, 'Retard du matin', "Arrivée 20 minutes après l'heure prévue; circulation."],
  ],
  [forEnfants]: [
    [
      'Rencontre avec les parents',
      weeks,
      1,
      'Rencontre de mi-année',
      'Les parents demandent des nouvelles de la sieste et du repas.',
    ],
    [
      'Suivi du développement',
      months,
      1,
      'Langage',
      'Orthophoniste proposée aux parents; ils donneront leur réponse.',
    ],
    ['Intégration', weeks, 2, 'Première semaine', "Arrivée graduelle; l'enfant dort bien et mange peu."],
  ],
} as const;
const followUps = ['Appel de suivi', 'Document reçu', 'Nouvelle rencontre fixée'] as const;

/** Events of employees and children over the last year, most of them settled. */
export default demo(460_000, (d) => {
  if (d.client === 'bureau') return;
  addEvents(d, forEmployes, typePersonne.employe, d.client === 'ecole' ? 8 : 30);
  addEvents(d, forEnfants, typePersonne.enfant, d.client === 'ecole' ? 12 : 30);
});

function addEvents(d: Demo, type: keyof typeof types, personne_type_id: number, count: number) {
  const kinds = types[type].map(([titre, frequence_rappel, unite_rappel]) =>
    d.add('evenement_type', {
      titre,
      type,
      notification: unite_rappel ? 1 : 0,
      frequence_rappel,
      unite_rappel,
    }),
  );
  const personnes = d.all('personne', { personne_type_id, statut: etat.actif });
  for (let i = 0; i < count; i++) {
    const { id: personne_id, installation_id } = personnes[(i * 7) % personnes.length]!;
    const place = i % kinds.length;
    const [, , , titre, texte] = types[type][place]!;
    const ago = Math.floor(3 + d.random() * 200);
    const isOpen = Math.floor(i / kinds.length) % 3 < 2;
    const event = d.add('evenement', {
      personne_id,
      installation_id,
      evenement_type_id: kinds[place]!.id,
      statut: isOpen ? enCours : complete,
      communication: d.pick([0, 1, 1, 3]),
      visibilite: i % 3 ? 0 : 1,
      date: at(workday(d, -ago), d.pick(['08:30', '10:15', '13:00', '16:30'])),
      echeance: d.random() < 0.7 ? day(Math.floor(d.random() * 50) - 10) : null,
      titre,
      description: `<p>${texte}</p>`,
      duree: Math.floor(5 + d.random() * 40),
    });
    for (let n = Math.floor(d.random() * 3); n > 0; n--) {
      d.add('evenement_suivi', {
        evenement_id: event.id,
        date: at(workday(d, -Math.floor(ago / (n + 1))), '11:00'),
        communication: d.pick([0, 3]),
        titre: d.pick(followUps),
        statut: isOpen ? 0 : 1,
      });
    }
  }
}

import { day, demo, type Demo } from '../demo.ts';

const [milieu, formation] = [230, 199];
const received = 1;
const compliant = 2;
const toCorrect = 3;

const kinds = {
  avis: [milieu, 12, ['Avis de non-conformité', 'Avis de contravention']],
  soutien: [milieu, 2, ['Soutien pédagogique', 'Soutien technique']],
  personnel: [milieu, 0, ['Renouvellement de la reconnaissance', 'Vérification des avertisseurs']],
  formation: [formation, 1, ['Formation continue']],
} as const;
const activites = [
  ["Le jeu actif à l'extérieur", { type1: 1 }],
  ['Premiers secours en service de garde', { type3: 1 }],
  ['Observer pour mieux soutenir', { type1: 1, type2: 1 }],
] as const;

/** Follow-ups of the home daycares: notices, support, training. */
export default demo(420_000, (d) => {
  if (d.client !== 'bureau') return;
  const suivis = Object.fromEntries(
    Object.entries(kinds).map(([kind, [suivi_type, sub_type, titres]]) => [
      kind,
      titres.map((titre) => d.add('suivi', { titre, suivi_type, sub_type }).id!),
    ]),
  ) as Record<keyof typeof kinds, number[]>;
  for (const { id, mf_id } of d.all('personne', { personne_type_id: 2, statut: 208 })) {
    if (!mf_id) continue;
    const add = (suivi_id: number, ago: number, more: object = {}) =>
      d.add('suivi_date', {
        suivi_id,
        mf_id,
        personne_id: id,
        date: written(-ago),
        date_reelle: written(10 - ago),
        traiter: compliant,
        ...more,
      }).id!;
    if (d.random() < 0.4)
      add(d.pick(suivis.avis), 90, { traiter: toCorrect, note: "Plan d'évacuation à afficher." });
    add(d.pick(suivis.soutien), 45, { traiter: received, note: 'Rencontre sur le jeu libre.' });
    add(d.pick(suivis.personnel), 200);
    addTraining(d, (ago, more) => add(suivis.formation[0]!, ago, more));
  }
});

/** A year of training holds groups, and each group its activities. */
function addTraining(d: Demo, add: (ago: number, more: object) => number) {
  const parent_id = add(300, { note: 'Année de formation' });
  const group = add(280, { parent_id, note: 'Formation obligatoire', note2: '1', type1: 1 });
  for (const [i, [note, themes]] of activites.entries()) {
    if (d.random() < 0.2) continue;
    add(250 - i * 60, { parent_id, note, note2: '0', note3: String(group), value: '3', ...themes });
  }
}

/** These dates are texts. */
const written = (offset: number) => day(offset).slice(0, 10).replaceAll('-', '');

import { figuresOf, lignesDuGroupe } from './figures.ts';

const noix = { id: 1, description: 'Noix' };
const oeufs = { id: 2, description: 'Œufs' };
const child = (id: string, allergies: object[] = [], installation_id = 1, personne_type_id = -1) => ({
  personne: {
    id,
    personne_type_id,
    installation_id,
    allergie_personne: allergies.map((allergie) => ({ allergie })),
  },
});

test('children who are there or expected count once, and each allergy of a child', () => {
  const lea = child('lea', [noix, oeufs]);
  const day = [
    {
      groupe: { id: 'A', nom: 'Les Oursons' },
      presences: [
        lea,
        lea,
        child('educ', [noix], 1, 2),
        child('ailleurs', [noix], 2),
        // The cook of today's house must know of her.
        { ...child('pour la journée', [oeufs], 2), installation_id: 1 },
      ],
      absences: [child('absent', [noix])],
      attentes: [child('tom', [noix]), child('zoe')],
    },
    { groupe: { id: 'B', nom: 'Les Abeilles' }, presences: [], absences: [], attentes: [lea] },
    { groupe: { id: 'C', nom: 'Vide' }, presences: [], absences: [], attentes: [] },
  ];
  const { groupes, allergies, ...totals } = figuresOf(day as never, 1);
  expect(totals).toEqual({ totalEnfant: 4, enfantAllergies: 3 });
  expect(
    groupes.map(({ nom, totalEnfant, enfantAllergies }) => [nom, totalEnfant, enfantAllergies.size]),
  ).toEqual([
    ['Les Abeilles', 1, 1],
    ['Les Oursons', 4, 3],
  ]);
  expect(allergies.map(({ allergie, lignes }) => [allergie.description, lignes.length])).toEqual([
    ['Noix', 2],
    ['Œufs', 2],
  ]);
});

test('behind a group stand its own children, and whoever is there for the day', () => {
  const lignes = [
    ['lea', 'A'],
    ['tom', 'B'],
    ['zoe', 'B'],
  ].map(([id, mf_id]) => ({ personne: { id, mf_id } }));
  const groupe = { id: 'A', nom: 'Les Oursons', totalEnfant: 1, enfantAllergies: new Set(['tom']) };
  const named = lignesDuGroupe(groupe, lignes as never).map(({ personne }) => personne!.id);
  expect(named).toEqual(['lea', 'tom']);
});

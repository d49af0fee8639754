export interface Enfant {
  readonly id: number;
  readonly personne: { readonly nomcomplet: string; readonly initial: string; readonly couleur: string };
  readonly naissance: Date;
  readonly groupe: string;
  readonly solde: number;
  readonly arrivee: string;
  readonly statut: number;
  readonly allergie: boolean;
}

const prenoms = [
  'Léa',
  'Émile',
  'Zoé',
  'Łukasz',
  'Noah',
  'Marie-Ève',
  'Ahmed',
  'Şirin',
  'Océane',
  'William',
  'Nguyễn',
];
const noms = [
  'Tremblay',
  'L’Heureux',
  'Côté',
  'Œuvrard',
  'Gagnon',
  'Ünal',
  'Bélanger',
  'D’Amours',
  'Roy',
  'Łódź',
];
const groupes = ['Poussins', 'Lapins', 'Écureuils', 'Renards'];
const couleurs = ['#7bd148', '#5484ed', '#ffb878', '#dc2127', '#ffffff'];

/** Children that don't exist, always the same. */
export const enfants = (nombre: number): readonly Enfant[] =>
  Array.from({ length: nombre }, (_, i) => {
    const [prenom, nom] = [
      prenoms[(i * 7) % prenoms.length],
      noms[(i * 3 + Math.floor(i / 11)) % noms.length],
    ];
    return {
      id: i + 1,
      personne: { nomcomplet: `${nom}, ${prenom}`, initial: prenom[0] + nom[0], couleur: couleurs[i % 5] },
      naissance: new Date(2020 + (i % 5), i % 12, 1 + (i % 28)),
      groupe: groupes[i % 4],
      solde: ((i * 37) % 900) - 100 + (i % 4) / 4,
      arrivee: `PT${6 + (i % 4)}H${15 * (1 + (i % 3))}M`,
      statut: [208, 208, 208, 209, 220][(i * 11) % 5],
      allergie: i % 9 === 0,
    };
  });

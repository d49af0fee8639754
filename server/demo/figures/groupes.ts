import type { ClientName } from '../../accounts/clients.ts';

export interface Groupe {
  nom: string;
  /** Place of its installation in the client's list. */
  installation: number;
  /** Ages in months. */
  ages: readonly [from: number, to: number];
  /** Children in it. */
  places: number;
}

const animals =
  'Poussins, Oursons, Écureuils, Renards, Lucioles, Coccinelles, Papillons, Colibris, Canetons, Koalas, Ratons, Loups, Chatons, Pingouins, Girafes, Hiboux, Agneaux, Lapins, Dauphins, Tortues, Souriceaux, Grenouilles, Castors, Caribous, Libellules, Hérissons, Pandas, Aigles, Moineaux, Marmottes, Harfangs, Baleines, Faons, Abeilles, Zèbres, Lynx, Bélugas, Belettes, Ouistitis, Orignaux'.split(
    ', ',
  );

/** From the cradle to school, as the ministry's ratios form the groups: five infants, then eight, then ten children an educator. */
const cradleToSchool = [
  { ages: [6, 17], places: 5 },
  { ages: [18, 35], places: 8 },
  { ages: [36, 47], places: 8 },
  { ages: [48, 60], places: 9 },
] as const;

const classes = ['Maternelle', '1re année', '2e année', '3e année', '4e année', '5e année', '6e année'];

export function groupesOf(client: ClientName, size: 'small' | 'large'): Groupe[] {
  if (client === 'bureau') return [];
  if (client === 'ecole') {
    return classes.map((nom, year) => ({
      nom,
      installation: 0,
      ages: [60 + year * 12, 71 + year * 12],
      places: 6,
    }));
  }
  return animals
    .slice(0, size === 'large' ? 40 : 8)
    .map((nom, i) => ({ nom: `Les ${nom}`, installation: Math.floor(i / 4) % 2, ...cradleToSchool[i % 4]! }));
}

import type { Demo } from '../../demo.ts';

export type Sexe = 'F' | 'M';

interface Origin {
  /** How many families out of a hundred. */
  share: number;
  /** Complexions to draw, from light (0) to dark (5). */
  teints: number[];
  noms: string[];
  /** First names of children, then of adults. */
  filles: string[];
  garcons: string[];
  femmes: string[];
  hommes: string[];
}

const list = (text: string) => text.split(', ');

/** The families of a Québec neighbourhood today. */
const origins: Origin[] = [
  {
    share: 58,
    teints: [0, 0, 0, 1],
    noms: list(
      'Tremblay, Gagnon, Roy, Côté, Bouchard, Gauthier, Morin, Lavoie, Fortin, Gagné, Ouellet, Pelletier, Bélanger, Lévesque, Bergeron, Leblanc, Paquette, Girard, Simard, Boucher, Caron, Beaulieu, Cloutier, Dubé, Poirier, Fournier, Lapointe, Leclerc, Lefebvre, Poulin, Thibault, St-Pierre, Nadeau, Martel, Landry, Gélinas, Lachance, Bédard, Villeneuve, Charbonneau',
    ),
    filles: list(
      'Emma, Alice, Charlotte, Olivia, Florence, Béatrice, Zoé, Rosalie, Juliette, Charlie, Clara, Romy, Éva, Maélie, Camille, Mila, Livia, Jeanne, Océane, Flavie, Élodie, Anaïs, Raphaëlle, Marguerite',
    ),
    garcons: list(
      'William, Liam, Thomas, Noah, Léo, Édouard, Arthur, Jacob, Félix, Louis, Nathan, Charles, Théo, Émile, Laurent, Logan, Raphaël, Hubert, Xavier, Loïc, Jules, Benjamin, Zachary, Étienne',
    ),
    femmes: list(
      'Catherine, Geneviève, Marie-Ève, Mélanie, Véronique, Isabelle, Karine, Audrey, Stéphanie, Joanie, Annie, Valérie, Émilie, Chloé, Laurence, Marie-Pier, Andrée-Anne, Josée, Sophie, Myriam',
    ),
    hommes: list(
      'Simon, Mathieu, Alexandre, Maxime, Jonathan, Sébastien, Patrick, Guillaume, Éric, François, Olivier, Vincent, Philippe, Jean-François, David, Samuel, Gabriel, Pierre-Luc, Hugo, Marc-André',
    ),
  },
  {
    share: 12,
    teints: [1, 2],
    noms: list('Benali, Haddad, Bouzid, El Amrani, Mansouri, Cherif, Khelifi, Trabelsi, Nasser, Khoury'),
    filles: list('Lina, Inès, Yasmine, Nour, Maya, Aya, Sofia, Amira'),
    garcons: list('Adam, Rayan, Yanis, Amir, Ilyes, Zakaria, Elias, Youssef'),
    femmes: list('Samira, Leïla, Nadia, Fatima-Zahra, Rim, Hanane, Amel'),
    hommes: list('Karim, Mehdi, Rachid, Tarek, Nabil, Sofiane, Walid'),
  },
  {
    share: 12,
    teints: [4, 4, 5, 3],
    noms: list(
      'Pierre-Louis, Jean-Baptiste, Diallo, Traoré, Mbaye, Kouassi, Toussaint, Désir, Ngoma, Ndiaye',
    ),
    filles: list('Naomie, Aminata, Keïla, Fatou, Chloé, Aïcha, Océanne, Ama'),
    garcons: list('Isaac, Mamadou, Kayden, Emmanuel, Ousmane, Jayden, Moïse, Kofi'),
    femmes: list('Mirlande, Aïssatou, Guerline, Mariam, Rose-Laure, Bintou, Carole'),
    hommes: list('Jean-Robert, Ibrahima, Wilner, Moussa, Patrice, Cheikh, Frantz'),
  },
  {
    share: 8,
    teints: [1, 2, 3],
    noms: list('Rodríguez, Hernández, Muñoz, García, Ferreira, Gómez, Da Silva, Castañeda'),
    filles: list('Valentina, Sofía, Camila, Lucía, Isabella, Martina'),
    garcons: list('Mateo, Santiago, Diego, Thiago, Emiliano, Lucas'),
    femmes: list('Paola, Carolina, Andrea, Mónica, Daniela, Beatriz'),
    hommes: list('Carlos, Andrés, Javier, Rafael, Luis, Fernando'),
  },
  {
    share: 6,
    teints: [1, 2],
    noms: list('Nguyen, Tran, Chen, Wang, Singh, Kaur, Pham, Kim'),
    filles: list('Mai, Linh, Anya, Mei, Amélie, Jasmine'),
    garcons: list('Minh, Kevin, Arjun, Leo, An, Ethan'),
    femmes: list('Thi Lan, Wei, Priya, Hoa, Ling, Harpreet'),
    hommes: list('Van Duc, Jun, Rajiv, Quang, Hao, Gurpreet'),
  },
  {
    share: 4,
    teints: [0, 1],
    noms: list('Kowalczyk, Popescu, Şahin, Łukasik, Ivanov, Moldoveanu'),
    filles: list('Zofia, Elena, Daria, Ioana, Mila, Elif'),
    garcons: list('Jakub, Andrei, Luka, Emre, Nikolaï, Victor'),
    femmes: list('Agnieszka, Oana, Irina, Zeynep, Małgorzata, Cristina'),
    hommes: list('Tomasz, Mihai, Sergiu, Mehmet, Piotr, Dragoș'),
  },
  {
    share: 0,
    teints: [2, 3],
    noms: list('Awashish, Vollant, Siméon, Picard, Gros-Louis'),
    filles: list('Maïka, Uapukun, Sipi, Jade'),
    garcons: list('Mahikan, Tshiuetin, Shawn, Malik'),
    femmes: list('Karine, Mélissa, Nadine'),
    hommes: list('Steve, Réjean, Marco'),
  },
];

export interface Family {
  nom: string;
  teint: number;
  /** Another one at every call. */
  prenom(kind: 'filles' | 'garcons' | 'femmes' | 'hommes'): string;
}

/** Any family, or one of that name. */
export function family({ random, pick, all }: Pick<Demo, 'random' | 'pick' | 'all'>, nom?: string): Family {
  let left = random() * 102;
  const fits = ({ share, noms }: Origin) => (nom ? noms.includes(nom) : (left -= share) < 0);
  const origin = origins.find(fits) ?? origins.at(-1)!;
  const own = nom ?? pick(origin.noms);
  const used = all('personne', { nom: own }).map(({ prenom }) => prenom);
  return {
    nom: own,
    teint: pick(origin.teints),
    prenom(kind) {
      const free = origin[kind].filter((other) => !used.includes(other));
      const name = pick(free.length ? free : origin[kind]);
      used.push(name);
      return name;
    },
  };
}

/** Gives each person an address of her own, such as `marie-eve.st-pierre@courriel.example`: the domain belongs to nobody. */
export function emails(domain = 'courriel.example') {
  const taken = new Set<string>();
  const plain = (text: string) =>
    text
      .toLowerCase()
      .normalize('NFD')
      .replaceAll('ł', 'l')
      .replace(/[^a-z-]/g, '');
  return (prenom: string, nom: string): string => {
    const name = `${plain(prenom)}.${plain(nom)}`;
    let email = `${name}@${domain}`;
    for (let n = 2; taken.has(email); n++) email = `${name}${n}@${domain}`;
    taken.add(email);
    return email;
  };
}

const streets = list(
  'rue des Érables, avenue du Parc, rue Sainte-Catherine, boulevard des Chutes, rue de la Rivière, chemin du Moulin, rue Notre-Dame, avenue des Pins, rue Saint-Joseph, 2e Avenue, rue du Collège, place des Lilas, montée des Ruisseaux, rue Cartier',
);
const towns = [
  ['Québec', 'G1K'],
  ['Québec', 'G1L'],
  ['Québec', 'G1R'],
  ['Québec', 'G1V'],
  ['Lévis', 'G6V'],
  ["L'Ancienne-Lorette", 'G2E'],
] as const;

export function address({ random, pick }: Pick<Demo, 'random' | 'pick'>) {
  const digit = () => Math.floor(random() * 10);
  const [ville, area] = pick(towns);
  const letter = 'ABCEGHJKLMNPRSTVWXYZ'[Math.floor(random() * 20)];
  return {
    adresse: `${100 + Math.floor(random() * 4800)}, ${pick(streets)}`,
    ville,
    code_postal: `${area} ${digit()}${letter}${digit()}`,
  };
}

/** Numbers 555-0100 to 555-0199 are kept free for fiction. */
export const phone = ({ random }: Pick<Demo, 'random'>, area: 418 | 581 = 418): string =>
  `${area}55501${String(Math.floor(random() * 100)).padStart(2, '0')}`;

const areas = [418, 581, 367, 819, 873, 468, 450, 579, 354, 514, 438, 263];
const taken = new WeakMap<object, Set<number>>();

/** A phone of one's own: who shares one gets one message for all, with the names of everybody's children. */
export function mobile(d: Pick<Demo, 'random'>): string {
  const others = taken.get(d) ?? new Set<number>();
  taken.set(d, others);
  const all = areas.length * 100;
  let number = Math.floor(d.random() * 100);
  while (others.has(number) && others.size < all) number = (number + 101) % all;
  others.add(number);
  return `${areas[Math.floor(number / 100)]}55501${String(number % 100).padStart(2, '0')}`;
}

import type { Etat } from '../jour/etat.ts';

/** What an educator can answer to a parent's notice; the last three are steps of the pick-up app. */
export type Reponse = 'effacer' | 'present' | 'depart' | 'pret' | 'preparing' | 'ready' | 'pickup';

export interface Annonce {
  /** What the notice says now. */
  readonly badge?: string;
  /** The child's present code says it. */
  readonly showsCode?: boolean;
  readonly reponses: readonly Reponse[];
}

const hophop: Readonly<Record<string, Annonce>> = {
  'Hophop - Parent en route': { badge: 'Parent en route', reponses: ['preparing'] },
  'Hophop - En préparation': { badge: 'En préparation', reponses: ['ready'] },
  'Hophop - Prêt': { badge: 'Prêt', reponses: ['pickup'] },
  'Hophop - Départ': { badge: 'a quitté', reponses: ['effacer'] },
};

/** What a notice shows and offers, by the names of its action and status and by how the child is doing. */
export function annonceOf(
  action: string,
  statut: string,
  { present, absent, attente }: Pick<Etat, 'present' | 'absent' | 'attente'>,
): Annonce {
  if (isHophop(action)) {
    // After an answer the app has the next word.
    if (statut === 'done') return { badge: "Vérification de l'état", reponses: [] };
    return hophop[action] ?? { reponses: [] };
  }
  const hasLeft = !present && !absent && !attente;
  const arrivee = (...reponses: Reponse[]): Reponse[] => (hasLeft ? ['effacer'] : ['effacer', ...reponses]);
  const depart = (...reponses: Reponse[]): Reponse[] => (present ? ['effacer', ...reponses] : ['effacer']);
  switch (action) {
    case 'Notification code':
      return attente
        ? { badge: 'En attente', reponses: ['effacer'] }
        : { showsCode: true, reponses: ['effacer'] };
    case 'Arrivée':
      return present
        ? { showsCode: true, reponses: ['effacer'] }
        : { badge: 'Arrivée', reponses: ['effacer'] };
    case 'Notification arrivée':
      return { badge: "L'enfant est arrivé", reponses: arrivee('present', 'pret') };
    case 'Prêt - Arrivée':
      return { badge: 'Prêt à accueillir', reponses: arrivee('present') };
    case 'Notification départ':
      return { badge: 'Le parent est arrivé', reponses: depart('depart', 'pret') };
    case 'Départ':
      return { badge: !present && !absent ? 'a quitté' : undefined, reponses: depart('depart', 'pret') };
    case 'Prêt - Départ':
      return { badge: 'Prêt à accueillir', reponses: depart('depart') };
    default:
      return { reponses: ['effacer'] };
  }
}

export const isHophop = (action: string): boolean => action.includes('Hophop');

import type { Section } from '../../../layout/fiche/section.ts';

const coordonnees = 1;
export const disponibilite = 2;
const evenements = 5;

/** In the order of the menu. */
const all: readonly Section[] = [
  {
    id: 0,
    description: 'Informations générales',
    icon: 'fa-address-card',
    open: () => import('./informations.ts').then((m) => m.Informations),
  },
  {
    id: coordonnees,
    description: 'Coordonnées',
    icon: 'fa-address-book',
    open: () => import('./coordonnees.ts').then((m) => m.Coordonnees),
  },
  {
    id: disponibilite,
    description: 'Disponibilité',
    icon: 'fa-calendar-check',
    open: () => import('./dispo/disponibilite.ts').then((m) => m.DisponibiliteEmploye),
  },
  {
    id: evenements,
    description: 'Événements',
    icon: 'fa-calendar-times',
    open: () => import('./evenements.ts').then((m) => m.EvenementsEmploye),
  },
  {
    id: 3,
    description: 'Installations',
    icon: 'fa-building',
    open: () => import('./installations.ts').then((m) => m.Installations),
  },
  {
    id: 4,
    description: 'Notes',
    icon: 'fa-sticky-note',
    open: () => import('./notes.ts').then((m) => m.Notes),
  },
];

/** Who plans learns of a colleague how to reach her and when she can work, and no more. */
export const sectionsOf = (hasEvents: boolean, isWhole: boolean): readonly Section[] =>
  all.filter(({ id }) =>
    id === evenements ? hasEvents : isWhole || id === coordonnees || id === disponibilite,
  );

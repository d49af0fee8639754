import type { Section } from '../../../layout/fiche/section.ts';

const notifications = 3;
const signature = 4;

/** In the order of the menu. */
const all: readonly Section[] = [
  {
    id: 0,
    description: 'Informations générales',
    icon: 'fa-address-card',
    open: () => import('./informations.ts').then((m) => m.Informations),
  },
  {
    id: 5,
    description: 'Connexions',
    icon: 'fa-at',
    open: () => import('./connexions.ts').then((m) => m.Connexions),
  },
  {
    id: 1,
    description: 'Rôles et permissions',
    icon: 'fa-user-tag',
    open: () => import('./roles.ts').then((m) => m.Roles),
  },
  {
    id: 2,
    description: 'Accès',
    icon: 'fa-key',
    open: () => import('./acces.ts').then((m) => m.Acces),
  },
  {
    id: notifications,
    description: 'Notification par courriel',
    icon: 'fa-envelope',
    open: () => import('./notifications.ts').then((m) => m.Notifications),
  },
  {
    id: signature,
    description: 'Signature courriel',
    icon: 'fa-signature',
    open: () => import('./signature.ts').then((m) => m.Signature),
  },
];

export const sectionsOf = (isEmploye: boolean): readonly Section[] =>
  all.filter(({ id }) => !isEmploye || (id !== notifications && id !== signature));

import type { Section as Shown } from '../../../layout/fiche/section.ts';

/** What decides which parts of a file a user has. */
interface Acces {
  readonly isSchool: boolean;
  readonly isMobile: boolean;
  readonly isParent: boolean;
  readonly isAdmin: boolean;
  readonly hasJournal: boolean;
  readonly hasEventRole: boolean;
  /** Kinds of documents that the client has activated; its acceptance of the terms is one of them. */
  readonly activations: number;
}

export interface Section extends Shown {
  readonly isOffered?: (acces: Acces) => boolean;
}

/** In the order of the menu. */
const all: readonly Section[] = [
  {
    id: 0,
    description: 'Informations générales',
    icon: 'fa-address-card',
    open: () => import('./informations/informations.ts').then((m) => m.Informations),
  },
  {
    id: 2,
    description: 'Contacts',
    icon: 'fa-address-book',
    open: () => import('./contacts/section.ts').then((m) => m.Contacts),
  },
  {
    id: 14,
    description: 'Fréquentation',
    icon: 'fa-calendar-week',
    open: () => import('./frequentation/section.ts').then((m) => m.Frequentation),
  },
  {
    id: 3,
    description: 'Médical',
    icon: 'fa-notes-medical',
    open: () => import('./medical/section.ts').then((m) => m.Medical),
  },
  {
    id: 5,
    description: 'Journal de bord',
    icon: 'fa-face-smile',
    open: () => import('./suivi/journaux.ts').then((m) => m.JournauxEnfant),
    isOffered: ({ hasJournal }) => hasJournal,
  },
  {
    id: 6,
    description: 'Calendrier',
    icon: 'fa-calendar-days',
    open: () => import('./calendrier/section.ts').then((m) => m.Calendrier),
    isOffered: ({ isSchool }) => !isSchool,
  },
  {
    id: 16,
    description: 'Signatures',
    icon: 'fa-file-signature',
    open: () => import('./signatures/section.ts').then((m) => m.Signatures),
    // The client's acceptance of the terms is one of them.
    isOffered: ({ activations, isSchool }) => activations > 1 && !isSchool,
  },
  {
    id: 17,
    description: 'Événements',
    icon: 'fa-calendar-xmark',
    open: () => import('./suivi/evenements.ts').then((m) => m.EvenementsEnfant),
    isOffered: ({ hasEventRole, isMobile, isSchool }) => hasEventRole && !isMobile && !isSchool,
  },
  {
    id: 15,
    description: 'HopHop',
    icon: 'fa-bell',
    open: () => import('./suivi/hophop.ts').then((m) => m.HophopEnfant),
    isOffered: ({ isAdmin, isParent }) => isAdmin && !isParent,
  },
  {
    id: 12,
    description: 'Notes',
    icon: 'fa-clipboard',
    open: () => import('./suivi/notes.ts').then((m) => m.NotesEnfant),
    isOffered: ({ isParent }) => !isParent,
  },
  {
    id: 13,
    description: 'Historique',
    icon: 'fa-clock-rotate-left',
    open: () => import('./suivi/historique.ts').then((m) => m.Historique),
  },
];

export const sectionsOf = (acces: Acces): readonly Section[] =>
  all.filter(({ isOffered }) => isOffered?.(acces) ?? true);

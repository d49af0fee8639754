/** The sections under which menu screens list the entries of a route group, in order. */
export const settingsSection = [
  'Général',
  'Enfants',
  'Communication',
  'Service de garde',
  'Système',
] as const;
export const tableSection = ['Enfants', 'Service de garde', 'Employés'] as const;
export const communicationSection = ['Communication'] as const;
export const historySection = ['Historique'] as const;
export const childReportSection = ['Présences'] as const;
export const horaireSection = ['Horaire', 'Liste de rappel'] as const;
export const presenceFtSection = ['Présences', 'Feuilles de temps'] as const;
export const employeSection = ['Employé'] as const;
export const portesSection = ['Portes'] as const;
export const pucesSection = ['Puces'] as const;

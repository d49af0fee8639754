/** Ids of the roles that a user may hold, as the server lists them. */
export const roles = {
  adminTolvanex: '3e7cfb93-02e8-11e4-97ef-d8d3855c27a1',
  admin: 'e26d0a2c-0389-11e4-97ef-d8d3855c27a1',
  venteTolvanex: '14e208762-02e8-11e4-97ef-d8d3855c27a1',
  portail: '559347fe-02e8-11e4-97ef-d8d3855c27a1',
  presence: '68d44683-02e8-11e4-97ef-d8d3855c27a1',
  presence_employe: '68d44683-02e8-11e4-97ef-d8d3855c27b2',
  presence_employe_all: '68d44683-02e8-11e4-97ef-d8d3855c27b3',
  horaire: '85244018-02e8-11e4-97ef-d8d3855c27a1',
  enfant: '7b8b5934-36c5-11e4-97ef-d8d3855c27a1',
  allergie: '3cd6fe7c-5aaf-11e4-9a49-d8d3855c27a1',
  journal: '45a55440-5aaf-11e4-9a49-d8d3855c27a1',
  rapport_visite: '4e208762-02e8-11e4-97ef-d8d3855c27a1',
  inspection: '444d3621-e9c9-11e4-add5-d8d3855c27a0',
  listerappel: 'eddbeda4-2718-11e5-add5-d8d3855c27a0',
  gestionTemps: 'c0f47849-b57a-11e5-b8df-d8d3855c27a0',
  demandes: 'e971b983-bee0-11e5-b8df-d8d3855c27a0',
  RsgDeMerlune: '44634014-3656-4f7d-8b05-b6733b8ad09d',
  DemandeRemplacement: '65c22f5b-ef98-11e5-b8df-d8d3855c27a0',
  CumulHeure: 'd64b904d-ef99-11e5-b8df-d8d3855c27a0',
  Dispo: 'ff1e9533-ef99-11e5-b8df-d8d3855c27a0',
  ListeRemplacement: 'c21706aa-ef99-11e5-b8df-d8d3855c27a0',
  employe: '6ffd72a0-02e8-11e4-97ef-d8d3855c27a1',
  accueil: '59ed0a83-ef98-11e5-b8df-d8d3855c27a0',
  fiche: 'fa0f1ecd-29cb-11e7-81a1-008cfaf1f6bd',
  bureau: '98d92d10-1bd9-11ec-9e71-008cfaf1f5e8',
  door: 'cebc72a4-1d64-11ec-95db-c81f66f88fee',
  tv: '8ecf1465-a8c1-11e5-b8df-d8d3855c27a0',
  communication: '790458b4-911f-11ed-9ffe-000c29f3d084',
  eventChild: '8290825e-e849-11ed-81eb-000c29f3d084',
  eventEmploye: '829173e3-e849-11ed-81eb-000c29f3d084',
} as const;

export type Role = keyof typeof roles;

interface NumberedRole {
  id: number;
  description: string;
  /** The role that this one refines. */
  parent?: number;
  /** The menus and screens that it opens. */
  opens?: Role[];
}

/** The rights that an administrator gives to persons. Their numbers are known to the screens. */
export const numberedRoles: readonly NumberedRole[] = [
  { id: 1, description: 'Administration', opens: ['admin', 'accueil'] },
  { id: 2, description: 'Accueil et tableau de bord', opens: ['accueil'] },
  { id: 6, description: 'Demandes de congés', opens: ['demandes'] },
  { id: 22, description: 'Gérer les demandes de tous les employés', parent: 6 },
  { id: 7, description: 'Présences des enfants', opens: ['presence'] },
  { id: 32, description: 'Départ en lot', parent: 7 },
  { id: 36, description: 'Arrivée en lot', parent: 7 },
  { id: 41, description: 'Modifier les heures des enfants', parent: 7 },
  { id: 8, description: 'Dossiers des enfants', opens: ['enfant'] },
  { id: 9, description: 'Journal de bord', opens: ['journal'] },
  { id: 10, description: 'Allergies', opens: ['allergie'] },
  { id: 11, description: 'Visites et règlement', opens: ['rapport_visite'] },
  { id: 12, description: 'Inspections', opens: ['inspection'] },
  { id: 15, description: 'Horaires', opens: ['horaire'] },
  { id: 16, description: 'Horaires de tous les employés', parent: 15 },
  { id: 17, description: 'Liste de rappel', opens: ['listerappel', 'ListeRemplacement'] },
  { id: 18, description: 'Disponibilités et remplacements', opens: ['Dispo', 'DemandeRemplacement'] },
  { id: 19, description: 'Feuilles de temps', opens: ['gestionTemps', 'CumulHeure'] },
  { id: 20, description: 'Gérer les feuilles de temps de tous les employés', parent: 19 },
  { id: 21, description: 'Employés', opens: ['employe'] },
  { id: 44, description: 'Dossiers de tous les employés', parent: 21 },
  { id: 23, description: 'Présences des employés', opens: ['presence_employe'] },
  { id: 24, description: 'Présences de tous les employés', parent: 23, opens: ['presence_employe_all'] },
  { id: 42, description: 'Modifier les heures des employés', parent: 23 },
  { id: 29, description: 'Bureau', opens: ['bureau'] },
  { id: 30, description: 'Dossier de la responsable en milieu familial', opens: ['RsgDeMerlune'] },
  { id: 31, description: 'Portes', opens: ['door'] },
  { id: 33, description: 'Écrans TV', opens: ['tv'] },
  { id: 34, description: 'Communications', opens: ['communication'] },
  { id: 35, description: 'Signatures et documents des enfants', opens: ['fiche'] },
  { id: 43, description: 'Accès gestionnaire', parent: 35 },
  { id: 50, description: "Création de rapport d'incident", parent: 35 },
  { id: 51, description: 'Norvise' },
  { id: 57, description: 'Événements des enfants', opens: ['eventChild'] },
  { id: 58, description: 'Événements des employés', opens: ['eventEmploye'] },
  { id: 60, description: 'Portail des parents', opens: ['portail'] },
];

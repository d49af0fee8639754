import type { Role } from './roles.ts';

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

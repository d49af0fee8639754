import { droit } from '../entities/codes.ts';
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
  { id: droit.administration, description: 'Administration', opens: ['admin', 'accueil'] },
  { id: droit.accueil, description: 'Accueil et tableau de bord', opens: ['accueil'] },
  { id: droit.conges, description: 'Demandes de congés', opens: ['demandes'] },
  { id: droit.gererConges, description: 'Gérer les demandes de tous les employés', parent: droit.conges },
  { id: droit.presences, description: 'Présences des enfants', opens: ['presence'] },
  { id: droit.departEnLot, description: 'Départ en lot', parent: droit.presences },
  { id: droit.arriveeEnLot, description: 'Arrivée en lot', parent: droit.presences },
  { id: droit.heuresEnfants, description: 'Modifier les heures des enfants', parent: droit.presences },
  { id: droit.enfants, description: 'Dossiers des enfants', opens: ['enfant'] },
  { id: droit.journal, description: 'Journal de bord', opens: ['journal'] },
  { id: droit.allergies, description: 'Allergies', opens: ['allergie'] },
  { id: droit.visites, description: 'Visites et règlement', opens: ['rapport_visite'] },
  { id: droit.inspections, description: 'Inspections', opens: ['inspection'] },
  { id: droit.horaires, description: 'Horaires', opens: ['horaire'] },
  { id: droit.tousHoraires, description: 'Horaires de tous les employés', parent: droit.horaires },
  { id: droit.listeRappel, description: 'Liste de rappel', opens: ['listerappel', 'ListeRemplacement'] },
  {
    id: droit.dispos,
    description: 'Disponibilités et remplacements',
    opens: ['Dispo', 'DemandeRemplacement'],
  },
  { id: droit.feuillesTemps, description: 'Feuilles de temps', opens: ['gestionTemps', 'CumulHeure'] },
  {
    id: droit.gererFeuillesTemps,
    description: 'Gérer les feuilles de temps de tous les employés',
    parent: droit.feuillesTemps,
  },
  { id: droit.employes, description: 'Employés', opens: ['employe'] },
  { id: droit.tousEmployes, description: 'Dossiers de tous les employés', parent: droit.employes },
  { id: droit.presencesEmployes, description: 'Présences des employés', opens: ['presence_employe'] },
  {
    id: droit.tousPresencesEmployes,
    description: 'Présences de tous les employés',
    parent: droit.presencesEmployes,
    opens: ['presence_employe_all'],
  },
  {
    id: droit.heuresEmployes,
    description: 'Modifier les heures des employés',
    parent: droit.presencesEmployes,
  },
  { id: droit.bureau, description: 'Bureau', opens: ['bureau'] },
  {
    id: droit.milieuFamilial,
    description: 'Dossier de la responsable en milieu familial',
    opens: ['RsgDeMerlune'],
  },
  { id: droit.portes, description: 'Portes', opens: ['door'] },
  { id: droit.ecransTv, description: 'Écrans TV', opens: ['tv'] },
  { id: droit.communications, description: 'Communications', opens: ['communication'] },
  { id: droit.signatures, description: 'Signatures et documents des enfants', opens: ['fiche'] },
  { id: droit.gererDocuments, description: 'Accès gestionnaire', parent: droit.signatures },
  { id: droit.incidents, description: "Création de rapport d'incident", parent: droit.signatures },
  { id: droit.norvise, description: 'Norvise' },
  { id: droit.evenementsEnfants, description: 'Événements des enfants', opens: ['eventChild'] },
  { id: droit.evenementsEmployes, description: 'Événements des employés', opens: ['eventEmploye'] },
  { id: droit.portailParents, description: 'Portail des parents', opens: ['portail'] },
];

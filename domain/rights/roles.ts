import { droit } from '../entities/codes.ts';

/** The roles whose screens show children: by name, picture and group. */
export const withChildren = [
  droit.presences,
  droit.enfants,
  droit.journal,
  droit.allergies,
  droit.signatures,
  droit.evenementsEnfants,
  droit.visites,
  droit.bureau,
] as const;

/** The roles whose screens plan, count or pay the hours of all employees. */
export const withAllHours = [droit.tousHoraires, droit.listeRappel, droit.gererFeuillesTemps] as const;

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

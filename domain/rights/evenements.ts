import { droit } from '../entities/codes.ts';
import type { evenements as types } from '../entities/evenements.ts';
import { children, colleagues, rights, setting, type Right } from './model.ts';

/** Each kind of file has a role of its own for its events. */
const holders = [children(droit.evenementsEnfants), colleagues(droit.evenementsEmployes)];
const event: Right = { read: holders, change: holders };

/** Who reads and changes events of employees and children. */
export const evenements = rights<typeof types>({
  evenement: event,
  evenement_suivi: event,
  evenement_type: setting(droit.evenementsEnfants, droit.evenementsEmployes),
});

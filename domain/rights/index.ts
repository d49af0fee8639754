import type { TypeName } from '../entities/index.ts';
import { communications } from './communications.ts';
import { contrats } from './contrats.ts';
import { employes } from './employes.ts';
import { enfants } from './enfants.ts';
import { evenements } from './evenements.ts';
import { feuillesTemps } from './feuilles-temps.ts';
import { horaires } from './horaires.ts';
import { installations } from './installations.ts';
import type { Right } from './model.ts';
import { personnes } from './personnes.ts';
import { presences } from './presences.ts';
import { soutien } from './soutien.ts';
import { tableaux } from './tableaux.ts';
import { television } from './television.ts';
import { visites } from './visites.ts';

/** Who reads and who changes each type. The back-end holds it, and screens may ask it. */
export const rightsOf: Readonly<Record<TypeName, Right>> = {
  ...communications,
  ...contrats,
  ...employes,
  ...enfants,
  ...evenements,
  ...feuillesTemps,
  ...horaires,
  ...installations,
  ...personnes,
  ...presences,
  ...soutien,
  ...tableaux,
  ...television,
  ...visites,
};

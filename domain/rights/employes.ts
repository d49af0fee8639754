import { droit } from '../entities/codes.ts';
import type { employes as types } from '../entities/employes.ts';
import { administrators, own, rights, setting, staff } from './model.ts';

const leaveManagers = staff(droit.gererConges);
const office = staff(droit.bureau);
const files = staff(droit.employes);
/** Recall lists go by them, and so does who may be called. */
const planners = staff(droit.employes, droit.listeRappel, droit.feuillesTemps);

/** Who reads and changes employees' files. */
export const employes = rights<typeof types>({
  // An employee makes her request, and reads what becomes of it.
  demande_employe: {
    read: [own(), leaveManagers],
    change: [own().adding.except('statut', 'note_cpe'), leaveManagers],
    // What managers note for one another.
    hidden: { note_cpe: [leaveManagers] },
  },
  // `type` says who speaks: nobody answers her own request in the managers' name.
  demande_employe_conversation: {
    read: [own(), leaveManagers],
    change: [own().adding.except('type'), leaveManagers],
  },
  demande_employe_date: { read: [own(), leaveManagers], change: [own().adding, leaveManagers] },
  demande_employe_type: setting,
  educatrice: { read: [staff()], change: [own(droit.dispos).except('liste_rappel'), files] },
  educatrice_anciennete: { read: [own(), planners], change: [administrators] },
  educatrice_fonction: { read: [staff()], change: [files] },
  educatrice_installation: { read: [staff()], change: [files] },
  educatrice_puce: { read: [staff()], change: [administrators] },
  // Its own endpoints look after it.
  employe_controle: { read: [office], change: [] },
  fonction: setting,
});

import { droit } from '../entities/codes.ts';
import type { employes as types } from '../entities/employes.ts';
import { administrators, colleagues, list, made, own, rights, setting, staff } from './model.ts';

const leaveManagers = staff(droit.gererConges);
const files = colleagues(droit.tousEmployes);
/** Recall lists go by them, and so does who may be called. */
const planners = staff(droit.listeRappel);

/** Who reads and changes employees' files. Her own is open to each: of others, only who keeps all of them knows more than names. */
export const employes = rights<typeof types>({
  // An employee makes her request, and reads what becomes of it.
  demande_employe: {
    read: [own(), leaveManagers],
    change: [own(droit.conges).adding.except('statut', 'note_cpe'), leaveManagers],
    // What managers note for one another.
    hidden: { note_cpe: [leaveManagers] },
  },
  // `type` says who speaks: nobody answers her own request in the managers' name. What somebody has written stays.
  demande_employe_conversation: {
    read: [own(), leaveManagers],
    change: [own(droit.conges).adding.except('type'), leaveManagers.adding],
  },
  demande_employe_date: { read: [own(), leaveManagers], change: [own(droit.conges).adding, leaveManagers] },
  demande_employe_type: setting(droit.conges, droit.gererConges),
  educatrice: {
    read: [own(), planners, files],
    change: [
      own(droit.dispos, droit.employes).except('liste_rappel'),
      planners.except('liste_rappel'),
      files,
    ],
  },
  educatrice_anciennete: { read: [own(), planners, files], change: [administrators] },
  educatrice_fonction: {
    read: [own(), planners, files, staff(droit.gererFeuillesTemps, droit.bureau)],
    change: [files],
  },
  // Attendance shows the employees of an installation. Where somebody works decides what she sees.
  educatrice_installation: {
    read: [
      own(),
      planners,
      files,
      staff(droit.presences, droit.presencesEmployes, droit.tousPresencesEmployes),
    ],
    change: [files],
  },
  educatrice_puce: {
    read: [own(), files, staff(droit.presencesEmployes, droit.tousPresencesEmployes)],
    change: [administrators],
  },
  // Its own endpoints look after it.
  employe_controle: made(droit.bureau),
  fonction: list,
});

import { droit } from '../entities/codes.ts';
import type { visites as types } from '../entities/visites.ts';
import { administrators, list, providers, rights, setting, staff, type Right } from './model.ts';

const supervision = staff(droit.visites, droit.inspections);
const report: Right = { read: [supervision], change: [supervision] };
const template: Right = { read: [supervision], change: [administrators] };
const regulation = setting(droit.visites);
/** What the office asks of its providers is for the office to write. */
const followUp: Right = {
  read: [staff(droit.visites), providers],
  change: [staff(droit.visites).office],
};

/** Who reads and changes the supervision of home daycares. */
export const visites = rights<typeof types>({
  C_rapport_visite_liste: report,
  rapport_visite: template,
  rapport_visite_categorie: template,
  rapport_visite_choix: template,
  rapport_visite_detail: template,
  rapport_visite_reponse: template,
  rapport_visite_resultat: report,
  rapport_visite_resultat_detail: report,
  rapport_visite_resultat_signature: report,
  reglement: regulation,
  reglement_chapitre: regulation,
  reglement_detail: regulation,
  reglement_section: regulation,
  suivi: list,
  suivi_date: { ...followUp, hidden: { note: [staff(droit.visites).office] } },
  suivi_date_mf: followUp,
  suivi_date_personne: followUp,
  suivi_date_rsg: followUp,
  visitemf: report,
});

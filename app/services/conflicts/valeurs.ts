import { etat } from '#domain/entities/codes';
import { getStatutDesc } from '#domain/rules/conges';
import { libelleLien } from '#domain/rules/liens';
import { unitesRappel } from '#domain/rules/rappels';

type Reading = (code: number) => string | undefined;

const among =
  (...texts: readonly string[]): Reading =>
  (code) =>
    texts[code];
const weeks: Reading = (count) => (count === 1 ? 'Chaque semaine' : `Aux ${count} semaines`);
const ouiNon: Reading = (code) => (code ? 'Oui' : 'Non');
const etats: Readonly<Record<number, string>> = {
  [etat.actif]: 'Actif',
  [etat.inactif]: 'Inactif',
  [etat.archive]: 'Archivé',
};

/** What numbers stand for, as the screens write it. The name of a type goes before that of a field alone. */
const readings: Readonly<Record<string, Reading>> = {
  'demande_employe.etat': (code) => ({ [-1]: 'Supprimée', 1: 'Active', 2: 'Archivée' })[code],
  'demande_employe.statut': (code) => getStatutDesc(code, true),
  'dispo.type': among('Disponible', 'Non disponible'),
  'personne_lien.type': (code) => libelleLien(code) ?? undefined,
  'rappel_bc.statut': among('Aucun', 'Utilisateur et employé', 'Utilisateur', 'Employé ou parent'),
  'visitemf.statut': ouiNon,
  cycle_horaire: (days) => weeks(days / 7),
  frequence_rappel: (code) => unitesRappel[code],
  periodicite: weeks,
  statut: (code) => etats[code],
};

/** Numbers that stand for yes and no. */
const flags =
  /^(acte_naissance|aec|archived|arme_feu|assistante|autorisation_enfant|bac|cer|certificat_\w+|cv|dec|email_actif|fait|fumeur|heure_arrivee_manuel|liste_rappel|nee_hors_quebec|pcr|remplacante?|sms_actif|traiter|type[123]|urgence|(lun|mar|mercre|jeu|vendre|same)di(_type)?|dimanche(_type)?)$/;
/** Out of four stars. */
const ratings = /^(activite_exterieur|alimentation|humeur|interaction|participation|selle|sommeil)$/;

/** A number that stands for something; undefined when it is one. */
export function valeurLisible(type: string, field: string, value: number): string | undefined {
  const known = (readings[`${type}.${field}`] ?? readings[field])?.(value);
  if (known) return known;
  if (flags.test(field)) return ouiNon(value);
  return ratings.test(field) ? `${value} sur 4` : undefined;
}

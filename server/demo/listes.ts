import { typeCode } from '#domain/entities/codes';
import { numberedRoles } from '#domain/rules/numberedRoles';
import type { Db } from '../db.ts';
import { demo, type Demo } from '../demo.ts';

const systemCodes = [
  [240, 'A', 'Absence', '#FF6C1685', '#FFFFFFFF'],
  [242, 'F', 'Férié', '#FF888888', '#FFFFFFFF'],
  [243, 'M', 'Maladie', '#FF9A0707', '#FFFFFFFF'],
  [244, 'P', 'Présence', '#FFFFFFFF', '#FF000000'],
  [245, 'R', 'Remplacement', '#FF007DEA', '#FFFFFFFF'],
  [246, 'V', 'Vacances', '#FFECC200', '#FF000000'],
  [247, 'E', 'École', '#FFFFFFFF', '#FF000000'],
  [248, 'B', 'Autobus', '#FFF2B632', '#FF1F1F1F'],
  [967, 'C', 'Présence confirmée', '#FFC1EF86', '#FF000000'],
] as const;

const actions = {
  1: 'Notification code',
  2: 'Arrivée',
  3: 'Notification arrivée',
  4: 'Notification départ',
  5: 'Départ',
  6: 'Prêt - Arrivée',
  7: 'Prêt - Départ',
  100: 'Hophop - Parent en route',
  101: 'Hophop - En préparation',
  102: 'Hophop - Prêt',
  103: 'Hophop - Départ',
};

const corrections = [
  "Correction d'une arrivée",
  "Retrait d'une arrivée",
  "Correction d'un départ",
  "Retrait d'un départ",
];

const documents = [
  ["Acceptation des conditions d'utilisation de la signature électronique", 'Conditions'],
  ["Protocole pour l'administration de l'acétaminophène", 'Acétaminophène'],
  ["Protocole pour l'application d'insectifuge", 'Insectifuge'],
  ["Protocole pour l'application de crème solaire", 'Crème solaire'],
  ["Fiche d'assiduité", 'Assiduité'],
  ["Rapport d'incident ou d'accident", 'Incidents'],
  ['Autorisation de photos et de vidéos', 'Photos et vidéos'],
  ['Autorisation de médicament', 'Médicaments'],
] as const;

/** What every client finds in place: codes, roles and lists whose numbers have a meaning. */
export default demo(1, fill, goOn);

/** Refusals and screens name a role as it is called today. */
function goOn(_: Demo, db: Db) {
  const name = db.prepare('UPDATE role SET description = ? WHERE id = ?');
  for (const { id, description } of numberedRoles) name.run(description, id);
}

function fill({ add }: Demo) {
  for (const [id, code, description, color, font_color] of systemCodes) {
    add('horairecode', {
      id,
      code,
      description,
      color,
      font_color,
      type: typeCode.enfant,
      bc_id: -1,
      defaut_presence: id === 244 ? 1 : 0,
    });
  }
  for (const { id, description, parent = null } of numberedRoles)
    add('role', { id, description, role_id: parent });

  for (const [i, description] of corrections.entries())
    add('presence_modif_type', { id: i + 1, description });
  add('presence_arrivee_depart_status', { id: 1, name: 'new' });
  add('presence_arrivee_depart_status', { id: 2, name: 'done' });
  add('presence_arrivee_depart_status', { id: 3, name: 'cleared' });
  for (const [id, name] of Object.entries(actions))
    add('presence_arrivee_depart_action', { id: Number(id), name });

  for (const [id, [description, abreviation]] of documents.entries()) {
    add('enfant_document_type', { id, description, abreviation });
  }

  for (const name of ['OtpAdmin', 'OtpEmploye', 'OtpContact']) add('parameter', { name, value: 'optional' });

  for (const description of ['Légère', 'Modérée', 'Sévère']) add('allergie_severite', { description });
  for (const description of [
    'Arachides',
    'Noix',
    'Lait de vache',
    'Œufs',
    'Soya',
    'Blé',
    'Poisson',
    'Crustacés',
    'Sésame',
    'Kiwi',
    "Piqûres d'abeilles",
    'Pénicilline',
  ]) {
    add('allergie', { description });
  }
  for (const description of [
    'Acétaminophène',
    'Ibuprofène',
    'Épinéphrine (EpiPen)',
    'Salbutamol (Ventolin)',
    'Cétirizine',
    'Méthylphénidate',
  ]) {
    add('medicament', { description });
  }
  for (const nameFr of [
    'Québec',
    'Lévis',
    'Montréal',
    'Laval',
    'Gatineau',
    'Sherbrooke',
    'Trois-Rivières',
    'Saguenay',
    'Rimouski',
  ]) {
    add('weather_mm_current', { nameFr });
  }
}

import { etat, typePersonne } from '#domain/entities/codes';
import type { TypeName } from '#domain/entities/index';
import type { Db } from '../server/db.ts';
import { types } from '../server/entity-service/model.ts';
import { prepareSchedules } from '../server/horaires/prepareSchedules.ts';
import { quote } from '../server/sql.ts';

/** What every house finds in place, since no screen creates it. */
const inPlace: ReadonlySet<string> = new Set<TypeName>([
  'allergie_severite',
  'bc_switch',
  'demande_employe_type',
  'domainevaleur',
  'enfant_document_type',
  'fonction',
  'horairecode',
  'medicament',
  'parameter',
  'photo_size',
  'presence_arrivee_depart_action',
  'presence_arrivee_depart_status',
  'presence_modif_type',
  'rappel',
  'rapport_visite',
  'rapport_visite_categorie',
  'rapport_visite_choix',
  'rapport_visite_detail',
  'rapport_visite_reponse',
  'reglement',
  'reglement_chapitre',
  'reglement_detail',
  'reglement_section',
  'role',
  'source',
  'statut_emploi',
  'template',
  'weather_mm_current',
]);

/** A house on its first day: its director's account and one installation, and nothing that people write. */
export function emptyHouse(db: Db, director: string): void {
  const { id: personne_id, prenom, nom, usager } = db.one('personne', { usager: director })!;
  const roles = db.all('role_personne', { personne_id });
  const [house] = db.all('bureau_coord');
  const [site] = db.all('installation');
  const tables = db.raw.prepare(`SELECT name FROM sqlite_schema WHERE type = 'table'`).all();
  db.atomic(() => {
    for (const name of tables.map(({ name }) => String(name))) {
      const isKept = inPlace.has(name) || db.computed.has(name) || name.startsWith('_demo');
      if (!isKept && (types.has(name) || name.startsWith('_'))) db.raw.exec(`DELETE FROM ${quote(name)}`);
    }
    const { id: bc_id, type, public_key } = house!;
    const statut = etat.actif;
    db.save('bureau_coord', { id: bc_id, nom: house!.nom, type, public_key, presence_allow_edit: 1 });
    const { id: installation_id } = db.save('installation', { nom: site!.nom, bc_id, statut, type: 0 });
    const personne_type_id = typePersonne.utilisateur;
    const names = { id: personne_id, prenom, nom, usager };
    db.save('personne', { ...names, personne_type_id, installation_id, bc_id, statut });
    for (const role of roles) db.save('role_personne', role);
    prepareSchedules(db);
  });
}

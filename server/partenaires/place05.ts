import { etat, typePersonne } from '#domain/entities/codes';
import type { Row } from '#domain/entities/index';
import { memeNom } from '#domain/rules/memeNom';
import { listeAttente } from './listeAttente.ts';
import type { Db } from '../db.ts';
import { notFound } from '../errors.ts';
import { day } from '../time.ts';

export interface ContactAttente {
  readonly id: number;
  readonly nom: string;
  readonly prenom: string;
  readonly lien: string;
  readonly noTelephone: string | null;
  readonly noTravail: string | null;
  readonly noCellulaire: string | null;
  readonly noAutre: string | null;
  readonly courriel: string | null;
  readonly adresse: string | null;
  readonly ville: string | null;
  readonly codePostal: string | null;
}

/** A child as the provincial list knows her. */
export interface EnfantAttente {
  readonly nom: string;
  readonly prenom: string;
  readonly dateNaissance: string;
  readonly sexe: string;
  /** 1/0. A child born elsewhere has a NECSG, the others a NIREC. */
  readonly neeHorsQuebec: number;
  readonly nirec: string | null;
  readonly necsg: string | null;
  readonly inscription: string;
  readonly installationSouhaite: string;
  readonly demandeur: ContactAttente;
  readonly secondParent: ContactAttente | null;
}

const read = (row: Record<string, unknown>) => ({
  id: Number(row['id']),
  ...(JSON.parse(String(row['contenu'])) as EnfantAttente),
});

/** Copies the children that wait for a place here and says how many are new. Those who were added to the files stay away. */
export function synchroniser(db: Db, liste: readonly EnfantAttente[] = listeAttente()): number {
  const add = db.prepare('INSERT OR IGNORE INTO _place05 (numero, contenu) VALUES (?, ?)');
  return liste.reduce(
    (sum, enfant) => sum + Number(add.run(enfant.nirec ?? enfant.necsg, JSON.stringify(enfant)).changes),
    0,
  );
}

export const enAttente = (db: Db) =>
  db.prepare('SELECT id, contenu FROM _place05 WHERE personne_id IS NULL').all().map(read);

export function enfantEnAttente(db: Db, id: number) {
  const row = db.prepare('SELECT id, contenu FROM _place05 WHERE id = ?').get(id);
  return row ? read(row) : notFound("Cet enfant n'est plus dans la liste.");
}

/** The child's file with her parents and an agreement without days. Asked again, it gives the file that stands. */
export function importer(db: Db, id: number, installation_id: number, bc_id: number): string {
  const known = db.prepare('SELECT personne_id FROM _place05 WHERE id = ?').get(id)?.['personne_id'];
  if (known) return String(known);
  const enfant = enfantEnAttente(db, id);
  const { adresse, ville, codePostal: code_postal } = enfant.demandeur;
  const personne_id = db.save('personne', {
    personne_type_id: typePersonne.enfant,
    statut: etat.actif,
    bc_id,
    installation_id,
    nom: enfant.nom,
    prenom: enfant.prenom,
    sexe: enfant.sexe === 'Fille' ? 'F' : 'M',
    date_naissance: enfant.dateNaissance,
    adresse,
    ville,
    code_postal,
  }).id!;
  db.save('enfant', {
    personne_id,
    id: 1,
    nee_hors_quebec: enfant.neeHorsQuebec,
    icsge_nirec: enfant.nirec,
    icsge_necsg: enfant.necsg,
    csg_statut: 0,
  });
  const [parent_id] = [enfant.demandeur, enfant.secondParent]
    .filter((contact) => contact !== null)
    .map((contact) => {
      const personne_liee_id = parentOf(db, contact, bc_id);
      const type = liens[contact.lien] ?? -100;
      db.save('personne_lien', { personne_id, personne_liee_id, type, aut_venir_chercher: true });
      return personne_liee_id;
    });
  ententeSansJours(db, { personne_id, parent_id, installation_id });
  db.prepare('UPDATE _place05 SET personne_id = ? WHERE id = ?').run(personne_id, id);
  return personne_id;
}

export function ententeSansJours(db: Db, whose: Partial<Row<'contrat'>>): void {
  const contrat = db.save('contrat', { ...whose, date_debut: day(), periodicite: 1 });
  db.save('contrat_detail', { contrat_id: contrat.id, semaine: 1, installation_id: whose.installation_id });
}

const liens: Readonly<Record<string, number>> = { Mère: -106, Père: -107, Tuteur: -108, Tutrice: -118 };

/** Brothers and sisters share their parents, who are known by their address; couples may share one. */
function parentOf(db: Db, contact: ContactAttente, bc_id: number): string {
  const usager = contact.courriel?.toLowerCase() ?? null;
  const parents = usager ? db.all('personne', { usager, personne_type_id: typePersonne.parent }) : [];
  const known = parents.find((parent) => memeNom(parent, contact));
  if (known) return known.id!;
  return db.save('personne', {
    personne_type_id: typePersonne.parent,
    statut: etat.actif,
    bc_id,
    nom: contact.nom,
    prenom: contact.prenom,
    usager,
    telephone1: contact.noTelephone,
    telephone2: contact.noTravail,
    telephone3: contact.noCellulaire,
    telephone4: contact.noAutre,
    adresse: contact.adresse,
    ville: contact.ville,
    code_postal: contact.codePostal,
  }).id!;
}

/** What was copied can be fetched again. */
export function oublier(db: Db, ids: readonly number[]): void {
  const remove = db.prepare('DELETE FROM _place05 WHERE id = ? AND personne_id IS NULL');
  for (const id of ids) remove.run(id);
}

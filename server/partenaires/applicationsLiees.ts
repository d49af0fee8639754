import { etat, typePersonne } from '#domain/entities/codes';
import type { Row } from '#domain/entities/index';
import { nomPrenom } from '#domain/rules/noms';
import type { Db } from '../db.ts';
import { photoOf as photoFile } from '../files/pictures.ts';
import { lienAvec } from './liens.ts';
import { norvise } from './norvise.ts';
import type { Outbox } from '../outbox.ts';
import { parentsOf } from '../personnes/parents.ts';
import { now } from '../time.ts';

/** The maker's other applications, which get children and users as soon as they change. */
export const destinations = [
  { id: 1, type: 'app', name: 'Journal de bord Tolvanex' },
  { id: 2, type: 'norvise', name: 'Norvise' },
] as const;
export type Destination = (typeof destinations)[number];

export const destinationsActives = (db: Db): Destination[] =>
  destinations.filter(({ type }) => lienAvec(db, type));

interface Envoi {
  readonly nom: string;
  readonly type: 'Enfant' | 'Utilisateur' | 'Photo';
  readonly donnees: object;
  /** Why the other side did not take it, one reason a line. */
  readonly erreur?: string;
  /** The others know nothing of it. */
  readonly pour?: Destination['type'];
}

export function noter(
  db: Db,
  { id }: Destination,
  { nom, type, donnees, erreur }: Envoi,
  date = now(),
): void {
  db.prepare(
    'INSERT INTO _exportation (destination, date, nom, type, erreur, donnees) VALUES (?, ?, ?, ?, ?, ?)',
  ).run(id, date, nom, type, erreur ?? null, JSON.stringify(donnees));
}

/** Sends something to the applications that are linked, and writes down what became of it. */
export function exporter(
  db: Db,
  outbox: Outbox,
  envoi: Envoi | undefined,
  vers: readonly Destination[] = destinationsActives(db),
): void {
  if (!envoi) return;
  for (const destination of vers) {
    if (envoi.pour && envoi.pour !== destination.type) continue;
    if (!envoi.erreur) outbox.send('partner', destination.name, envoi.donnees);
    noter(db, destination, envoi);
  }
}

/** The file of a child or of somebody who works with the application; nobody else is sent. */
export function ficheOf(db: Db, personne: Row<'personne'>): Envoi | undefined {
  const { id, nom, prenom, statut, usager, email_work, date_naissance } = personne;
  const identite = { id, nom, prenom, actif: statut === etat.actif };
  if (statut === etat.nouveau) return undefined;
  switch (personne.personne_type_id) {
    case typePersonne.utilisateur: {
      const erreur = usager ? undefined : "L'adresse courriel manque.";
      return {
        nom: nomPrenom(personne),
        type: 'Utilisateur',
        donnees: { ...identite, courriel: usager },
        erreur,
      };
    }
    case typePersonne.employe: {
      // The notebook alone works with employees, under the address of their work.
      if (!email_work || norvise.isExcluded(db, id!)) return undefined;
      const donnees = { ...identite, courriel: email_work };
      return { nom: nomPrenom(personne), type: 'Utilisateur', donnees, pour: 'norvise' };
    }
    case typePersonne.enfant: {
      const parents = parentsOf(db, [id!]).map((parent) => ({
        nom: parent.nom,
        prenom: parent.prenom,
        courriel: parent.usager,
      }));
      const erreurs = [
        ...(nom && prenom ? [] : ["Le nom ou le prénom de l'enfant manque."]),
        ...(date_naissance ? [] : ["La date de naissance de l'enfant manque."]),
      ];
      const donnees = { ...identite, date_naissance: date_naissance?.slice(0, 10) ?? null, parents };
      return { nom: nomPrenom(personne), type: 'Enfant', donnees, erreur: erreurs.join('\n') || undefined };
    }
    default:
      return undefined;
  }
}

export function photoOf(db: Db, personne: Row<'personne'> | undefined): Envoi | undefined {
  if (personne?.personne_type_id !== typePersonne.enfant) return undefined;
  const { id } = personne;
  const photo = photoFile(db, id);
  return photo ? { nom: nomPrenom(personne), type: 'Photo', donnees: { id, photo } } : undefined;
}

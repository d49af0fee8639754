import { etat, personnel, typePersonne } from '#domain/entities/codes';
import type { Row } from '#domain/entities/index';
import { prenomNom } from '#domain/rules/noms';
import { longest } from '#domain/rules/registration';
import { filesOf } from '../files/attachedFiles.ts';
import type { Db } from '../db.ts';
import { accepte } from '../personnes/destinataires.ts';
import { Html, html, plainText } from '../html.ts';
import type { Outbox } from '../outbox.ts';
import { childrenOf } from '../personnes/parents.ts';
import { estPartie } from '../personnes/employes.ts';
import { sql } from '../sql.ts';
import { now } from '../time.ts';

export const dossier = { brouillon: 0, envoye: 1, corbeille: 2 } as const;
export const statutDestinataire = { erreur: -1, enCours: 0, envoye: 1, lu: 2 } as const;

export const isAddress = (text: string): boolean =>
  text.length <= longest.email && /^[^\s@]+@[^\s@]+\.[^\s@]{2,}$/.test(text);

/** Why the house no longer writes to somebody; nothing for whoever is there, and for addresses typed by hand. */
function motifAbsence(db: Db, { personne_id }: Row<'destinataire'>): string | null {
  const id = behind(db, personne_id);
  if (!id || id === '-1') return null;
  const personne = db.one('personne', { id });
  if (!personne || personne.statut === etat.supprime) return 'Le dossier de cette personne a été supprimé.';
  if (!accepte('email_actif')(personne))
    return 'Cette personne ne veut plus de courriels : la case de son dossier est décochée.';
  const type = personne.personne_type_id!;
  if (personnel.includes(type) && !estPartie(personne)) return null;
  const enfants = db.all('personne', { id: childrenOf(db, id, type) });
  if (enfants.some((enfant) => !estPartie(enfant))) return null;
  return type === typePersonne.parent && !enfants.length
    ? "Cette personne n'est plus le parent d'un enfant du service de garde."
    : 'Cette personne a quitté le service de garde.';
}

/** Somebody whom the house wrote to when she was chosen is looked at again when the e-mail leaves. */
export const estAttendu = (db: Db, { id }: Row<'destinataire'>): boolean =>
  !!db.prepare('SELECT 1 FROM _attendu WHERE destinataire = ?').get(id);

/** Who had left before she was chosen was chosen on purpose. */
export function attendre(db: Db, one: Row<'destinataire'>, isExpected = !motifAbsence(db, one)): void {
  const note = isExpected
    ? 'INSERT OR IGNORE INTO _attendu VALUES (?)'
    : 'DELETE FROM _attendu WHERE destinataire = ?';
  db.prepare(note).run(one.id);
}

/** Sends the e-mails whose hour has come, to each recipient once. */
export function sendDue(db: Db, outbox: Outbox): void {
  const due = db.all(
    'email',
    sql`statut = ${dossier.envoye} AND date <= ${now()}
      AND id IN (SELECT email_id FROM destinataire WHERE statut = ${statutDestinataire.enCours})`,
  );
  for (const email of due) {
    const waiting = { email_id: email.id, statut: statutDestinataire.enCours };
    for (const destinataire of db.all('destinataire', waiting)) {
      const { id, courriel } = destinataire;
      const date = now();
      const erreur = isAddress(courriel ?? '')
        ? estAttendu(db, destinataire) && motifAbsence(db, destinataire)
        : "L'adresse n'est pas valide.";
      if (erreur) {
        db.save('destinataire', { id, date, statut: statutDestinataire.erreur, erreur });
        continue;
      }
      const message = messageFor(db, email, destinataire);
      const files = filesOf(db, 'email', email.id!).map(({ fileName }) => fileName);
      outbox.send('email', courriel!, { subject: email.sujet, replyTo: email.repondre_a, message, files });
      db.save('destinataire', { id, date, statut: statutDestinataire.envoye, message });
    }
  }
}

/** The text with the names of one recipient and the signature of the sender in it. */
export function messageFor(
  db: Db,
  email: Row<'email'>,
  { personne_id, nom, courriel }: Row<'destinataire'>,
): string {
  const person = db.one('personne', { id: behind(db, personne_id) });
  // An address that was typed by hand stands in the place of a name, too.
  const called = person?.prenom ?? (nom === courriel ? '' : nom);
  const values: Record<string, Html> = {
    Prenom: html`${called ?? ''}`,
    Nom: html`${person?.nom ?? ''}`,
    Signature: signatureOf(db, email.usager_id),
  };
  return (
    (email.message ?? '')
      // A signature has paragraphs of its own, and none stands within another.
      .replace(/<p( [^<>]*)?>\s*(\{Signature\})\s*<\/p>/g, '<div$1>$2</div>')
      // Where nothing stands for a name, the blank before it goes too: "Bonjour Traiteur Roy,".
      .replace(/( |&nbsp;)?\{(Prenom|Nom|Signature)\}/g, (_, blank: string | undefined, name: string) =>
        values[name]!.text ? (blank ?? '') + values[name]!.text : '',
      )
  );
}

/** What a user has in her file as the end of her e-mails, else her name and that of the house. */
function signatureOf(db: Db, personne_id: string | null): Html {
  const sender = db.one('personne', { id: personne_id });
  // In an employee's file this field holds notes about her.
  const own = sender?.personne_type_id === typePersonne.utilisateur ? sender.note : null;
  if (own && plainText(own)) return new Html(own);
  const names = [prenomNom(sender), db.all('bureau_coord')[0]?.nom].filter((name) => !!name);
  return new Html(names.map((name) => html`${name!}`.text).join('<br>'));
}

/** A recipient who was chosen as member of a group of contacts has that place as key: `gc-5-12`. */
export function behind(db: Db, key: string | null): string | null {
  const [, id] = /^gc-\d+-(\d+)$/.exec(key ?? '') ?? [];
  return id ? (db.one('groupe_contact_membre', { id: Number(id) })?.personne_id ?? null) : key;
}

import { typeDocument } from '#domain/entities/codes';
import type { Row } from '#domain/entities/index';
import { prenomNom } from '#domain/rules/noms';
import type { ClientName } from '../accounts/clients.ts';
import { fingerprint } from '../accounts/passwords.ts';
import { refuse, type Call } from '../api.ts';
import type { Db } from '../db.ts';
import { byAddress } from '../personnes/destinataires.ts';
import type { Signable } from './documentsEnfant.ts';
import type { Outbox } from '../outbox.ts';
import { parentsOf } from '../personnes/parents.ts';
import { documentsPaper } from './documents.report.ts';
import { lifetime, signingAddress } from './signingAddress.ts';
import { day } from '../time.ts';

/** What an e-mail about documents says of itself, so that later ones know of it. */
interface Letter {
  readonly subject: string;
  readonly client: ClientName;
  readonly type: number;
  readonly to: 'parents' | 'insurer';
  readonly documents: readonly number[];
  readonly incidents: readonly number[];
  /** What its incident reports said; older letters don't tell. */
  readonly versions?: readonly string[];
}

/** Stands for what a report says; a parent's signature changes nothing of it. */
const versionOf = ({ signature, date_signature, ...words }: Row<'enfant_document_incident'>): string =>
  fingerprint(JSON.stringify(words));

const lettersOf = (outbox: Outbox, client: ClientName) =>
  outbox
    .all('email')
    .map(({ date, recipient, content }) => ({ date, recipient, ...(content as Letter) }))
    .filter((letter) => letter.client === client && letter.incidents);

const about = (things: readonly Signable[]) => ({
  documents: things.map(({ document }) => document.id!),
  incidents: things.flatMap(({ incident }) => incident?.id ?? []),
  versions: things.flatMap(({ incident }) => (incident ? versionOf(incident) : [])),
});

/** The report left with this letter as it stands by now. */
const isLatest = ({ versions }: Letter, incident: Row<'enfant_document_incident'>): boolean =>
  versions?.includes(versionOf(incident)) ?? true;

/** Whether an incident report has left for the parents, and for the insurer, who needs what was corrected since. */
export function sentIncidents(outbox: Outbox, client: ClientName) {
  const letters = lettersOf(outbox, client);
  return (incident: Row<'enfant_document_incident'>) => {
    const own = letters.filter(({ incidents }) => incidents.includes(incident.id!));
    return {
      parents: own.some(({ to }) => to === 'parents'),
      insurer: own.some((letter) => letter.to === 'insurer' && isLatest(letter, incident)),
    };
  };
}

/** What a reminder came to. */
interface Rappel {
  readonly envoyes: number;
  /** Parents who had one today already, and whom nothing new waits for. */
  readonly dejaEcrits: number;
  /** Children of whom no parent has an address. */
  readonly sansCourriel: readonly string[];
}

/**
 * Asks the parents to sign: one e-mail a parent. Of what she has been told, she is reminded once a day for each type; an
 * incident report that was corrected since is new to her.
 */
export function sendReminders(call: Sender, things: readonly Signable[]): Rappel {
  const { db, outbox, user } = call;
  const type = things[0]?.document.enfant_document_type_id;
  const letters = Map.groupBy(
    lettersOf(outbox, user.client).filter((letter) => letter.to === 'parents' && letter.type === type),
    ({ recipient }) => recipient,
  );
  const { byParent, sansCourriel } = recipientsOf(db, things);
  const waiting = [...byParent].flatMap(([email, own]) => {
    const hers = letters.get(email) ?? [];
    const told = hers.some(({ date }) => date >= day()) ? hers : [];
    const isTold = ({ document, incident }: Signable) =>
      told.some(
        (letter) => letter.documents.includes(document.id!) && (!incident || isLatest(letter, incident)),
      );
    const due = own.filter(({ thing }) => !isTold(thing));
    return due.length ? [{ email, own: due }] : [];
  });
  for (const { email, own } of waiting) {
    const liens = own.length > 1 ? 'chaque lien' : 'ce lien';
    const message = `Le service de garde attend votre signature. Ouvrez ${liens} d'ici ${lifetime} jours pour lire et signer.`;
    write(call, email, own, 'À signer', message);
  }
  return { envoyes: waiting.length, dejaEcrits: byParent.size - waiting.length, sansCourriel };
}

/** What was corrected after its signature is asked for at once, whatever the parents have been written today. */
export function askAgain(call: Sender, thing: Signable): void {
  // The other parent, who has not signed it, reads the same.
  const message = `Ce document a été corrigé depuis sa signature. Ouvrez ce lien d'ici ${lifetime} jours pour le lire et le signer de nouveau.`;
  for (const [email, own] of recipientsOf(call.db, [thing]).byParent)
    write(call, email, own, 'À signer de nouveau', message);
}

type Sender = Pick<Call, 'address' | 'common' | 'db' | 'outbox' | 'user'>;
/** One document that a parent is asked to sign. */
interface Demande {
  readonly thing: Signable;
  /** As this child's file names her: a mother may stand in each child's file anew. */
  readonly parentId: string | null;
}

function recipientsOf(db: Db, things: readonly Signable[]) {
  const byParent = new Map<string, Demande[]>();
  const sansCourriel = new Set<string>();
  for (const thing of things) {
    const { personne_id } = thing.document;
    const parents = byAddress(parentsOf(db, [personne_id!]));
    if (!parents.size) sansCourriel.add(prenomNom(db.one('personne', { id: personne_id })));
    for (const [address, { id: parentId }] of parents)
      byParent.set(address, [...(byParent.get(address) ?? []), { thing, parentId }]);
  }
  return { byParent, sansCourriel: [...sansCourriel] };
}

/** A family may have children in several services: the letter names its own, and the child of each link. */
function write(call: Sender, email: string, own: readonly Demande[], what: string, text: string): void {
  const { db, outbox, user } = call;
  const type = own[0]!.thing.document.enfant_document_type_id!;
  const links = own.map(({ thing: { document }, parentId }) => ({
    enfant: prenomNom(db.one('personne', { id: document.personne_id })),
    adresse: signingAddress(call, { documentId: document.id!, parentId, courriel: email }),
  }));
  const enfants = new Intl.ListFormat('fr-CA').format(new Set(links.map(({ enfant }) => enfant)));
  const document = db.one('enfant_document_type', { id: type })?.description ?? 'document';
  const subject = `${what} : ${document}, ${enfants}`;
  const message = [enfants, db.one('bureau_coord', {})?.nom, text].filter(Boolean).join('\n');
  const letter: Letter = {
    subject,
    client: user.client,
    type,
    to: 'parents',
    ...about(own.map(({ thing }) => thing)),
  };
  outbox.send('email', email, { ...letter, message, links });
}

/** Sends the reports to the insurer, as one document. */
export async function sendToInsurer(
  { db, outbox, user }: Call,
  things: readonly Signable[],
): Promise<boolean> {
  const type = typeDocument.incident;
  const address = db.one('enfant_document_type_defaut', { enfant_document_type_id: type })?.element_autorise;
  if (!address)
    return refuse("L'adresse courriel de votre compagnie d'assurance n'est pas définie dans les paramètres.");
  if (!things.length) return refuse("Envoi impossible. Aucun rapport n'est sélectionné.");
  const letter: Letter = {
    subject: "Rapports d'incident",
    client: user.client,
    type,
    to: 'insurer',
    ...about(things),
  };
  const pdf = await documentsPaper(db, things).printed();
  const file = { name: "Rapports d'incident.pdf", content: pdf.toString('base64') };
  outbox.send('email', address, { ...letter, attachments: [file] });
  return true;
}

import { typeDocument } from '#domain/entities/codes';
import type { ClientName } from '../accounts/clients.ts';
import { refuse, type Call } from '../api.ts';
import type { Signable } from './documentsEnfant.ts';
import type { Outbox } from '../outbox.ts';
import { parentsOf } from '../personnes/parents.ts';
import { documentsPdf } from './documents.report.ts';
import { signingAddress } from './signingAddress.ts';
import { day } from '../time.ts';

/** What an e-mail about documents says of itself, so that later ones know of it. */
interface Letter {
  readonly subject: string;
  readonly client: ClientName;
  readonly type: number;
  readonly to: 'parents' | 'insurer';
  readonly documents: readonly number[];
  readonly incidents: readonly number[];
}

const lettersOf = (outbox: Outbox, client: ClientName) =>
  outbox
    .all('email')
    .map(({ date, recipient, content }) => ({ date, recipient, ...(content as Letter) }))
    .filter((letter) => letter.client === client && letter.incidents);

const about = (things: readonly Signable[]) => ({
  documents: things.map(({ document }) => document.id!),
  incidents: things.flatMap(({ incident }) => incident?.id ?? []),
});

/** The incident reports that have left for the parents, and for the insurer. */
export function sentIncidents(outbox: Outbox, client: ClientName) {
  const letters = lettersOf(outbox, client);
  const to = (whom: Letter['to']) =>
    new Set(letters.filter((letter) => letter.to === whom).flatMap(({ incidents }) => incidents));
  return { parents: to('parents'), insurer: to('insurer') };
}

/** Asks the parents to sign: one e-mail a parent, and one a day for each type of documents. */
export function sendReminders(call: Call, things: readonly Signable[]): void {
  const { db, outbox, user } = call;
  const type = things[0]?.document.enfant_document_type_id;
  if (!type) return;
  const written = new Set(
    lettersOf(outbox, user.client)
      .filter((letter) => letter.to === 'parents' && letter.type === type && letter.date >= day())
      .map(({ recipient }) => recipient),
  );
  const byParent = new Map<string, { readonly id: string | null; readonly own: Signable[] }>();
  for (const thing of things) {
    for (const { id, usager } of parentsOf(db, [thing.document.personne_id!])) {
      if (!usager || written.has(usager)) continue;
      const parent = byParent.get(usager) ?? { id, own: [] };
      parent.own.push(thing);
      byParent.set(usager, parent);
    }
  }
  const subject = `À signer : ${db.one('enfant_document_type', { id: type })?.description ?? 'document'}`;
  for (const [email, { id, own }] of byParent) {
    const links = own.map(({ document }) => signingAddress(call, document.id!, id));
    const letter: Letter = { subject, client: user.client, type, to: 'parents', ...about(own) };
    outbox.send('email', email, { ...letter, links });
  }
}

/** Sends the reports to the insurer, as one document. */
export function sendToInsurer({ db, outbox, user }: Call, things: readonly Signable[]): void {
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
  const file = { name: "Rapports d'incident.pdf", content: documentsPdf(db, things).toString('base64') };
  outbox.send('email', address, { ...letter, attachments: [file] });
}

import type { Row } from '#domain/entities/index';
import type { Db } from '../db.ts';
import type { Outbox } from '../outbox.ts';
import { now } from '../time.ts';

/** Sends an SMS to a person's mobile phone, and keeps it in the client's history; gives its key there, or nothing when she has none. */
export function sendSms(
  { db, outbox }: { readonly db: Db; readonly outbox: Outbox },
  { id: personne_id, telephone3: to }: Pick<Row<'personne'>, 'id' | 'telephone3'>,
  body_final: string,
): number | null {
  if (!to) return null;
  const { id } = db.save('message_destinataire', { personne_id, to, body_final, date_sent: now() });
  outbox.send('sms', to, body_final);
  return id;
}

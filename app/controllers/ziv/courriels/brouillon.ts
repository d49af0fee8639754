import { writeDateTime } from '#kit/fields/write';
import type { Contact } from '../../../services/contacts/recipients.ts';
import type { EmailContent, EmailDetails } from '../../../services/emailService.ts';

/** One e-mail an address; who has none gets none. */
export function distinctAddresses(contacts: readonly Contact[]): Contact[] {
  const known = new Set<string>();
  return contacts.filter(({ email }) => {
    const address = email?.trim().toLowerCase();
    if (!address || known.has(address)) return false;
    known.add(address);
    return true;
  });
}

/** What is left to write, as it stands in the question; nothing: the e-mail is complete. */
export function missingIn({ subject, message }: Pick<EmailContent, 'subject' | 'message'>): string {
  if (subject?.trim()) return message ? '' : 'aucun message';
  return message ? 'aucun sujet' : 'ni sujet ni message';
}

/** A draft as it was saved, with what its writer has changed since she sent it there. */
export function withLater<T extends object>(saved: T, sent: T, now: T): T {
  const later = Object.entries(now).filter(([name, value]) => value !== sent[name as keyof T]);
  return { ...saved, ...Object.fromEntries(later) };
}

/** For whoever has read it: the same text and files to the same people at the same time. */
export const isSameEmail = (a: EmailDetails, b: EmailDetails): boolean => textOf(a) === textOf(b);
const textOf = ({ subject, from, message, date, destinataires, files }: EmailDetails): string =>
  JSON.stringify([
    subject || '',
    from || '',
    message || '',
    writeDateTime(new Date(date)),
    destinataires.map(({ email }) => email.toLowerCase()).sort(),
    files.map(({ id }) => id).sort(),
  ]);

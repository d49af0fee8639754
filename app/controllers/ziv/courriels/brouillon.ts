import type { Contact } from '../../../services/contacts/recipients.ts';
import type { EmailContent } from '../../../services/emailService.ts';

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

export function inTenYears(now: Date): Date {
  const date = new Date(now);
  date.setFullYear(now.getFullYear() + 10);
  return date;
}

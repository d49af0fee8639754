import type { ChosenBefore, Contact } from '../../../services/contacts/recipients.ts';
import type { GroupMember } from '../../../services/emailService.ts';

/**
 * How the recipient picker finds the members again: persons by their key, others by their row in this group, or, as long
 * as they are not stored, by the row of the group that they came from.
 */
export const toPicker = (groupId: number, members: readonly GroupMember[]): ChosenBefore[] =>
  members.map(({ id, nom, email, personneId }) => ({
    id: id ? `gc-${groupId}-${id}` : personneId,
    name: nom,
    email,
    personneId: personneId || '-1',
  }));

/** The picker's list is the whole group. Whoever was in it keeps her note. */
export const fromPicker = (chosen: readonly Contact[], before: readonly GroupMember[]): GroupMember[] =>
  chosen.map(({ id, name, email }) => ({
    nom: name,
    email: email ?? '',
    personneId: id,
    note: before.find((member) => member.email === email)?.note ?? '',
  }));

export const withNote = (members: readonly GroupMember[], email: string, note: string): GroupMember[] =>
  members.map((member) => (member.email === email ? { ...member, note } : member));

import { Injectable, inject } from '@angular/core';
import { writeDateTime } from '#kit/fields/write';
import { houseTime } from '#kit/timing/house';
import { Conflicts } from './conflicts/conflicts.ts';
import type { Readings } from './conflicts/questions.ts';
import type { ChosenBefore, Recipients } from './contacts/recipients.ts';
import { AttachedFiles } from './files/attachedFiles.ts';
import type { AttachedFile } from './files/transfers.ts';
import { NetworkManager, type NetworkRequest } from './networkManager.ts';

/** Of a member of a contact group. */
export const longestNote = 200;

/** The folder of an e-mail: one that is sent may still wait for its date. */
export const EMAIL_STATUS_DRAFT = 0;
export const EMAIL_STATUS_SEND = 1;
export const EMAIL_STATUS_DELETE = 2;

/**
 * Whether an e-mail waits for its date. Dates are planned to the minute; what has just left has the time of the server's
 * clock, which may be ahead of this one.
 */
export const isPlanned = (date: Date | string | null): boolean =>
  !!date && new Date(date).getTime() - houseTime().getTime() > 60_000;

export const DESTINATAIRE_STATUT_ERREUR = -1;
export const DESTINATAIRE_STATUT_EN_COURS = 0;
export const DESTINATAIRE_STATUT_ENVOYE = 1;
export const DESTINATAIRE_STATUT_LU = 2;

interface EmailFolder {
  /** Everybody's e-mails, else the user's own. */
  readonly includeEveryone: boolean;
  /** The status of its e-mails. */
  readonly emailType: number;
  readonly year: number;
  readonly searchText?: string;
  readonly pagerSize: number;
  /** From 0. */
  readonly pageIndex: number;
}

export interface EmailRow {
  readonly id: number;
  readonly date: string;
  readonly from: string;
  /** All recipients in one line. */
  readonly to: string;
  readonly subject: string;
}

export interface Destinataire {
  readonly id: number;
  /** "-1" for an address typed by hand. */
  readonly personneId: string;
  readonly name: string;
  readonly email: string;
  readonly status: number;
  readonly date: string | null;
  readonly dateRead: string | null;
  readonly errorMessage: string | null;
}

export interface EmailContent {
  readonly id: number;
  readonly subject: string;
  /** To whom answers go. */
  readonly from: string;
  /** HTML. */
  readonly message: string;
  /** When it leaves; later than now: it is planned. */
  readonly date: Date | string;
}

export interface EmailDetails extends EmailContent {
  readonly destinataires: readonly Destinataire[];
  readonly files: readonly AttachedFile[];
}

export interface EmailTemplate {
  readonly id: number;
  readonly description: string;
  /** HTML with {Prenom}, {Nom} and {Signature}. */
  readonly template: string;
}

export interface GroupContacts {
  readonly id: number;
  readonly nom: string;
  readonly membersQty: number;
}

export interface GroupMember {
  /** None as long as it is not stored. */
  readonly id?: number;
  readonly nom: string;
  readonly email: string;
  readonly note: string;
  readonly personneId: string;
}

type NamedGroup = Pick<GroupContacts, 'id' | 'nom'>;
interface WholeGroup extends NamedGroup {
  readonly members: readonly GroupMember[];
}

/** For what is new or leaves for people: a second request would make a second one. */
const sentOnce = { once: true, timeout: 60_000 };

/** The mailbox on the server. A refusal is an error with the server's words. */
@Injectable({ providedIn: 'root' })
export class EmailService {
  private readonly conflicts = inject(Conflicts);
  private readonly files = new AttachedFiles('email');
  private readonly networkManager = inject(NetworkManager);

  readonly addAttachedFile = this.files.addAttachedFile;
  readonly getAttachedFile = this.files.getAttachedFile;
  readonly deleteAttachedFile = this.files.deleteAttachedFile;

  getEmails({ includeEveryone, emailType, searchText, ...page }: EmailFolder) {
    const data = { alert: true, everyone: includeEveryone, type: emailType, text: searchText, ...page };
    return this.post<{ readonly emails: readonly EmailRow[]; readonly total: number }>('email/get', data);
  }

  /** With `EMAIL_STATUS_SEND` it leaves, now or at its date: save its content first. */
  async changeStatut(emailId: number, statut: number): Promise<void> {
    await this.get('email/changeStatut', { emailId, statut }, sentOnce);
  }

  /** 0 makes a new draft on the server, which has its key at once. */
  getEmailDetails(emailId: number): Promise<EmailDetails> {
    return this.get('email/getDetails', { emailId }, emailId ? {} : sentOnce);
  }

  async deleteEmail(emailId: number): Promise<void> {
    await this.get('email/deleteEmail', { emailId });
  }

  /**
   * `former`: as its writer found it. Gives what is stored then, with what a colleague has written meanwhile; false:
   * nothing was saved; undefined: she goes back to what she was writing.
   */
  saveEmail(
    email: EmailContent,
    former: EmailContent,
    options?: Partial<NetworkRequest>,
  ): Promise<EmailContent | false | undefined> {
    const send = async ({ date, ...content }: EmailContent): Promise<EmailContent | false> =>
      (await this.post<boolean>('email/saveEmail', { ...content, date }, options)) && {
        ...content,
        date: new Date(String(date).replace(' ', 'T')),
      };
    return this.conflicts.sending(contentOf(email), contentOf(former), send, { from: String, date: String });
  }

  /** The list as it is stored, with whom a colleague has added to the former one; nothing: the caller's list stands. */
  async updateRecipients(
    emailId: number,
    recipients: readonly ChosenBefore[],
    former: readonly Destinataire[],
  ): Promise<readonly Destinataire[] | undefined> {
    const data = {
      emailId,
      destinataires: recipients,
      former: { destinataires: former.map(({ email }) => ({ email })) },
    };
    const answer = await this.post<Pick<EmailDetails, 'destinataires'> | null>('email/saveRecipients', data);
    return answer?.destinataires;
  }

  /** The HTML that this recipient got. */
  getDestinataireMessage(destId: number): Promise<string> {
    return this.get('email/getDestinataireMessage', { destId });
  }

  /** Everybody to whom an e-mail can go. */
  getAvailableRecipients(): Promise<Recipients> {
    return this.get('personne/v2/getAllContacts');
  }

  getAllEmailTemplates(): Promise<readonly EmailTemplate[]> {
    return this.get('email/getAllEmailTemplates');
  }

  getAllEmailTemplatesToUse(): Promise<readonly EmailTemplate[]> {
    return this.get('email/getAllEmailTemplatesToUse');
  }

  async addEmailTemplate(description: string, template: string): Promise<void> {
    await this.post('email/addEmailTemplate', { description, template }, sentOnce);
  }

  /** `former`: as its writer found it. False: she goes back to it. */
  updateEmailTemplate(template: EmailTemplate, former: EmailTemplate): Promise<boolean> {
    return this.change('updateEmailTemplate', template, former, { description: String });
  }

  async deleteEmailTemplate(id: number): Promise<void> {
    await this.post('email/deleteEmailTemplate', { id });
  }

  getAllGroupContacts(): Promise<readonly GroupContacts[]> {
    return this.get('email/getGroupContacts');
  }

  getAllGroupContactMembers(groupId: number): Promise<readonly GroupMember[]> {
    return this.get('email/groupContactMembers', { groupId });
  }

  async addGroupContacts(nom: string, members: readonly GroupMember[]): Promise<void> {
    await this.post('email/addGroupContacts', { nom, members }, sentOnce);
  }

  /** The name alone. `former`: as its writer found it. False: she goes back to it. */
  updateGroupContacts(group: NamedGroup, { nom }: NamedGroup): Promise<boolean> {
    return this.change('updateGroupContacts', group, { nom }, { nom: String });
  }

  /** The name, and the complete new list. */
  updateGroupContactsAndMembers(group: WholeGroup, { nom, members }: WholeGroup): Promise<boolean> {
    const former = { nom, members: members.map(({ email, note }) => ({ email, note })) };
    return this.change('updateGroupContactsAndMembers', group, former, { nom: String, note: longestNote });
  }

  async deleteGroupContacts(id: number): Promise<void> {
    await this.post('email/deleteGroupContacts', { id });
  }

  private change(name: string, record: object, former: object, readings: Readings): Promise<boolean> {
    return this.conflicts.sent(record, former, (data) => this.post(`email/${name}`, data), readings);
  }

  private get<T>(
    path: string,
    params?: NetworkRequest['params'],
    options: Partial<NetworkRequest> = {},
  ): Promise<T> {
    return this.networkManager.ask(path, { params, ...options });
  }

  private post<T>(path: string, data: object, options: Partial<NetworkRequest> = {}): Promise<T> {
    return this.networkManager.ask(path, { data, ...options });
  }
}

const contentOf = ({ id, subject, from, message, date }: EmailContent): EmailContent => ({
  id,
  subject,
  from,
  message,
  date: writeDateTime(new Date(date)),
});

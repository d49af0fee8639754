import { Injectable, inject } from '@angular/core';
import { writeDate } from '#kit/fields/write';
import { today } from '#kit/timing/house';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { NetworkManager } from '../../../services/networkManager.ts';
import { Security } from '../../../services/security.ts';
import { type Groupe, type Selection, validateSend } from './recipients.ts';

export type TypeCommunication = 'sms' | 'email';

interface Communication extends Selection {
  /** The groups among which to choose. */
  readonly offered: readonly Groupe[];
  /** Of an e-mail; an SMS has none. */
  readonly subject: string;
  /** Plain text of an SMS, HTML of an e-mail. */
  readonly message: string;
}

const means = {
  sms: { url: 'sendCommunicationSms', one: 'SMS envoyé', many: 'SMS envoyés', none: 'aucun SMS envoyé' },
  email: {
    url: 'sendCommunicationEmail',
    one: 'courriel envoyé',
    many: 'courriels envoyés',
    none: 'aucun courriel envoyé',
  },
} as const;

/** One message to many people. */
@Injectable({ providedIn: 'root' })
export class ZivCommunicationService {
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly networkManager = inject(NetworkManager);
  private readonly security = inject(Security);

  /** Today's groups; none when they can't be read. */
  async getGroupes(): Promise<readonly Groupe[]> {
    try {
      return await this.networkManager.ask('groupe/get', { params: { date: writeDate(today()) } });
    } catch {
      return [];
    }
  }

  /** Says what is missing, or how many messages have left. False: none has, as far as anybody knows. */
  async send(type: TypeCommunication, communication: Communication): Promise<boolean> {
    if (type === 'sms' && this.security.isTolvanex()) {
      await this.confirmDialog.show(
        "En se connectant avec un compte Tolvanex, l'envoi est limité à des numéros de cellulaire prédéfinis pour éviter des envois en lot par erreur.",
      );
    }
    const problems = validateSend(communication, communication.message, communication.offered);
    const { text, isSent } = problems.length
      ? { text: problems.join('\n'), isSent: false }
      : await this.post(type, communication);
    await this.confirmDialog.show(text);
    return isSent;
  }

  /** Nobody must get it twice: it is sent once, and what came of it is told. */
  private async post(
    type: TypeCommunication,
    { types, installations, groupes, subject, message }: Communication,
  ): Promise<{ readonly text: string; readonly isSent: boolean }> {
    const { url, one, many, none } = means[type];
    const chosen = <T>(list: readonly T[]) => list.map((item) => ({ ...item, selected: true }));
    const data = {
      selectedTypes: chosen(types),
      selectedGroupes: chosen(groupes),
      selectedInstallations: chosen(installations.map(({ id, nom }) => ({ id, nom }))),
      Subject: subject,
      message,
    };
    const hasNetwork = navigator.onLine; // without one it never leaves
    try {
      const count = await this.networkManager.ask<number>(`messages/${url}`, {
        data,
        once: true,
        noRetryDialog: true,
        timeout: 180_000,
      });
      return { text: `${count} ${count > 1 ? many : one}.`, isSent: count > 0 };
    } catch (error) {
      const { status = 0, message: reason } = error as { status?: number; message: string };
      // Only a refusal says that nobody has it: whatever broke down may have written to some before.
      if (hasNetwork && (status < 400 || status >= 500)) {
        const text =
          "Le serveur n'a pas confirmé l'envoi : le message est peut-être parti. Vérifiez auprès d'un destinataire avant de l'envoyer de nouveau.";
        return { text, isSent: false };
      }
      const why = status === 400 ? `\n${reason}` : '';
      return { text: `Un problème est survenu lors de l'envoi, ${none}.${why}`, isSent: false };
    }
  }
}

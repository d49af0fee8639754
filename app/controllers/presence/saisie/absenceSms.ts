import { Injectable, inject } from '@angular/core';
import type { HttpFailure } from '#kit/http/http';
import { config } from '../../../common/config.ts';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { NetworkManager } from '../../../services/networkManager.ts';
import type { Personne } from '../jour/etat.ts';
import { Verifications } from '../presence/verifications.ts';

/** Asks the parents of a child who has not come whether that is right. */
@Injectable()
export class AbsenceSms {
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly networkManager = inject(NetworkManager);
  private readonly verifications = inject(Verifications);

  async send({ id }: Personne): Promise<void> {
    if (!this.verifications.canSendSMS()) {
      await this.confirmDialog.show(
        "L'alerte d'absence doit être activée dans les paramètres afin d'utiliser l'envoi manuel.",
      );
      return;
    }
    const question =
      "Une notification sera envoyée aux parents pour confirmer l'absence de cet enfant. Voulez-vous poursuivre?";
    if (!(await this.confirmDialog.agrees(question))) return;
    try {
      await this.networkManager.http({
        url: `${config.getApiUrl}presence/sendSMS`,
        params: { personneId: id },
      });
    } catch (error) {
      const { data, message } = error as HttpFailure;
      // Plain text: it is shown as it stands.
      await this.confirmDialog.show(typeof data === 'string' ? data : message);
    }
  }
}

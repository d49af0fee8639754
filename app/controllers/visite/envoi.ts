import { Injectable, inject } from '@angular/core';
import { HttpFailure } from '#kit/http/http';
import { config } from '../../common/config.ts';
import { ConfirmDialog } from '../../common/confirmDialog.ts';
import { NetworkManager } from '../../services/networkManager.ts';

interface Demande {
  /** One report, or all signed ones of a home daycare that lack their PDF. */
  readonly rapportVisiteResultatId?: string;
  readonly mfId?: string;
  /** The provider receives the PDF by e-mail. */
  readonly send: boolean;
}

/** Has the server draw the PDF of reports, file it and send it. Each request leaves once: a provider must not get it twice. */
@Injectable({ providedIn: 'root' })
export class Envoi {
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly networkManager = inject(NetworkManager);

  /** The key of the stored document, if the server names one. A failure is thrown. */
  async demander({ rapportVisiteResultatId = '', mfId = '', send }: Demande): Promise<string | null> {
    const { data } = await this.networkManager.http<string | null>({
      url: `${config.getApiUrl}inspection/send?${new URLSearchParams({
        rapportVisiteResultatId,
        send: String(send),
        mfId,
      })}`,
      errorsArePermanent: true,
    });
    const key = String(data ?? '').replaceAll('"', '');
    return key && key !== 'null' ? key : null;
  }

  /** The server's own words where it has refused, else what the user can do. */
  async dire(error: unknown): Promise<void> {
    const isRefused = error instanceof HttpFailure && error.status === 400;
    await this.confirmDialog.show({
      title: 'Envoi du rapport',
      message: isRefused
        ? error.message
        : "Le serveur n'a pas confirmé. Le rapport est enregistré : vous pouvez l'envoyer de nouveau avec « Envoyer ».",
    });
  }
}

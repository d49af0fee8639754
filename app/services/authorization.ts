import { Injectable, inject, signal } from '@angular/core';
import { Common } from '../common/common.ts';
import { config } from '../common/config.ts';
import { NetworkManager } from './networkManager.ts';
import { quietly } from './networkRules.ts';

/** A sign-in from a device or place that nobody has allowed yet; the server blocks it until somebody decides. */
export interface SignInAttempt {
  readonly id: number;
  /** Goes back with every request about the attempt. */
  readonly code: string;
  readonly message: string;
  readonly date?: Date;
  readonly device?: string;
  readonly emplacement?: string;
}

interface State {
  readonly ip_client_email_device_id: number;
  readonly allowed: boolean | null;
  readonly date: string;
  readonly device: string;
  readonly emplacement: string;
}

const address = `${config.getApiUrl}security/`;

/** The blocked sign-ins that wait for a decision, in one dialog. */
@Injectable({ providedIn: 'root' })
export class Authorization {
  private readonly common = inject(Common);
  private readonly networkManager = inject(NetworkManager);
  private dialog?: Promise<void>;
  private readonly waiting = signal<readonly SignInAttempt[]>([]);
  /** `SignInAttempt`s that nobody has decided on. */
  readonly auths = this.waiting.asReadonly();

  /** Adds the attempts to the dialog, which opens when there are any; ends when the dialog closes. */
  show(attempts: readonly SignInAttempt[]): Promise<void> {
    const known = new Set(this.auths().map(({ id }) => id));
    const added = attempts.filter(({ id, message }) => message && !known.has(id));
    this.waiting.update((auths) => [...auths, ...added.map((one) => ({ date: new Date(), ...one }))]);
    if (!this.auths().length) return Promise.resolve();
    return (this.dialog ??= this.open().finally(() => (this.dialog = undefined)));
  }

  private async open(): Promise<void> {
    const { AuthorizationModal } = await import('./modal/authorizationModal.ts');
    await this.common.showUibModal(AuthorizationModal, undefined, { forceFullscreen: true });
  }

  /** False: the decision was not recorded, and the attempt goes on waiting. */
  async decide({ id, code }: SignInAttempt, allowed: boolean): Promise<boolean> {
    try {
      const { data } = await this.networkManager.http<{ readonly error?: unknown } | null>({
        ...quietly,
        method: 'POST',
        url: `${address}authorizeClientEmailDevice`,
        timeout: 20000,
        data: { id, code, allowed },
      });
      if (data?.error) {
        await this.refresh();
        return !this.auths().some((auth) => auth.id === id);
      }
    } catch {
      return false;
    }
    this.remove(id);
    return true;
  }

  /** Reads anew where each attempt stands; those allowed elsewhere leave the dialog. */
  async refresh(): Promise<void> {
    await Promise.allSettled(
      this.auths().map(async ({ id, code }) => {
        const url = `${address}authorizedClientEmailDevice`;
        const request = { ...quietly, url, params: { id, code }, timeout: 120000 };
        const { data } = await this.networkManager.http<readonly State[]>(request);
        const [state] = data;
        // An attempt that the server no longer knows was decided by somebody else.
        if (!state) return this.remove(id);
        if (state.allowed) return this.remove(state.ip_client_email_device_id);
        const { device, emplacement } = state;
        this.waiting.update((auths) =>
          auths.map((auth) =>
            auth.id === state.ip_client_email_device_id
              ? { ...auth, device, emplacement, date: new Date(state.date) }
              : auth,
          ),
        );
      }),
    );
  }

  private remove(id: number): void {
    this.waiting.update((auths) => auths.filter((auth) => auth.id !== id));
  }
}

import { Injectable, inject } from '@angular/core';
import { Questions, patiently } from './questions.ts';
import { Security } from './security.ts';

/** How an installation stands with the app. */
export interface StatutHophop {
  /** The installation. */
  readonly id: number;
  /** It has an account there. */
  readonly active: boolean;
  /** The app answers with this account. */
  readonly online: boolean;
  readonly email: string;
}

/** The pick-up app through which parents announce themselves. A question without an answer counts as a no. */
@Injectable({ providedIn: 'root' })
export class Hophop {
  private readonly questions = inject(Questions);
  private readonly security = inject(Security);

  /** Of every installation of the client. */
  async activeInstallations(): Promise<readonly StatutHophop[]> {
    return (await this.questions.answer<StatutHophop[]>('presence/hophopinstallations')) || [];
  }

  /** Links an installation with the account that it has. */
  activateGlobal(installationId: number, email: string, password: string) {
    const data = { email, password, installationId };
    return this.questions.act<{ active: boolean; message: string }>('presence/hophopglobalactivate', {
      data,
      ...patiently,
    });
  }

  /** `email`: the account's name; `installation`: what parents read. */
  createAccount(installationId: number, email: string, installation: string) {
    const data = { email, installation, installationId };
    // Sent again by itself, it would find its own account taken.
    return this.questions.act<{ created: boolean; message: string }>('presence/hophopcreateaccount', {
      data,
      ...patiently,
    });
  }

  deactivateGlobal(installationId: number): Promise<boolean> {
    return this.questions.do('presence/hophopglobaldeactivate', { installationId });
  }

  /** It is linked with the current installation. */
  active(): Promise<boolean> {
    return this.ask('hophop');
  }

  /** It answers. */
  online(): Promise<boolean> {
    return this.ask('hophoponline');
  }

  /** Parents announce arrivals and departures, through this app or otherwise. */
  notificationActive(): Promise<boolean> {
    return this.ask('notification');
  }

  /** The user may decide which children use it. */
  canManage(): Promise<boolean> {
    return this.ask('hophopcanmanage');
  }

  childActive(personneId: string): Promise<boolean> {
    const installationid = this.security.getInstallationId();
    return this.questions.isTrue('presence/hophopchildactive', { personneId, installationid });
  }

  activate(personneId: string): Promise<boolean> {
    return this.change('hophopactivate', { personneId });
  }

  deactivate(personneId: string): Promise<boolean> {
    return this.change('hophopdeactivate', { personneId });
  }

  /** Sends the parents who use it, and their children, again. */
  synchro(): Promise<boolean> {
    return this.change('hophopsynchro');
  }

  /** Writes to every parent of the installation who does not use it yet. */
  inviteAll(installationId: number | null): Promise<boolean> {
    return this.questions.do('presence/hophopinvite', { installationId });
  }

  private ask(name: string): Promise<boolean> {
    return this.questions.isTrue(`presence/${name}`, { installationId: this.security.getInstallationId() });
  }

  private change(name: string, params: { readonly personneId?: string } = {}): Promise<boolean> {
    const installationId = this.security.getInstallationId();
    return this.questions.do(`presence/${name}`, { ...params, installationId });
  }
}

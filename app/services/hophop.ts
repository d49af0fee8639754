import { Injectable, inject } from '@angular/core';
import { Questions } from './questions.ts';
import { Security } from './security.ts';

/** The pick-up app through which parents announce themselves. A question without an answer counts as a no. */
@Injectable({ providedIn: 'root' })
export class Hophop {
  private readonly questions = inject(Questions);
  private readonly security = inject(Security);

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

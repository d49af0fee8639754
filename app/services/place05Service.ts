import { Injectable, inject } from '@angular/core';
import { Questions, patiently } from './questions.ts';
import { Security } from './security.ts';

/** Dates are days, as `YYYY-MM-DD…`. */
export interface EnfantAttente {
  readonly id: number;
  readonly nom: string;
  readonly prenom: string;
  readonly dateNaissance: string | null;
  /** 0 born in Québec, 1 elsewhere. */
  readonly neeHorsQuebec: number | null;
  /** Of a child born in Québec. */
  readonly nirec: string | null;
  /** Of a child born elsewhere. */
  readonly necsg: string | null;
  readonly installationSouhaite: string | null;
  readonly inscription: string | null;
}

export interface ContactAttente {
  readonly id: number;
  readonly nom: string | null;
  readonly prenom: string | null;
  /** What she is to the child. */
  readonly lien: string | null;
  readonly noTelephone: string | null;
  readonly noTravail: string | null;
  readonly noCellulaire: string | null;
  readonly noAutre: string | null;
  readonly courriel: string | null;
  readonly adresse: string | null;
  readonly ville: string | null;
  readonly codePostal: string | null;
}

interface DetailAttente extends Omit<EnfantAttente, 'id'> {
  readonly sexe: string | null;
  readonly demandeur: ContactAttente;
  readonly secondParent: ContactAttente | null;
}

/** What La Place 0-5 says of the account. */
export interface Verification {
  readonly valid: boolean;
  readonly message: string;
}

const wholeList = { ...patiently, timeout: 120_000 } as const;

/** La Place 0-5, the provincial waiting list. Without an answer a question gives false; what acts fails with a reason. */
@Injectable({ providedIn: 'root' })
export class Place05Service {
  private readonly questions = inject(Questions);
  private readonly security = inject(Security);

  /** The client's account there is linked. */
  isActive(): Promise<boolean> {
    return this.questions.isTrue('synchro/place05/isActive');
  }

  activate(login: string, password: string): Promise<Verification> {
    return this.questions.act('synchro/place05/activate', { data: { login, password }, ...patiently });
  }

  deactivate(): Promise<boolean> {
    return this.questions.isDone('synchro/place05/deactivate');
  }

  /** The identifier of the linked account. */
  getLogin(): Promise<string | false> {
    return this.questions.answer('synchro/place05/getLogin');
  }

  isLoginWorking(): Promise<Verification | false> {
    return this.questions.answer('synchro/place05/isLoginWorking', patiently);
  }

  /** Has the server copy everybody who waits. It may do so nine times a day, so that none is spent by itself. */
  sync(): Promise<{ readonly message: string }> {
    return this.questions.act('synchro/place05/sync', wholeList);
  }

  getChildren(): Promise<readonly EnfantAttente[] | false> {
    return this.questions.answer('synchro/place05/getChildren');
  }

  getChildDetail(childId: number): Promise<DetailAttente | false> {
    return this.questions.answer('synchro/place05/getChildDetail', { params: { childId } });
  }

  /** Gives the keys of the new files, in the current installation. Sent twice, it could make them twice. */
  importChildren(
    selection: readonly number[],
  ): Promise<{ readonly ids: readonly string[]; readonly message: string }> {
    const data = { selection, installationId: this.security.getInstallationId() };
    return this.questions.act('synchro/place05/importChildren', { data, ...wholeList });
  }

  /** Forgets what was copied of these children; the next synchronisation brings them again. */
  deleteChildren(selection: readonly number[]): Promise<Verification> {
    return this.questions.act('synchro/place05/deleteChildren', { data: { selection } });
  }
}

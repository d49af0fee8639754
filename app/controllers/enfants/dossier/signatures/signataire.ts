import { DestroyRef, inject } from '@angular/core';
import { wait } from '#kit/timing/wait';
import { Choices } from '../../../../common/choices.ts';
import { Common } from '../../../../common/common.ts';
import { ConfirmDialog } from '../../../../common/confirmDialog.ts';
import { once } from '../../../../layout/once.ts';
import { Datacontext } from '../../../../services/datacontext.ts';
import { DocumentSignatureService } from '../../service/documentSignatureService.ts';
import type { Dossier } from '../dossier.ts';
import type { Ligne } from './lignesSignatures.ts';

/** Which parent signs: undefined when it is the one who works here, or when nobody could be asked. */
interface Signer {
  readonly parentId: string | undefined;
}

/** Milliseconds between two looks at what was signed. */
const pause = 3000;
/** Who has looked so often has not signed, and does something else in the file. */
const mostLooks = 20;

/** Resolves at the next sign that somebody looks at this page again, or when nobody waits for it any more. */
const userIsBack = (signal: AbortSignal): Promise<void> =>
  new Promise((resolve) => {
    const seen = new AbortController();
    const options = { signal: AbortSignal.any([signal, seen.signal]) };
    const look = () => {
      if (document.hidden) return;
      seen.abort();
      resolve();
    };
    document.addEventListener('visibilitychange', look, options);
    document.addEventListener('pointerdown', look, options);
    window.addEventListener('focus', look, options);
    signal.addEventListener('abort', () => resolve(), { once: true });
  });

/** The road to the page on which a parent signs a document of the file. */
export class Signataire {
  private readonly choices = inject(Choices);
  private readonly common = inject(Common);
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly datacontext = inject(Datacontext);
  private readonly service = inject(DocumentSignatureService);
  private readonly dossier: Dossier;
  private request?: (signer: Signer) => Promise<string>;
  private waiting = new AbortController();

  constructor(dossier: Dossier) {
    this.dossier = dossier;
    inject(DestroyRef).onDestroy(() => this.waiting.abort());
  }

  /** The page of a document that stands in a list, signed or not. */
  sign({ aSigner }: Pick<Ligne, 'aSigner'>): Promise<void> {
    return this.open((signer) =>
      this.service.signForm({ ...aSigner, ...signer, personneId: this.dossier.id }),
    );
  }

  /** A new document of a type. */
  add(enfantDocumentTypeId: number): Promise<void> {
    return this.open((signer) =>
      this.service.addForm({ enfantDocumentTypeId, ...signer, personneId: this.dossier.id }),
    );
  }

  private open(request: (signer: Signer) => Promise<string>): Promise<void> {
    this.request ??= request;
    return this.go();
  }

  private readonly go = once(async () => {
    const request = this.request!;
    try {
      const signer = await this.selectParent();
      const address = signer && (await this.common.openAsked(request(signer)));
      if (!address) return;
    } catch (error) {
      return await this.service.tell("Le document n'a pas pu être ouvert", error);
    } finally {
      this.request = undefined;
    }
    void this.waitForSignature();
  });

  /** The page stands in another window: its user comes back when it is signed, or before. */
  private async waitForSignature(): Promise<void> {
    this.waiting.abort();
    const { signal } = (this.waiting = new AbortController());
    const count = () => this.datacontext.enfant.countSignatures(this.dossier.id);
    const before = count();
    for (let looks = 0; count() === before; looks++) {
      if (looks) await wait(pause);
      await userIsBack(signal);
      if (signal.aborted || looks === mostLooks) return;
      await this.dossier.reload();
    }
    await this.confirmDialog.show({
      message: 'La liste des documents a été mise à jour automatiquement. Cliquez sur OK pour poursuivre.',
      okLabel: 'OK',
    });
  }

  private async selectParent(): Promise<Signer | undefined> {
    if (this.dossier.isParent) return { parentId: undefined };
    const parents = await this.service.getParents(this.dossier.id).catch(() => undefined);
    if (!parents) return { parentId: undefined };
    if (!parents.length) {
      await this.confirmDialog.show({
        message:
          "Aucun parent avec une adresse courriel ou numéro de cellulaire n'est présent au dossier de l'enfant.",
        okLabel: 'OK',
      });
      return undefined;
    }
    const parent = await this.choices.selectItem('Parent', parents);
    return parent && { parentId: parent.id };
  }
}

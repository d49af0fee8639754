import { Component, inject, viewChildren } from '@angular/core';
import { de } from '#domain/rules/noms';
import { sansSignature } from '#domain/rules/rapports';
import { Pad } from '#kit/pads/pad';
import { ConfirmDialog } from '../../common/confirmDialog.ts';
import { Modal } from '../../common/modal/modal.ts';
import { SignatureFrame } from './signatureFrame.ts';

/** One transparent pixel: a report that was completed without this signature. */
const EMPTY_IMAGE = 'data:image/gif;base64,R0lGODlhAQABAAAAACwAAAAAAQABAAA=';

/** What a pad can show of a stored signature. */
export const drawingOf = (signature: string | null | undefined): string | null =>
  signature && signature !== sansSignature && signature !== EMPTY_IMAGE ? signature : null;

export interface SignedReport {
  signature: string | null;
  signature2: string | null;
  readonly milieu_familial?: { readonly nom: string | null } | null;
  readonly personne?: { readonly nom: string | null; readonly prenom: string | null } | null;
}

export type Drawings = Readonly<Record<'signature' | 'signature2', string | null>>;

interface Params {
  readonly signature: SignedReport;
  readonly hidersg?: boolean;
  /** What was drawn in a page that closed before "Signer". */
  readonly drawings?: Drawings | null;
  /** Hears of every line. */
  readonly drawn?: (drawings: Drawings) => void;
}

/** The home daycare's signature above its visitor's. "Signer" writes both onto the report and gives true. */
@Component({
  selector: 'app-signature-pad',
  templateUrl: './signaturePad.html',
  styleUrl: './pads.scss',
  imports: [Pad, SignatureFrame],
})
export class SignaturePad {
  protected readonly de = de;
  private readonly confirmDialog = inject(ConfirmDialog);
  readonly modal = inject<Modal<Params, true>>(Modal);
  protected readonly report = this.modal.params.signature;
  private readonly drawn = viewChildren(Pad);
  protected readonly pads = [
    ...(this.modal.params.hidersg
      ? []
      : [{ field: 'signature' as const, name: this.report.milieu_familial?.nom ?? '' }]),
    { field: 'signature2' as const, name: nameOf(this.report.personne) },
  ].map((pad) => ({
    ...pad,
    image: drawingOf(this.report[pad.field]) ?? this.modal.params.drawings?.[pad.field],
  }));

  protected async accept(): Promise<void> {
    const { signature, signature2 } = this.drawings();
    if (!signature && !signature2) {
      await this.confirmDialog.show(
        "Personne n'a signé. Signez dans un cadre, ou fermez cette fenêtre et choisissez « Compléter sans signature ».",
      );
      return;
    }
    this.report.signature = signature ?? EMPTY_IMAGE;
    this.report.signature2 = signature2 ?? EMPTY_IMAGE;
    this.modal.close(true);
  }

  protected clear(): void {
    for (const pad of this.drawn()) pad.clear();
    this.tell();
  }

  protected tell(): void {
    this.modal.params.drawn?.(this.drawings());
  }

  private drawings(): Drawings {
    const images = this.drawn().map((pad, i) => [this.pads[i].field, pad.toImage()]);
    return { signature: null, signature2: null, ...Object.fromEntries(images) };
  }
}

const nameOf = (person: SignedReport['personne']): string =>
  person ? `${person.nom ?? ''} ${person.prenom ?? ''}`.trim() : '';

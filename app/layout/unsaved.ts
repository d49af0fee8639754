import { Injectable, inject, untracked } from '@angular/core';
import { UnsavedText } from '#bridge/unsaved';
import { Logger } from '../common/logger.ts';
import { Navigation } from '../common/navigation.ts';
import type { Edition } from '../services/edition.ts';

type Written = Pick<Edition, 'text'>;

interface Left {
  readonly path: string;
  readonly changes: string;
}

/**
 * What a screen had not saved when the session ended, or when the phone closed the page, comes back to the same user, at
 * the same screen.
 */
@Injectable({ providedIn: 'root' })
export class Unsaved {
  private readonly logger = inject(Logger);
  private readonly navigation = inject(Navigation);
  private readonly texts = new UnsavedText('app');
  private left?: Left;

  /** For the shell, which keeps it; nothing when nothing would be lost. */
  textOf(written: Written | null): string | undefined {
    const changes = written?.text();
    const { path } = untracked(this.navigation.current);
    return changes && JSON.stringify({ path, changes } satisfies Left);
  }

  keepWhileHidden(written: Written | null): void {
    this.texts.keepWhileHidden(() => this.textOf(written));
  }

  /** Opens the screen that the session or the page had left behind, when there is one. */
  async reopen(): Promise<void> {
    const text = await this.texts.takeLeft();
    if (!text) return;
    this.left = JSON.parse(text) as Left;
    this.navigation.go(this.left.path, { replace: true });
  }

  /** Once the screen has its data. */
  giveBack(edition: Edition): void {
    const { left } = this;
    if (left?.path !== untracked(this.navigation.current).path) return;
    this.left = undefined;
    edition.takeOver(left.changes);
    this.logger.getLogFn(
      'unsaved',
      'warning',
    )("Ce que vous n'aviez pas enregistré est revenu. Relisez-le, puis enregistrez ou annulez.");
  }
}

import { Injectable, inject, untracked } from '@angular/core';
import { readStored } from '#bridge/storage';
import { takeUnsaved } from '#bridge/unsaved';
import { Logger } from '../common/logger.ts';
import { Navigation } from '../common/navigation.ts';
import type { Edition } from '../services/edition.ts';

interface Left {
  readonly path: string;
  readonly changes: string;
}

/** What a screen had not saved when the session ended comes back to the same user, at the same screen. */
@Injectable({ providedIn: 'root' })
export class Unsaved {
  private readonly logger = inject(Logger);
  private readonly navigation = inject(Navigation);
  private left?: Left;

  /** For the shell, which keeps it; nothing when nothing would be lost. */
  textOf(edition: Edition | null): string | undefined {
    const changes = edition?.text();
    const { path } = untracked(this.navigation.current);
    return changes && JSON.stringify({ path, changes } satisfies Left);
  }

  /** Opens the screen that the session had left behind, when there is one. */
  async reopen(): Promise<void> {
    const text = await takeUnsaved(readStored('module') ?? '');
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

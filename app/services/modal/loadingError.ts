import { Component, DestroyRef, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { Modal } from '../../common/modal/modal.ts';
import { Reload } from '../unsent/reload.ts';
import { Unsent } from '../unsent/unsent.ts';

/**
 * Something failed for good: the page reloads, by itself as soon as nothing is lost by it. What the user has to do again
 * would be lost: it waits for her.
 */
@Component({
  selector: 'app-loading-error',
  templateUrl: './loadingError.html',
  styleUrl: '../../common/modal/box.scss',
  imports: [MatButton],
})
export class LoadingError {
  readonly modal = inject<Modal<void, void>>(Modal);
  private readonly reload = inject(Reload);
  private readonly unsent = inject(Unsent);
  /** What the user has to do again, in words. */
  protected readonly refus = this.unsent.refus;
  protected readonly obstacle = this.reload.obstacle;
  /** Seconds until the page reloads. */
  protected readonly left = signal<number | null>(null);

  constructor() {
    this.obstacle.set(null);
    const timer = setInterval(() => this.tick(), 1000);
    inject(DestroyRef).onDestroy(() => clearInterval(timer));
  }

  private tick(): void {
    if (this.refus().length) return this.left.set(null);
    this.left.update((left) => (left === null ? 30 : Math.max(left - 1, 0)));
    if (this.left() === 0) void this.reload.fullReload();
  }

  /** The button; the page still waits for what would be lost. */
  protected async reloadNow(): Promise<void> {
    await this.unsent.dropRefus();
    this.left.set(0);
    void this.reload.fullReload();
  }
}

import { Component, DestroyRef, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { Modal } from '../../common/modal/modal.ts';

/** Something that the page needs did not load: the page reloads, by itself only when nothing would be lost. */
@Component({
  selector: 'app-loading-error',
  templateUrl: './loadingError.html',
  styleUrl: '../../common/modal/box.scss',
  imports: [MatButton],
})
export class LoadingError {
  readonly modal = inject<Modal<{ readonly hasChanges: boolean }, void>>(Modal);
  /** Seconds until the page reloads. */
  protected readonly left = signal<number | null>(null);
  protected readonly isWaiting = signal(false);

  constructor() {
    if (this.modal.params.hasChanges) return;
    const timer = setInterval(() => {
      this.left.update((left) => (left === null ? 30 : Math.max(left - 1, 0)));
      if (this.left() === 0 && !this.isWaiting()) void this.reloadWhenPossible();
    }, 1000);
    inject(DestroyRef).onDestroy(() => clearInterval(timer));
  }

  protected reload(): void {
    location.reload();
  }

  private async reloadWhenPossible(): Promise<void> {
    this.isWaiting.set(true);
    const answer = await fetch(location.href, { method: 'HEAD', cache: 'no-store' }).catch(() => null);
    if (answer?.ok) this.reload();
    else setTimeout(() => this.isWaiting.set(false), 5000);
  }
}

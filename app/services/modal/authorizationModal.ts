import { DatePipe } from '@angular/common';
import { Component, DestroyRef, computed, effect, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { moved } from '#kit/gestures/moved';
import { Modal } from '../../common/modal/modal.ts';
import { working } from '../../common/working.ts';
import { Authorization, type SignInAttempt } from '../authorization.ts';

/** Lets somebody allow the blocked sign-ins or keep them blocked; it stays until none is left. */
@Component({
  selector: 'app-authorization-modal',
  templateUrl: './authorizationModal.html',
  styleUrl: './authorizationModal.scss',
  imports: [DatePipe, MatButton],
})
export class AuthorizationModal {
  private readonly authorization = inject(Authorization);
  readonly modal = inject<Modal<undefined, void>>(Modal);
  protected readonly auths = this.authorization.auths;
  private readonly ids = computed(() =>
    this.auths()
      .map(({ id }) => id)
      .join(),
  );
  protected readonly work = working();
  /** The attempt whose decision did not arrive. */
  protected readonly failed = signal<number | null>(null);

  constructor() {
    void this.authorization.refresh();
    const timer = setInterval(() => void this.authorization.refresh(), 10_000);
    inject(DestroyRef).onDestroy(() => clearInterval(timer));
    effect(() => {
      if (!this.auths().length) this.modal.close();
    });
    // The next attempt takes the place of one that is decided, under the same finger.
    effect(() => {
      this.ids();
      moved();
    });
  }

  protected async decide(attempt: SignInAttempt, allowed: boolean): Promise<void> {
    await this.work(async () => {
      this.failed.set((await this.authorization.decide(attempt, allowed)) ? null : attempt.id);
    });
  }
}

import { Injectable, effect, inject, signal, untracked } from '@angular/core';
import type { Text } from '#kit/markup/markup';
import { Common } from '../common/common.ts';
import { config } from '../common/config.ts';
import { type Notification, events } from '../common/events.ts';
import { Modals } from '../common/modal/open.ts';

interface StatusText {
  readonly time: string;
  readonly type: Notification['type'];
  readonly text: Text;
  readonly details?: Text;
}

/** What the application last told its user. */
@Injectable({ providedIn: 'root' })
export class Status {
  /** In the status line now: errors for two minutes, everything else for five seconds. */
  readonly current = signal<StatusText | null>(null);
  /** The last ten, newest first. */
  readonly texts = signal<readonly StatusText[]>([]);
  private timeout?: ReturnType<typeof setTimeout>;

  constructor() {
    const { opened } = inject(Modals);
    // Who opens a dialog has gone on: only what went wrong stays before her eyes.
    effect(() => {
      const isGood = !['error', 'warning'].includes(untracked(this.current)?.type ?? '');
      if (opened().length && isGood) this.close();
    });
    inject(Common).on(events.tolvanexNotification, (notification) => this.show(notification));
  }

  /** Keeps a text among the last ten without showing it. */
  note(text: string): void {
    this.keep({ time: now(), type: 'info', text });
  }

  close(): void {
    clearTimeout(this.timeout);
    this.current.set(null);
  }

  private show({ message, type, useToggleDetails }: Notification): void {
    if (!message) return;
    const details = typeof message === 'string' ? message.replace(config.appErrorPrefix, '') : message;
    const status: StatusText = useToggleDetails
      ? { time: now(), type, text: 'Une erreur est survenue', details }
      : { time: now(), type, text: message };
    this.keep(status);
    this.current.set(status);
    clearTimeout(this.timeout);
    this.timeout = setTimeout(() => this.close(), type === 'error' ? 120_000 : 5_000);
  }

  private keep(status: StatusText): void {
    this.texts.update((texts) => [status, ...texts].slice(0, 10));
  }
}

const now = (): string => new Date().toLocaleTimeString('en-GB');

import { Injectable, inject } from '@angular/core';
import type { ShellPageName } from '#bridge/messages';
import { UnsavedText } from '#bridge/unsaved';
import { EventBus } from './eventBus.ts';

interface Left {
  readonly page: ShellPageName;
  /** What was being written there. */
  readonly id: number;
  readonly changes: string;
}

/**
 * What a page of the shell had not saved when the session ended, or when the phone closed the page, comes back to the same
 * user, at the same page.
 */
@Injectable({ providedIn: 'root' })
export class Unsaved {
  private readonly events = inject(EventBus);
  private readonly texts = new UnsavedText('shell');
  /** Given by what is written on; nothing when nothing would be lost. */
  written: () => Left | undefined = () => undefined;
  private left?: Left;
  /** The session is over, and nothing is lost with the page. */
  private isKept = false;

  constructor() {
    document.addEventListener('visibilitychange', () => this.keepWhileHidden());
  }

  /** Whoever closes the page is asked first while this holds. */
  holdPage(hasChanges: () => boolean): void {
    addEventListener('beforeunload', (event) => {
      if (hasChanges() && !this.isKept) event.preventDefault();
    });
  }

  keepWhileHidden(): void {
    this.texts.keepWhileHidden(() => this.text());
  }

  /** For the next session of the same user in this tab. */
  async keep(profileKey: string): Promise<void> {
    const text = this.text();
    this.isKept = !!text;
    if (text) await this.texts.keep(text, profileKey);
  }

  /** Opens the page that the session or the phone had left behind, when there is one. */
  async reopen(): Promise<void> {
    this.isKept = false;
    const text = await this.texts.takeLeft();
    if (!text) return;
    this.left = JSON.parse(text) as Left;
    this.events.publish('open_screen', this.left.page);
  }

  /** Once the page has its data. */
  giveBack(page: ShellPageName | undefined): Left | undefined {
    const { left } = this;
    if (left?.page !== page) return undefined;
    this.left = undefined;
    return left;
  }

  private text(): string | undefined {
    const written = this.written();
    return written && JSON.stringify(written);
  }
}

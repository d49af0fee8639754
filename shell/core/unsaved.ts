import { Injectable, inject } from '@angular/core';
import type { ShellPageName } from '#bridge/messages';
import { UnsavedText } from '#bridge/unsaved';
import { EventBus } from './eventBus.ts';

interface Written {
  readonly page: ShellPageName;
  /** What was open there to be written on; a colleague may have deleted it when its user is back. */
  readonly open?: { readonly id: number; readonly text: string };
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
  /** Given by what is written on; nothing when all of it is saved. */
  written: () => Written | undefined = () => undefined;
  /** Has come back, and waits for its page. */
  private left?: Written;
  /** The session is over, and nothing is lost with the page. */
  private isKept = false;

  constructor() {
    document.addEventListener('visibilitychange', () => this.keepWhileHidden());
    addEventListener('beforeunload', (event) => {
      if (this.text() && !this.isKept) event.preventDefault();
    });
  }

  /** Nothing when nothing would be lost. */
  text(): string | undefined {
    const written = this.written() ?? this.left;
    return written && JSON.stringify(written);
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

  /** The next user must not see it. */
  forget(): void {
    this.left = undefined;
  }

  /** Opens the page that the session or the phone had left behind, when there is one. */
  async reopen(): Promise<void> {
    this.isKept = false;
    const text = await this.texts.takeLeft();
    if (text) this.bringBack(JSON.parse(text) as Written);
  }

  bringBack(written: Written): void {
    this.left = written;
    this.events.publish('open_screen', written.page);
  }

  /** Once the page has its data. */
  giveBack(page: ShellPageName | undefined): Written | undefined {
    const { left } = this;
    if (left?.page !== page) return undefined;
    this.left = undefined;
    return left;
  }
}

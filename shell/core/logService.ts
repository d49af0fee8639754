import { Injectable } from '@angular/core';

/** Keeps the texts written to the console, once `ErrorService.handleConsole` has asked for it. */
@Injectable({ providedIn: 'root' })
export class LogService {
  readonly messages: string[] = [];

  add(parts: readonly unknown[]): void {
    const text = parts.filter((part) => typeof part === 'string').join(' ');
    if (text) this.messages.push(text);
  }

  /** The last texts, oldest first. */
  getLastError(count = 1): string[] {
    return this.messages.slice(-count);
  }
}

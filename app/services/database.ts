import { Injectable, signal } from '@angular/core';

/** The local database and the values that outlive a page. */
@Injectable({ providedIn: 'root' })
export class Database {
  readonly isDatabaseLoaded = signal(true);
  readonly isOnline = signal(true);
  /** The device has a database of its own. */
  readonly isOfflineEnabled = signal(false);

  async readParams(id: string): Promise<string | null> {
    return sessionStorage.getItem(id) || localStorage.getItem(id);
  }

  async writeToStorage(field: string, value: unknown, permanent: boolean): Promise<boolean> {
    (permanent ? localStorage : sessionStorage).setItem(field, String(value));
    return true;
  }

  removeFromStorage(field: string): void {
    localStorage.removeItem(field);
    sessionStorage.removeItem(field);
  }

  /** Forgets every local parameter but the user's name and the device; false without a local database. */
  async deleteLocalParams(): Promise<boolean> {
    return false;
  }
}

import { Injectable } from '@angular/core';

/** The shell's entity managers: one for the entity service, one for the TV screens'. */
@Injectable({ providedIn: 'root' })
export class EntityManagerProviders {
  /** True once both can be used; at once when offline. */
  prepare(): Promise<boolean> {
    return Promise.resolve(true);
  }

  unprepare(): void {}
}

import type { Databases } from '../databases.ts';
import type { ClientName, Session } from '../session.ts';
import type { HubServer } from './hub-server.ts';
import { recordChanges } from './presence.ts';

/** The one place where saved rows become messages to other devices. */
export function announceSaves({ databases }: Databases, hubs: HubServer): void {
  for (const client of Object.keys(databases) as ClientName[]) {
    const db = databases[client];
    db.onSave = (changes, author) => {
      const envelope = recordChanges(db, changes);
      return () => {
        if (!envelope) return;
        hubs.send(
          'PresenceHub',
          'PresenceRefreshMessage',
          [envelope],
          (user) => user.client === client && !isAuthor(user),
        );
      };
      // The device that saved must not get its own rows back over what it has changed since. Of two tabs with one
      // sign-in, either may be the author, so both are told.
      function isAuthor(user: Session) {
        return !!author && user.signIn === author.signIn && hubs.listening('PresenceHub', user.signIn) === 1;
      }
    };
  }
}

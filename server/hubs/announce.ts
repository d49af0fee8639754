import type { Databases } from '../databases.ts';
import { isParent, type ClientName, type Session } from '../session.ts';
import type { HubServer } from './hub-server.ts';
import { recordChanges } from './presence.ts';
import { statistics } from './statistics.ts';

/** The dashboard follows attendance at this distance, however many children arrive at once. */
const figuresDelay = 3000;

/** The one place where saved rows become messages to other devices. */
export function announceSaves({ databases }: Databases, hubs: HubServer): void {
  for (const client of Object.keys(databases) as ClientName[]) {
    const db = databases[client];
    const isOurs = (user: Session) => user.client === client;
    let timer: NodeJS.Timeout | undefined;
    const tellFigures = () => {
      timer = undefined;
      if (!hubs.listening('AccueilHub', isOurs)) return;
      for (const [event, rows] of Object.entries(statistics(db)))
        hubs.send('AccueilHub', event, [rows], isOurs);
    };
    db.onSave = (changes, author) => {
      const envelope = recordChanges(db, changes);
      return () => {
        if (!envelope) return;
        timer ??= setTimeout(tellFigures, figuresDelay).unref();
        hubs.send(
          'PresenceHub',
          'PresenceRefreshMessage',
          [envelope],
          (user) => isOurs(user) && !isAuthor(user) && !isParent(user),
        );
      };
      // The device that saved must not get its own rows back over what it has changed since. Of two tabs with one
      // sign-in, either may be the author, so both are told.
      function isAuthor(user: Session) {
        const isSame = ({ signIn }: Session) => signIn === author?.signIn;
        return isSame(user) && hubs.listening('PresenceHub', isSame) === 1;
      }
    };
  }
}

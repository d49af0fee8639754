import type { Databases } from '../databases.ts';
import { isProvider, isStaff, type ClientName, type Session } from '../session.ts';
import type { Db } from '../db.ts';
import { acquaintance } from '../entity-service/sight.ts';
import type { HubServer } from './hub-server.ts';
import { type Envelope, recordChanges } from './presence.ts';
import { statistics } from './statistics.ts';

/** The dashboard follows attendance at this distance, however many children arrive at once. */
const figuresDelay = 3000;

/** The one place where saved rows become messages to other devices. */
export function announceSaves({ databases }: Databases, hubs: HubServer): void {
  for (const client of Object.keys(databases) as ClientName[]) {
    const db = databases[client];
    /** Parents hear of their own children in another way. */
    const isOurs = (user: Session) => user.client === client && isStaff(user);
    let timer: NodeJS.Timeout | undefined;
    const tellFigures = () => {
      timer = undefined;
      if (!hubs.listening('AccueilHub', isOurs)) return;
      for (const [event, rows] of Object.entries(statistics(db)))
        hubs.send('AccueilHub', event, [rows], isOurs);
    };
    db.onSave = (changes) => {
      const envelope = recordChanges(db, changes);
      return () => {
        if (!envelope) return;
        timer ??= setTimeout(tellFigures, figuresDelay).unref();
        // The author too: two devices that change one row at once end alike only when both hear of it in the same order.
        const isAboutHerHome = about(db, envelope);
        hubs.send(
          'PresenceHub',
          'PresenceRefreshMessage',
          [envelope],
          (user) => isOurs(user) || (user.client === client && isAboutHerHome(user)),
        );
      };
    };
  }
}

/** A provider hears of her own home alone. */
const about =
  (db: Db, { listPresenceRefreshMessages: messages }: Envelope) =>
  (user: Session): boolean => {
    if (!isProvider(user)) return false;
    const isKnown = acquaintance(db, user);
    return messages.every(({ personne_id }) => personne_id && isKnown(personne_id));
  };

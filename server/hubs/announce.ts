import { droit } from '#domain/entities/codes';
import type { Databases } from '../databases.ts';
import { unattended } from '../errors.ts';
import { holds, isStaff, type ClientName, type Session } from '../session.ts';
import type { HubServer } from './hub-server.ts';
import { heardBy, recordChanges } from './presence.ts';
import { statistics } from '../accueil/statistiquesDuJour.ts';

/** The dashboard follows attendance at this distance, however many children arrive at once. */
const figuresDelay = 3000;

/** The one place where saved rows become messages to other devices. */
export function announceSaves({ databases }: Databases, hubs: HubServer): void {
  for (const client of Object.keys(databases) as ClientName[]) {
    const db = databases[client];
    const isOurs = (user: Session) => user.client === client && isStaff(user) && holds(user, [droit.accueil]);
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
        timer ??= setTimeout(() => unattended(tellFigures), figuresDelay).unref();
        // The author too: two devices that change one row at once end alike only when both hear of it in the same order.
        hubs.tell('PresenceHub', 'PresenceRefreshMessage', (user) => {
          if (user.client !== client) return undefined;
          const messages = heardBy(db, user, envelope.listPresenceRefreshMessages);
          return messages.length ? [{ ...envelope, listPresenceRefreshMessages: messages }] : undefined;
        });
      };
    };
  }
}

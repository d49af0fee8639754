import type { Databases } from '../databases.ts';
import type { Outbox } from '../outbox.ts';
import { isStaff, staffOnly } from '../session.ts';
import { deliver } from '../partenaires/transfertsComptables.ts';
import type { Caller, Hub } from './hub-server.ts';
import { statistics } from '../presences/statistiquesDuJour.ts';

/**
 * The home dashboard's live figures, and the exchanges with programs in the client's own building. No such program is
 * connected here: what is exported lands in the outbox, and who asks for an import learns that nothing was done.
 */
export const accueilHub = ({ databases }: Databases, outbox: Outbox): Hub => {
  const send = ({ user }: Caller, publicKey: unknown, content: object) => {
    staffOnly(user);
    outbox.send('partner', String(publicKey), content);
  };
  return {
    name: 'AccueilHub',
    methods: {
      refreshStats({ user, call }) {
        if (!isStaff(user)) return;
        for (const [event, rows] of Object.entries(statistics(databases[user.client]))) call(event, rows);
      },
      syncDoor(caller, publicKey, doorId) {
        send(caller, publicKey, { job: 'door', doorId });
        caller.call(
          'sync_door_completed',
          "Aucun module d'accès n'est relié à ce serveur : les permissions n'ont pas été mises à jour.",
        );
      },
      sync(caller, publicKey, withEmployees) {
        send(caller, publicKey, { job: 'data', withEmployees });
        caller.call(
          'sync_completed',
          "Aucun logiciel comptable n'est relié à ce serveur : rien n'a été importé.",
        );
      },
      TransfertPresence({ user }, publicKey) {
        staffOnly(user);
        deliver(databases[user.client], outbox, String(publicKey), 'presence_histo');
      },
      TransfertFt({ user }, publicKey) {
        staffOnly(user);
        deliver(databases[user.client], outbox, String(publicKey), 'presence_ft');
      },
    },
  };
};

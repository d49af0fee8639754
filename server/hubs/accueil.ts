import type { Databases } from '../databases.ts';
import type { Outbox } from '../outbox.ts';
import { staffOnly } from '../session.ts';
import type { Hub } from './hub-server.ts';
import { statistics } from './statistics.ts';

/** The home dashboard's live figures, and the exchanges with programs in the client's own building. */
export const accueilHub = ({ databases }: Databases, outbox: Outbox): Hub => ({
  name: 'AccueilHub',
  methods: {
    refreshStats({ user, call }) {
      for (const [event, rows] of Object.entries(statistics(databases[user.client]))) call(event, rows);
    },
    syncDoor({ user, call }, publicKey, doorId) {
      staffOnly(user);
      call('sync_door_started');
      outbox.send('partner', String(publicKey), { job: 'door', doorId });
      call('sync_door_completed', '');
    },
    sync({ user, call }, publicKey, withEmployees) {
      staffOnly(user);
      call('sync_started');
      outbox.send('partner', String(publicKey), { job: 'data', withEmployees });
      call('sync_completed', '');
    },
    TransfertPresence({ user }, publicKey) {
      staffOnly(user);
      outbox.send('partner', String(publicKey), { job: 'presences' });
    },
    TransfertFt({ user }, publicKey) {
      staffOnly(user);
      outbox.send('partner', String(publicKey), { job: 'feuilles de temps' });
    },
  },
});

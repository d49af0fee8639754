import { droit } from '#domain/entities/codes';
import type { Databases } from '../databases.ts';
import type { Outbox } from '../outbox.ts';
import { statistics } from '../accueil/statistiquesDuJour.ts';
import { importerDossiers } from '../partenaires/logicielComptable.ts';
import { deliver } from '../partenaires/transfertsComptables.ts';
import { synchroniserPorte } from '../portes/controleur.ts';
import type { Caller, Hub } from './hub-server.ts';

/**
 * The home dashboard's live figures, and the exchanges with what stands in the client's own building: the controllers of
 * its doors, and its accounting software.
 */
export const accueilHub = ({ databases }: Databases, outbox: Outbox): Hub => {
  /** The client's own key, whatever the caller says: its data go to no other program. */
  const keyOf = ({ user }: Caller) => databases[user.client].one('bureau_coord', {})?.public_key ?? '';
  const administration = [droit.administration] as const;
  return {
    name: 'AccueilHub',
    methods: {
      refreshStats: {
        roles: [droit.accueil],
        run({ user, call }) {
          for (const [event, rows] of Object.entries(statistics(databases[user.client]))) call(event, rows);
        },
      },
      syncDoor: {
        roles: administration,
        run({ user, call }, _key, doorId) {
          call('sync_door_started');
          call('sync_door_completed', synchroniserPorte(databases[user.client], Number(doorId)));
        },
      },
      sync: {
        roles: administration,
        run({ user, call }, _key, withEmployees) {
          call('sync_started');
          call(
            'sync_completed',
            importerDossiers(databases[user.client], withEmployees ? 'employe' : 'enfant'),
          );
        },
      },
      TransfertPresence: {
        roles: [droit.bureau],
        run: (caller) => deliver(databases[caller.user.client], outbox, keyOf(caller), 'presence_histo'),
      },
      TransfertFt: {
        roles: [droit.gererFeuillesTemps],
        run: (caller) => deliver(databases[caller.user.client], outbox, keyOf(caller), 'presence_ft'),
      },
    },
  };
};

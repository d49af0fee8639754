import { droit } from '#domain/entities/codes';
import type { Databases } from '../databases.ts';
import type { Outbox } from '../outbox.ts';
import { statistics } from '../presences/statistiquesDuJour.ts';
import { deliver } from '../partenaires/transfertsComptables.ts';
import type { Caller, Hub } from './hub-server.ts';

/**
 * The home dashboard's live figures, and the exchanges with programs in the client's own building. No such program is
 * connected here: what is exported lands in the outbox, and who asks for an import learns that nothing was done.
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
        run(caller, _key, doorId) {
          outbox.send('partner', keyOf(caller), { job: 'door', doorId });
          caller.call(
            'sync_door_completed',
            "Aucun module d'accès n'est relié à ce serveur : les permissions n'ont pas été mises à jour.",
          );
        },
      },
      sync: {
        roles: administration,
        run(caller, _key, withEmployees) {
          outbox.send('partner', keyOf(caller), { job: 'data', withEmployees });
          caller.call(
            'sync_completed',
            "Aucun logiciel comptable n'est relié à ce serveur : rien n'a été importé.",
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

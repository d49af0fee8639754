/*
 * Plays random sequences of edits, closings and exports on one day of a new employee, then
 * compares what has reached the payer with the official rows of her timesheet. Each payer supplies
 * `send` and `total`, so one scenario runs against payroll files that add up and against rows
 * known by their key. An export opens and ends every sequence: the first turns later edits into
 * corrections of hours already sent, the last sends what is still due. Refusals with 400 or 403
 * are part of the game, and the totals must agree all the same.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Row } from '#domain/entities/index';
import { deliver } from '../partenaires/transfertsComptables.ts';
import { backend, inAnyOrder, signIn } from '../testing.ts';

const db = backend.databases.cpe;
const direction = await signIn('direction');
await direction.post('/api/employeurd/save', { cie_number: '4512' });
await direction.get('/api/employeurd/activate');

type Ft = Row<'presence_ft'>;
const date = '2032-03-01';
const at = (hour: number) => `${date}T${String(hour).padStart(2, '0')}:00:00`;
const place = {
  installation_id: 100,
  fonction_id: 1000,
  horairecode_id: db.one('horairecode', { code: 'TR' })!.id,
};
const hoursOf = ({ debut, fin }: Ft) => Number(fin!.slice(11, 13)) - Number(debut!.slice(11, 13));
const sum = (values: readonly number[]) => values.reduce((all, one) => all + one, 0);

/** Whoever pays learns of hours in one of two ways: `send` gives what there is, `total` what has arrived. */
const payers = {
  'the payroll service adds up its files': {
    async send(personneId: string) {
      const days = { employeeIds: [personneId], startDate: date, endDate: date };
      await direction.post('/api/employeurd/validateExport', days);
      await direction.file('/api/employeurd/download', days);
    },
    // A correction comes as lines that take back the old hours and give the new ones, so the lines
    // have to be added up: 8, then -8 and 10, make 10. The last cell of a line holds its hours.
    total: (personneId: string) =>
      db
        .prepare('SELECT lignes FROM _paie')
        .all()
        .flatMap(({ lignes }) => JSON.parse(String(lignes)) as { personneId: string; cellules: number[] }[])
        .filter((ligne) => ligne.personneId === personneId)
        .map(({ cellules }) => cellules.at(-1)!),
  },
  'the accounting software knows each row by its key': {
    async send(personneId: string) {
      const days = { employes: [personneId], paramDateDebut: date, paramDateFin: date };
      await direction.post('/api/horaires/transfert_all_ft', days);
      deliver(db, backend.outbox, 'clé', 'presence_ft');
    },
    // Replays the messages from the first one on, as the receiver would. Within a message removals
    // go before rows, so an id that is both removed and sent stays known; a row whose `statut` is
    // not 1 counts for zero hours.
    total(personneId: string) {
      const known = new Map<number | null, number>();
      for (const { content } of backend.outbox.all('partner')) {
        const { rows, removed } = content as Record<'rows' | 'removed', Ft[]>;
        for (const { id } of removed) known.delete(id);
        for (const row of rows)
          if (row.personne_id === personneId) known.set(row.id, row.statut === 1 ? hoursOf(row) : 0);
      }
      return [...known.values()];
    },
  },
};

type Step =
  | { readonly does: 'lock' | 'complete' | 'pay' }
  | { readonly does: 'employee' | 'manager'; readonly debut: number; readonly length: number };

/**
 * Runs on over both tests: they share the database, and the name serves as import key too.
 */
let people = 0;
for (const [how, { send, total }] of Object.entries(payers))
  test(`after any order of changes payroll has what the approved timesheet says: ${how}`, async () => {
    for (const who of [['employee'], ['employee', 'manager']] as const) {
      // The starts are five hours apart and no shift is longer than four, so noted hours never
      // overlap: at most 8 to 12, 13 to 17 and 18 to 22.
      const stepOf = (pick: <T>(list: readonly T[]) => T): Step =>
        pick([true, false])
          ? { does: pick(['lock', 'lock', 'complete', 'pay']) }
          : { does: pick(who), debut: pick([8, 13, 18]), length: pick([0, 1, 2, 3, 4]) };
      await inAnyOrder(80, stepOf, async (steps) => {
        const nom = `Hasard ${people++}`;
        const { id } = db.save('personne', { nom, import_key: nom, personne_type_id: 2, statut: 208 });
        const days = { employes: [id], paramDateDebut: date, paramDateFin: date };
        const ask = (call: string) => direction.post(`/api/horaires/${call}`, days);
        const period = { personneId: id, dateDebut: date, dateFin: date, presence: true };
        /** Closes what is open, opens what is closed; who pays closes, approves and sends. */
        const act = async (does: string) => {
          const isClosed = !!db.one('presence_ft_approbation', { personne_id: id });
          if (does === 'complete') return direction.post('/api/horaires/load_default_data_ft_auto', period);
          if (does === 'lock') return ask(isClosed ? 'unlock_ft' : 'lock_ft');
          await ask('lock_ft');
          await ask('approve_all_ft');
          return send(id!);
        };
        /** Somebody writes other hours in her timesheet, as far as it lets her; none: she takes them out. */
        const note = (type_ft: number, debut: number, length: number) => {
          const hours = { debut: at(debut), fin: at(debut + length) };
          // A shift is found by its type and its start, so noting 8 to 10 over 8 to 12 changes
          // that row and adds no second one beside it.
          const there = db
            .all('presence_ft', { personne_id: id, type_ft, statut: 1 })
            .find((row) => row.debut === hours.debut);
          if (!length) return there && direction.save(['presence_ft', 'Deleted', there]);
          const row = { personne_id: id, type_ft, statut: 1, start_time: at(0), ...hours, ...place };
          return there
            ? direction.save(['presence_ft', 'Modified', { id: there.id, ...hours }])
            : direction.save(['presence_ft', 'Added', { id: -1, ...row }]);
        };
        await note(1, 8, 4);
        for (const one of [{ does: 'pay' } as const, ...steps, { does: 'pay' } as const]) {
          try {
            if ('debut' in one) await note(one.does === 'employee' ? 1 : 0, one.debut, one.length);
            else await act(one.does);
          } catch (error) {
            // Closed, or with payroll already.
            assert.match(String(error), /40[03]/);
          }
        }
        const [official, own] = [0, 1].map((type_ft) =>
          sum(db.all('presence_ft', { personne_id: id, type_ft, statut: 1 }).map(hoursOf)),
        );
        assert.equal(sum(total(id!)), official);
        // Once a manager writes too, the official hours may rightly differ from the employee's
        // own.
        if (who.length === 1) assert.equal(official, own);
      });
    }
  });

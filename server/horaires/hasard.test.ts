import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Row } from '#domain/entities/index';
import { backend, inAnyOrder, signIn } from '../testing.ts';
import { at, day } from '../time.ts';

const db = backend.databases.cpe;
const direction = await signIn('direction');
const [away, work] = [{ type: 1, remplace: 1 }, { type: 0 }].map((code) => db.save('horairecode', code).id!);
const people = ['absente', 'ada', 'bea', 'clara', 'diane'];
for (const id of people) db.save('personne', { id, nom: id, personne_type_id: 2, statut: 208 });

type Horaire = Row<'horaire'>;
const hour = (time: string | null | undefined) => Number(time?.slice(11, 13));
const isAway = (id: number | null) => db.one('horaire', { id })!.horairecode_id === away;

let days = 0;

test("after any order of changes each hour of an absence is somebody's, or waits for somebody", () =>
  inAnyOrder(
    200,
    (pick) => ({
      does: pick(['take', 'take', 'call', 'delete', 'fail', 'shorten', 'free', 'move', 'return', 'leave']),
      who: pick(people.slice(1)),
      which: pick([0, 1, 2, 3]),
      length: pick([1, 3, 8]),
    }),
    async (steps) => {
      const start_time = day(days++, '2032-01-01T00:00:00');
      const hours = (debut: number, fin: number) => ({
        debut: at(start_time, `${String(debut).padStart(2, '0')}:00`),
        fin: at(start_time, `${String(fin).padStart(2, '0')}:00`),
      });
      const shift = { type: 0, start_time, personne_id: 'absente', horairecode_id: work, ...hours(8, 16) };
      const { id: absence } = db.save('horaire', shift);
      const change = (id: number | null, values: Partial<Horaire>) =>
        direction.save(['horaire', 'Modified', { id, ...values }]);
      const others = () => db.all('horaire', { start_time }).filter(({ id }) => id !== absence);
      await change(absence, { horairecode_id: away });
      for (const id of people) db.save('personne', { id, date_depart: null });
      for (const { does, who, which, length } of steps) {
        const isOpen = does === 'take' || does === 'call';
        const row = others().filter(({ personne_id }) => !personne_id === isOpen)[which];
        const [debut, fin] = [hour(row?.debut), hour(row?.fin)];
        try {
          if (does === 'move') await change(absence, hours(8 + which, 8 + which + length));
          else if (does === 'return')
            await change(absence, { horairecode_id: isAway(absence) ? work : away });
          else if (does === 'leave') {
            const { date_depart } = db.one('personne', { id: who })!;
            await direction.save([
              'personne',
              'Modified',
              { id: who, date_depart: date_depart ? null : day(-1, start_time) },
            ]);
          } else if (!row) continue;
          else if (does === 'take')
            await change(row.id, { personne_id: who, ...hours(debut, Math.min(fin, debut + length)) });
          else if (does === 'call')
            await direction.get(`/api/liste_rappel/remplace?horaireId=${row.id}&personneId=${who}`);
          else if (does === 'delete') await direction.save(['horaire', 'Deleted', row]);
          else if (does === 'fail') await change(row.id, { horairecode_id: isAway(row.id) ? work : away });
          else if (does === 'free' && !isAway(row.id)) await change(row.id, { personne_id: null });
          else if (does === 'shorten' && fin - debut > 1) await change(row.id, hours(debut, fin - 1));
        } catch (error) {
          // Somebody has these hours.
          assert.match(String(error), /40[03]/);
        }
        if (!isAway(absence)) {
          const waiting = db.all('horaire', { horaire_id: absence, personne_id: null });
          assert.equal(waiting.length, 0, 'nobody is missed');
          continue;
        }
        const there = others().filter(({ id }) => !isAway(id));
        const missed = db.one('horaire', { id: absence })!;
        for (let time = hour(missed.debut); time < hour(missed.fin); time++)
          assert.ok(
            there.some((one) => hour(one.debut) <= time && hour(one.fin) > time),
            `${time} h`,
          );
      }
    },
  ));

import assert from 'node:assert/strict';
import { mock, test } from 'node:test';
import { typePersonne } from '#domain/entities/codes';
import { backend } from '../testing.ts';
import { day } from '../time.ts';
import { endPeriods } from './finsPeriodes.ts';

test('a period with automatic departure ends for all children who are there, and only once', () => {
  mock.timers.enable({ apis: ['Date'], now: new Date(2027, 2, 9, 10) });
  const { ecole } = backend.databases;
  const service_id = ecole.save('service', { heure_fin: 'PT1M', depart_auto: true }).id;
  const arrive = (personne_id: string, debut: string, personne_type_id: number = typePersonne.enfant) => {
    ecole.save('personne', { id: personne_id, personne_type_id, statut: 208 });
    ecole.save('presence_debuts', { personne_id, installation_id: 100, service_id, date: day(), debut });
  };
  const departures = () =>
    ecole
      .all('presence_fins', { service_id })
      .map(({ personne_id, fin }) => `${personne_id}: ${fin!.slice(11, 16)}`);
  arrive('at midnight', day());
  arrive('after the end', day().replace('00:00:00', '00:02:00'));
  arrive('after the next one has begun', day().replace('00:00:00', '09:00:00'));
  arrive('at work', day(), typePersonne.employe);
  endPeriods(ecole);
  const gone = ['at midnight: 00:01', 'after the end: 07:00'];
  assert.deepEqual(departures(), gone);
  arrive('told later', day());
  assert.deepEqual(departures(), [...gone, 'told later: 00:01']);
  ecole.remove('presence_fins', { service_id });
  endPeriods(ecole);
  assert.deepEqual(departures(), []);

  mock.timers.setTime(new Date(2027, 2, 10, 0, 0, 30).getTime());
  arrive('before the server went off', day());
  mock.timers.setTime(new Date(2027, 2, 12, 10).getTime());
  endPeriods(ecole);
  assert.equal(ecole.one('presence_fins', { service_id })!.fin, '2027-03-10T00:01:00');

  // Class begins later today, once the children have left.
  ecole.save('service', { id: service_id, heure_fin: 'PT10H30M' });
  ecole.remove('presence_fins', { service_id });
  arrive('until the new end', day().replace('00:00:00', '10:00:00'));
  assert.deepEqual(departures(), []);
  mock.timers.setTime(new Date(2027, 2, 12, 10, 31).getTime());
  endPeriods(ecole);
  assert.ok(departures().includes('until the new end: 10:30'));
  mock.timers.reset();
});

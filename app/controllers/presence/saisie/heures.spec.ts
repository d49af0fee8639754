import { Injector } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { codeJour } from '#domain/entities/codes';
import { house, today } from '#kit/timing/house';
import { TestServer, startApplication } from '../../../services/testing.ts';
import type { Pointage } from '../jour/etat.ts';
import { Jour } from '../jour/jour.ts';
import { Heures } from './heures.ts';
import { Pointages } from './pointages.ts';

afterEach(() => {
  vi.unstubAllGlobals();
  house.zone = '';
});

test.each([
  ['the last arrival takes its departures along', [1], [], [1, 11, 12]],
  ['an arrival after which another is left leaves them', [1, 2], [], [1]],
  ['a child who was not received here after all is still in the other installation', [1, 2], [8, 9], [1, 29]],
  ['and so she is where the hour of her arrival was corrected', [1, 2], [8, 9], [1, 28], [8]],
])('%s', async (_, arrivees, ailleurs, deleted, ofTheTap?: readonly number[]) => {
  const server = new TestServer();
  const at = (hour: number) => new Date(today().getTime() + hour * 3_600_000).toISOString();
  const day = { personne_id: 'léa', date: at(0), installation_id: 1 };
  server.rows['personne'] = [{ id: 'léa', personne_type_id: -1 }];
  server.rows['presence_debuts'] = arrivees.map((id) => ({
    ...day,
    id,
    debut: at(8 + id),
    geste: ofTheTap && `tap ${id}`,
  }));
  server.rows['presence_fins'] = [
    ...[11, 12].map((id) => ({ ...day, id })),
    ...ailleurs.map((hour) => ({
      ...day,
      id: 20 + hour,
      installation_id: 2,
      fin: at(hour),
      geste: ofTheTap && (ofTheTap.includes(hour) ? 'tap 1' : 'another'),
    })),
  ];
  const datacontext = await startApplication();
  const [lea] = await datacontext.personne.getAll();
  const pointages: Pointage[] = [
    ...(await datacontext.presence_debuts.getAll()).map((punch) => ({
      typePresence: 'Debut' as const,
      dateHeure: null,
      punch,
    })),
    ...(await datacontext.presence_fins.getAll())
      .filter(({ installation_id }) => installation_id === 1)
      .map((punch) => ({ typePresence: 'Fin' as const, dateHeure: null, punch })),
  ];
  const jour = {
    isSchool: () => false,
    currentService: () => null,
    etat: () => ({ presenceDebutsFins: pointages }),
  };
  const providers = [Heures, Pointages, { provide: Jour, useValue: jour }];
  const heures = Injector.create({ providers, parent: TestBed.inject(Injector) }).get(Heures);
  const replaces = { start_time: today(), horairecode_id: codeJour.remplacement };
  datacontext.horaire.create(lea!, 1, replaces);
  await heures.remove(lea!, pointages[0]!);
  // It was noted with the arrival, and would await her all day.
  expect(datacontext.horaire.getAllLocalSync()).toHaveLength(arrivees.length - 1);
  expect(server.bundles.map(({ entities }) => entities.map(({ id }) => id))).toEqual([deleted]);
  expect(
    server.bundles[0]!.entities.every(({ entityAspect }) => entityAspect.entityState === 'Deleted'),
  ).toBe(true);
});

test('a corrected hour is that of the house, also from a device in another time zone', async () => {
  const server = new TestServer();
  server.rows['presence_debuts'] = [{ id: 1, date: '2027-01-04T00:00:00', debut: '2027-01-04T07:30:00' }];
  const datacontext = await startApplication();
  const [punch] = await datacontext.presence_debuts.getAll();
  const providers = [Heures, Pointages, { provide: Jour, useValue: {} }];
  const heures = Injector.create({ providers, parent: TestBed.inject(Injector) }).get(Heures);
  house.zone = 'Pacific/Pago_Pago';
  const pointage = { typePresence: 'Debut', dateHeure: punch!.debut, punch: punch! } as const;
  await heures.change({ prenom: 'Léa' } as never, pointage, new Date('2027-01-04T07:20'));
  expect(server.bundles[0]!.entities[0]).toMatchObject({ debut: '2027-01-04T18:20:00.000Z' });
});

import { TestBed } from '@angular/core/testing';
import { today } from '#kit/timing/house';
import { getYearParameter } from '../common/dates.ts';
import { ControlesService } from '../controllers/employes/controles/controlesService.ts';
import { EventService } from '../controllers/employes/service/eventService.ts';
import { startBackend } from './backend.ts';

const { cpe, signIn } = await startBackend();
const {
  id: personneId,
  installation_id: installationId,
  nom,
} = cpe.one('personne', { usager: 'educatrice@demo.example' })!;

test('an event of a new type is noted with what followed, found, and deleted', async () => {
  await signIn('direction');
  const events = TestBed.inject(EventService);
  const blank = { id: 0, title: 'Stage', type: 0, notification: 0, frequenceRappel: 212, uniteRappel: 1 };
  const { id: suiviId } = (await events.saveEventsParam(blank, blank))!;
  const about = { personneId, installationId, suiviId, title: 'Chute dans la cour' };
  const { id } = (await events.saveEvent({ ...(await events.getEvent(0))!, ...about }))!;
  expect(cpe.one('evenement', { id })).toMatchObject({ titre: about.title, personne_id: personneId });
  const suivi = { id: 0, parentId: id, date: today(), communicationType: 0, title: 'Appel', status: 0 };
  const followUp = (await events.saveFollowup(suivi))!;
  expect(cpe.all('evenement_suivi', { evenement_id: id })).toMatchObject([
    { id: followUp.id, titre: 'Appel' },
  ]);

  const year = getYearParameter(today())[0]!.year;
  const search = {
    installationId: installationId!,
    suiviId,
    year,
    status: 11,
    isEmploye: true,
    search: 'cour',
  };
  const found = () => events.getEvents({ ...search, personneId: personneId! });
  expect(await events.advSearch({ ...search, searchPerson: nom! })).toMatchObject([{ id: personneId }]);
  expect(await found()).toMatchObject([{ id }]);
  expect(await events.deleteFollowup(followUp.id)).toBe(true);
  expect(cpe.all('evenement_suivi', { evenement_id: id })).toEqual([]);
  expect(await events.deleteEvent(id)).toBe(true);
  expect(await found()).toEqual([]);
  expect(await events.deleteEventsParam(suiviId)).toBe(true);
  expect((await events.getEmployeEventsParamList()).map(({ id }) => id)).not.toContain(suiviId);
});

test.each(['secourismes', 'empechements'] as const)(
  'what an employee renews has a new date: %s',
  async (kind) => {
    await signIn('direction');
    const controles = TestBed.inject(ControlesService);
    const one = () => controles.ofPerson(kind, personneId!);
    const change = { dueDate: new Date(2031, 0, 31), note: 'Cours de janvier', statut: 11 };
    expect(await controles.update(kind, await one(), change)).toBe(true);
    expect(await one()).toMatchObject({ dueDate: '2031-01-31T00:00:00', note: 'Cours de janvier' });
  },
);

import assert from 'node:assert/strict';
import { test } from 'node:test';
import { day } from '../api.ts';
import { backend, signIn } from '../testing.ts';

interface Listed {
  readonly id: number;
  readonly title: string;
  readonly rappelStatus: number;
}
interface Details extends Listed {
  readonly followUps: readonly { id: number; title: string; date: string }[];
  readonly files: readonly object[];
}

const { cpe } = backend.databases;
const direction = await signIn('direction');
const lea = cpe.one('personne', { prenom: 'Léa', nom: 'Tremblay' })!;
const type = await direction.post<{ id: number }>('/api/event/saveEventsParam', {
  id: 0,
  title: 'Sortie',
  type: 1,
  notification: 0,
  frequenceRappel: 197,
  uniteRappel: 1,
});
const draft = {
  ...(await direction.get<Details>('/api/event/getEvent?id=0')),
  personneId: lea.id,
  installationId: lea.installation_id,
  suiviId: type.id,
};
const search = { installationId: -1, statut: 11, eventId: type.id, personType: -1, searchEvent: '' };
const listed = async (more: object = {}) => {
  const body = { ...search, year: 2025, personId: '-1', all: true, ...more };
  return (await direction.post<{ data: Listed[] }>('/api/event/getEvents', body)).data;
};

test('an event is found in the year that begins in April, by its person and by words of its text', async () => {
  const titles = {
    '2025-03-31T23:00:00': 'avant',
    '2025-04-01T00:00:00': 'début',
    '2026-03-31T23:00:00': 'fin',
  };
  for (const [date, title] of Object.entries(titles)) {
    await direction.post('/api/event/saveEvent', {
      ...draft,
      date,
      title,
      description: '<p>Au <b>musée</b></p>',
    });
  }
  assert.deepEqual((await listed()).map(({ title }) => title).sort(), ['début', 'fin']);
  assert.equal((await listed({ searchEvent: 'musee fin' })).length, 1);
  assert.equal((await listed({ all: false, personId: 'nobody' })).length, 0);
  const persons = await direction.post('/api/event/advSearch', {
    ...search,
    year: 2025,
    searchPerson: 'lea',
  });
  assert.deepEqual(persons, [{ id: lea.id, name: 'Tremblay Léa' }]);
});

test('the reminder comes before the due date as its type says, and ends with the event', async () => {
  const reminded = async (offset: number, status = 11) =>
    (await direction.post<Details>('/api/event/saveEvent', { ...draft, status, rappelDate: day(offset) }))
      .rappelStatus;
  assert.deepEqual(
    await Promise.all([reminded(8), reminded(7), reminded(0), reminded(-1), reminded(-1, 18)]),
    [0, 1, 1, 2, 0],
  );
});

test('follow-ups and files go with their event', async () => {
  const { id } = await direction.post<Details>('/api/event/saveEvent', draft);
  const followUp = {
    id: 0,
    parentId: id,
    date: '2026-01-05 09:30:00',
    communicationType: 0,
    title: 'Appel',
    status: 0,
  };
  await direction.post('/api/event/saveFollowup', followUp);
  const [kept] = (await direction.get<Details>(`/api/event/getEvent?id=${id}`)).followUps;
  assert.deepEqual([kept!.title, kept!.date], ['Appel', '2026-01-05T09:30:00']);
  await assert.rejects(direction.get(`/api/event/deleteEventsParam?id=${type.id}`), { status: 400 });
  assert.equal(await direction.get(`/api/event/deleteEvent?id=${id}`), true);
  assert.equal(cpe.one('evenement_suivi', { evenement_id: id }), undefined);
});

test('educators see the events of children, not those of their colleagues; parents see none', async () => {
  const [educatrice, parent] = await Promise.all([signIn('educatrice'), signIn('parent')]);
  const { id } = cpe.one('personne', { personne_type_id: 2 })!;
  const ofColleague = `/api/event/getAllEventsFromPerson?personId=${id}`;
  const ofLea = `/api/event/getAllEventsFromPerson?personId=${lea.id}`;
  await educatrice.get(ofLea);
  await assert.rejects(educatrice.get(ofColleague), { status: 400 });
  await assert.rejects(parent.get(ofLea), { status: 400 });
});

test('who saves an event second gets the words of the first, and sends what she keeps of both', async () => {
  const event = await direction.post<Details>('/api/event/saveEvent', { ...draft, description: 'Fièvre' });
  const save = (description: string, former: string) =>
    direction.post('/api/event/saveEvent', {
      ...draft,
      ...event,
      description,
      former: { description: former },
    });
  await save('Fièvre à 14 h', 'Fièvre');
  await assert.rejects(save('Fièvre et toux', 'Fièvre'), (refused: { EntityErrors: object[] }) => {
    const [{ PropertyName, Custom } = {}] = refused.EntityErrors as Record<string, unknown>[];
    assert.deepEqual([PropertyName, Custom], ['description', { stored: 'Fièvre à 14 h' }]);
    return true;
  });
  await save('Fièvre à 14 h et toux', 'Fièvre à 14 h');
  assert.equal(cpe.one('evenement', { id: event.id })!.description, 'Fièvre à 14 h et toux');
});

test('a kind of event without a name still has a text: the others are sorted beside it', async () => {
  cpe.save('evenement_type', { type: 1 });
  const { data } = await direction.get<{ data: { title: unknown }[] }>(
    '/api/event/getEventsParamList?type=1',
  );
  assert.ok(data.every(({ title }) => typeof title === 'string'));
});

import assert from 'node:assert/strict';
import { test } from 'node:test';
import { etat } from '#domain/entities/codes';
import { backend, signIn } from '../testing.ts';
import { day } from '../time.ts';
import type { Visitor } from '../visitor.ts';

interface Child {
  readonly id: string;
  readonly prenom: string;
  readonly groups: readonly string[];
  readonly description: string;
}

const direction = await signIn('direction');
const lea = backend.databases.cpe.one('personne', { prenom: 'Léa', nom: 'Tremblay' })!;

const fiscalYear = new Date().getFullYear() - (new Date().getMonth() < 3 ? 1 : 0);
const list = async (visitor: Visitor, primaryFilter: string, archiveYear = fiscalYear) => {
  const currentYear = archiveYear === fiscalYear;
  const { installation_id: installationId } = lea;
  const body = { installationId, primaryFilter, archiveYear, currentYear };
  return visitor.post<{ groups: { id: string }[]; persons: Child[] }>('/api/enfant/get', body);
};

test('a child is listed where its care stands today, and stays in the years in which it came', async () => {
  const { cpe } = backend.databases;
  const where = async () => {
    const lists = await Promise.all(['Past', 'Current', 'Future'].map((filter) => list(direction, filter)));
    return lists.map(({ persons }) => persons.some(({ id }) => id === lea.id));
  };
  assert.deepEqual(await where(), [false, true, false]);
  // Whoever closes a file need not end its agreement.
  cpe.save('personne', { id: lea.id, statut: etat.archive });
  assert.deepEqual(await where(), [true, false, false]);
  cpe.save('personne', { id: lea.id, statut: etat.actif, date_depart: day(-9), date_embauche: day(9) });
  assert.deepEqual(await where(), [false, false, true]);
  cpe.save('personne', { id: lea.id, date_depart: lea.date_depart, date_embauche: lea.date_embauche });
  const contrat = cpe.one('contrat', { personne_id: lea.id })!;
  cpe.save('contrat', { id: contrat.id, date_debut: day(-500), date_fin: day(-1) });
  // On the first day of a fiscal year, nobody has left in it yet.
  const hasLeft = day(-1) >= `${fiscalYear}-04-01`;
  assert.deepEqual(await where(), [hasLeft, false, false]);
  // The last day of the year before.
  cpe.save('contrat', { id: contrat.id, date_fin: `${fiscalYear}-03-31T00:00:00` });
  assert.deepEqual(await where(), [false, false, false]);
  cpe.save('contrat', { id: contrat.id, date_fin: day(-1) });
  cpe.save('contrat', { ...contrat, id: undefined, date_debut: day(30) });
  assert.deepEqual(await where(), [hasLeft, false, true]);
  const before = await list(direction, 'Future', fiscalYear - 1);
  assert.ok(before.persons.some(({ id }) => id === lea.id));
  const { groups, persons } = await list(direction, 'Current');
  const offered = new Set(groups.map(({ id }) => id));
  assert.ok(persons.every((child) => child.groups.every((id) => offered.has(id))));
  cpe.remove('contrat', { personne_id: lea.id });
  assert.deepEqual(await where(), [false, true, false]);
});

test('the search finds a child by whatever is known of it, and says what', async () => {
  const badge = backend.databases.cpe.one('puce', { id: lea.puce_id })!.code!;
  const find = async (term: string) => {
    const found = await direction.get<Child[]>(`/api/enfant/search?term=${encodeURIComponent(term)}`);
    return found.find(({ id }) => id === lea.id)?.description;
  };
  assert.equal(await find('LEA tremb'), 'Les Poussins');
  assert.equal(await find('marc andre tremblay'), 'Marc-André Tremblay');
  assert.equal(await find('parent@demo'), 'parent@demo.example');
  assert.equal(await find(lea.import_key!), `Dossier ${lea.import_key}`);
  assert.equal(await find(badge), `Puce ${badge}`);
  assert.equal(await find('%'), undefined);
});

test('parents find their own children alone', async () => {
  const parent = await signIn('parent');
  const { persons } = await list(parent, 'Current');
  assert.ok(persons.some(({ id }) => id === lea.id));
  assert.ok(persons.length < 5);
  const everyE = await parent.get<Child[]>('/api/enfant/search?term=e');
  assert.ok(everyE.length < 5);
});

import assert from 'node:assert/strict';
import { test } from 'node:test';
import { synchroniserPorte } from './controleur.ts';
import { presenter } from './portes.ts';
import { backend, signIn } from '../testing.ts';
import { at, day, monday } from '../time.ts';

const { cpe } = backend.databases;
const direction = await signIn('direction');
const ask = (path: string, params: object) =>
  direction.get(`/api/puce/${path}?${new URLSearchParams(params as Record<string, string>)}`);
const doorsOf = (puce_id: number) => cpe.all('horaire_installation_puce', { puce_id }).length;

test('a screen that shows a badge that is somebody else’s by now takes no doors from her', async () => {
  const held = new Set(cpe.all('educatrice_puce').map(({ puce_id }) => puce_id));
  const doorBadges = new Set(cpe.all('puce', { type_puce: 2 }).map(({ id }) => id));
  const isWithout = (personne_id: string) =>
    !cpe.all('educatrice_puce', { personne_id }).some(({ puce_id }) => doorBadges.has(puce_id));
  const [before, now] = cpe
    .all('personne', { personne_type_id: 2, statut: 208 })
    .map(({ id }) => id!)
    .filter(isWithout);
  const [lent, free] = [...doorBadges].filter((id) => !held.has(id) && !cpe.one('personne', { puce_id: id }));

  await ask('setPuceAccesEmployeDefaut', { personneId: before, puceId: lent });
  const exchange = { personneId: before, oldPuceId: lent, newPuceId: free };
  const remove = { personne_id: before, puce_id: lent, isPucePersonne: false, type: 2 };
  await ask('removePuceEmploye', remove);
  await ask('setPuceAccesEmployeDefaut', { personneId: now, puceId: lent });
  const doors = doorsOf(lent!);
  assert.ok(doors);

  await ask('removePuceEmploye', remove);
  await assert.rejects(ask('echangePuceAccesEmploye', exchange), { status: 400 });
  assert.deepEqual([doorsOf(lent!), doorsOf(free!)], [doors, 0]);
  await assert.rejects(ask('setPuceAccesEmployeDefaut', { personneId: now, puceId: free }), { status: 400 });

  const [modele] = cpe.all('horaire_installation');
  const door = { personneId: before, puceId: lent, horaireInstallationId: modele!.id };
  await assert.rejects(ask('addModelePuceAccesEmploye', door), { status: 400 });

  const own = { personneId: now, oldPuceId: lent, newPuceId: free };
  await ask('echangePuceAccesEmploye', own);
  await ask('echangePuceAccesEmploye', own);
  assert.deepEqual([doorsOf(lent!), doorsOf(free!)], [0, doors]);
});

test('the badge of somebody who has left opens nothing, and goes to whoever needs one', async () => {
  const door = cpe
    .all('tableau')
    .find(({ id }) => cpe.one('horaire_installation', { tableau_id: id, defaut_employe: true }))!;
  const [ancienne, nouvelle] = ['Partie', 'Arrivée'].map(
    (nom) => cpe.save('personne', { nom, personne_type_id: 2, statut: 208 }).id!,
  );
  const { id: puceId, code } = cpe.save('puce', { code: '777001', type_puce: 2 });
  await ask('setPuceAccesEmployeDefaut', { personneId: ancienne, puceId });
  const before = doorsOf(puceId!);
  const { id: horaire_installation_id } = cpe.save('horaire_installation', { tableau_id: door.id });
  cpe.save('horaire_installation_puce', { horaire_installation_id, puce_id: puceId });
  synchroniserPorte(cpe, door.id!);
  const opens = (date: string) => presenter(cpe, door.id!, code!, at(date, '09:00'));
  const lundi = monday(day(7));
  assert.equal(opens(lundi), true);
  cpe.save('personne', { id: ancienne, date_depart: lundi });
  assert.deepEqual([opens(lundi), opens(day(1, lundi))], [true, false]);

  const offered = async () =>
    ((await ask('puce', { typePuce: 2 })) as { id: number }[]).some(({ id }) => id === puceId);
  assert.equal(await offered(), false);
  cpe.save('personne', { id: ancienne, statut: 220 });
  assert.deepEqual([await offered(), opens(lundi)], [true, false]);
  await ask('setPuceAccesEmployeDefaut', { personneId: nouvelle, puceId });
  assert.deepEqual([await offered(), opens(lundi)], [false, true]);
  assert.equal(cpe.all('educatrice_puce', { puce_id: puceId }).length, 1);
  assert.equal(doorsOf(puceId!), before);
});

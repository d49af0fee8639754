import assert from 'node:assert/strict';
import { test } from 'node:test';
import { backend, signIn } from '../testing.ts';

const { cpe } = backend.databases;
const [direction, educatrice] = [await signIn('direction'), await signIn('educatrice')];
const audrey = cpe.one('personne', { usager: 'educatrice@demo.example' })!;
const now = '2026-05-04T10:00:00';
const letters = () => backend.outbox.all('email').map(({ recipient }) => recipient);

const ask = (statut: number) =>
  cpe.save('demande_employe', { personne_id: audrey.id, courriel_employe: 'x@x.example', statut, date: now })
    .id!;
const write = (demande_employe_id: number, type: number) =>
  cpe.save('demande_employe_conversation', { demande_employe_id, type, date: now, message: `${type}` });

test('each side tells the other one of its own last words, also when both write at once', async () => {
  const id = ask(2);
  write(id, 1);
  write(id, 0);
  const before = letters().length;
  await direction.get(`/api/demande/send?demandeEmployeId=${id}`);
  assert.deepEqual(letters().slice(before), [audrey.usager]);
  await educatrice.get(`/api/demande/send?demandeEmployeId=${id}`);
  assert.ok(
    !letters()
      .slice(before + 1)
      .includes(audrey.usager!),
  );
});

test('a request reaches those who answer requests where nobody asked to hear of them', async () => {
  const installation_id = cpe.save('installation', { nom: 'Installation neuve' }).id!;
  const id = ask(0);
  cpe.save('demande_employe', { id, installation_id });
  write(id, 0);
  const before = letters().length;
  await educatrice.get(`/api/demande/send?demandeEmployeId=${id}`);
  assert.ok(letters().slice(before).includes('direction@demo.example'));

  const answering = cpe.all('role_personne', { role_id: 22 });
  cpe.remove('role_personne', { role_id: 22 });
  await assert.rejects(educatrice.get(`/api/demande/send?demandeEmployeId=${id}`), /400/);
  for (const row of answering) cpe.save('role_personne', row);
});

test('a leave that is granted gets no more days from the employee', async () => {
  const add = (demande_employe_id: number) =>
    educatrice.save(['demande_employe_date', 'Added', { demande_employe_id, date: '2026-07-06T00:00:00' }]);
  await add(ask(0));
  await assert.rejects(add(ask(2)));
});

test('whoever grants a leave learns on which of its days the schedule still has her at work', async () => {
  const { id: travail } = cpe.one('horairecode', { code: 'TR', type: 0 })!;
  const { id: vacances } = cpe.one('horairecode', { code: 'VA', type: 1 })!;
  const personne_id = cpe.save('personne', {
    nom: 'Roy',
    prenom: 'Ida',
    personne_type_id: 2,
    statut: 208,
  }).id;
  const plan = (date: string, horairecode_id: number | null) =>
    cpe.save('horaire', { type: 0, personne_id, start_time: `${date}T00:00:00`, horairecode_id });
  plan('2031-07-07', travail);
  plan('2031-07-08', vacances);
  plan('2031-07-10', travail);
  const demande = cpe.save('demande_employe', { personne_id, statut: 1, date: now });
  const dayOf = (date: string) => ({ demande_employe_id: demande.id, date: `${date}T00:00:00` });
  for (const date of ['2031-07-07', '2031-07-08', '2031-07-09'])
    cpe.save('demande_employe_date', dayOf(date));

  await direction.save(['demande_employe', 'Modified', { ...demande, statut: 2 }, { statut: 1 }]);
  const [what, ...days] = cpe.notices;
  assert.match(what!, /Ida Roy est encore au travail/);
  assert.deepEqual(days, ['2031-07-07']);
  await direction.save(['demande_employe_date', 'Added', dayOf('2031-07-10')]);
  assert.deepEqual([...cpe.notices].slice(1), ['2031-07-07', '2031-07-10']);
  await direction.save(['demande_employe', 'Modified', { ...demande, statut: 2, note_cpe: 'Bien' }]);
  assert.equal(cpe.notices.size, 0);
});

test('nothing more is written about a request that was deleted meanwhile', async () => {
  const id = ask(0);
  const say = () =>
    educatrice.save(['demande_employe_conversation', 'Added', { id: -1, demande_employe_id: id, date: now }]);
  await say();
  cpe.save('demande_employe', { id, etat: -1 });
  await assert.rejects(say(), { Message: /supprimée/ });
});

test('of two managers who answer a request, the second is told', async () => {
  const id = ask(0);
  const answer = (statut: number) =>
    direction.save([
      'demande_employe',
      'Modified',
      { ...cpe.one('demande_employe', { id }), statut },
      { statut: 0 },
    ]);
  await answer(2);
  await assert.rejects(answer(3));
  assert.equal(cpe.one('demande_employe', { id })!.statut, 2);
});

test('why somebody can not work is for herself, and for who plans', async () => {
  const colleague = cpe.all('personne', { personne_type_id: 2 }).find(({ id }) => id !== audrey.id)!;
  const notesFor = async (user: typeof direction, personne_id: string) => {
    cpe.save('dispo', { personne_id, start_time: '2026-05-04T00:00:00', type: 1, note: 'Opération' });
    const path = `/breeze/Breeze/dispo?$filter=personne_id eq '${personne_id}'&debut=2026-05-01&fin=2026-05-31`;
    return (await user.get<{ note: string }[]>(path)).map(({ note }) => note);
  };
  assert.deepEqual(await notesFor(educatrice, colleague.id!), []);
  assert.ok((await notesFor(direction, colleague.id!)).includes('Opération'));
  assert.ok((await notesFor(educatrice, audrey.id!)).includes('Opération'));
});

test('an employee does not read what managers note on her request', async () => {
  const id = ask(1);
  cpe.save('demande_employe', { id, note_cpe: 'À voir avec la direction' });
  const notesFor = async (user: typeof direction) => {
    const rows = (await user.get(`/breeze/Breeze/demande_employe?$filter=id eq ${id}`)) as {
      note_cpe: string;
    }[];
    return rows.map(({ note_cpe }) => note_cpe);
  };
  assert.deepEqual(await notesFor(direction), ['À voir avec la direction']);
  assert.deepEqual(await notesFor(educatrice), [null]);
});

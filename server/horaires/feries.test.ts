import assert from 'node:assert/strict';
import { test } from 'node:test';
import { backend, signIn } from '../testing.ts';
import { at, day, monday } from '../time.ts';

const db = backend.databases.cpe;
const direction = await signIn('direction');
const ferie = db.one('horairecode', { description: 'Férié', type: 1 })!.id;

test("a holiday awaits nobody who has her hours; moved, it takes the staff's along, and leaves what was given to single children", async () => {
  const lundi = monday(day(35));
  const [mardi, mercredi] = [day(1, lundi), day(2, lundi)];
  db.remove('ferie', { date_ferie: [lundi, mardi, mercredi] });
  const { id: horaire_periode_id } = db.save('horaire_periode', {
    type: 0,
    date_debut: lundi,
    date_fin_periode: mercredi,
  });
  const hours = { debut: '2000-01-01T08:00:00', fin: '2000-01-01T16:00:00' };
  const closing = db.save('ferie', { date_ferie: lundi, description: 'Patriotes' });
  /** Works on these days of the week, and is paid seven hours for the holiday. */
  const hire = (jours: readonly number[], isWritten = true) => {
    const { id } = db.save('personne', { personne_type_id: 2, statut: 208 });
    const modele = { horaire_periode_id, personne_generate_id: id, cycle_horaire: 7 };
    const { id: horaire_base_id } = db.save('horaire_base', modele);
    for (const jour of jours) db.save('horaire_base_modele', { horaire_base_id, semaine: 1, jour, ...hours });
    const own = { type: 0, personne_id: id, horaire_base_id, horaire_periode_id, horairecode_id: ferie };
    if (isWritten) db.save('horaire', { ...own, start_time: lundi, ...hours, fin: at(lundi, '15:00') });
    return id;
  };
  const unwritten = hire([1], false);
  const asked = async (more: string) =>
    (
      await direction.get<{ personne_id: string }[]>(`/breeze/Breeze/horaire?paramDate=${lundi}${more}`)
    ).filter(({ personne_id }) => personne_id === unwritten);
  assert.equal((await asked(`&type=ft&personneId=${unwritten}`)).length, 1);
  assert.deepEqual(await asked(''), []);

  const [full, part] = [hire([1, 2]), hire([1])];
  // Hours that were submitted ahead say nothing of who comes.
  db.save('presence_ft_approbation', { personne_id: part, date_debut: lundi, date_fin: mercredi });
  const enfant = { type: 0, personne_id: 'enfant', start_time: lundi, horairecode_id: 242 };
  db.save('horaire', enfant);
  const written = () =>
    [full, part, 'enfant'].map((personne_id) =>
      db.all('horaire', { personne_id }).map(({ start_time, fin }) => [start_time, fin?.slice(11, 13)]),
    );
  const move = (date_ferie: string) =>
    direction.save(['ferie', 'Modified', { ...closing, date_ferie }, { date_ferie: lundi }]);

  await move(mardi);
  assert.deepEqual(written(), [[[mardi, '15']], [], [[lundi, undefined]]]);
  await direction.save(['ferie', 'Deleted', { ...closing, date_ferie: mardi }]);
  assert.deepEqual(written(), [[], [], [[lundi, undefined]]]);
});

test('a past holiday that is deleted takes the hours along that nobody has submitted yet', async () => {
  const start_time = day(-40);
  db.remove('ferie', { date_ferie: start_time });
  const closing = db.save('ferie', { date_ferie: start_time });
  const [open, submitted, approved] = [1, 2, 3].map(() => {
    const { id: personne_id } = db.save('personne', { personne_type_id: 2, statut: 208 });
    db.save('horaire', { type: 0, personne_id, start_time, horairecode_id: ferie });
    return personne_id;
  });
  db.save('presence_ft_approbation', { personne_id: submitted, date_debut: day(-42), date_fin: day(-29) });
  db.save('presence_ft', { personne_id: approved, type_ft: 0, start_time });
  await direction.save(['ferie', 'Deleted', closing]);
  const left = [open, submitted, approved].map((personne_id) => db.all('horaire', { personne_id }).length);
  assert.deepEqual(left, [0, 1, 1]);

  // That of last year gets its new date.
  const lastYear = db.save('ferie', { date_ferie: day(-300) });
  const { id } = db.save('horaire', {
    ...{ type: 0, personne_id: open!, horairecode_id: ferie },
    start_time: day(-300),
  });
  await direction.save(['ferie', 'Modified', { ...lastYear, date_ferie: day(65) }]);
  assert.equal(db.one('horaire', { id })?.start_time, day(-300));
});

import assert from 'node:assert/strict';
import { test } from 'node:test';
import { codeJour, droit } from '#domain/entities/codes';
import { optionsInitiales } from '#domain/rules/optionsUsager';
import { backend, hire, signIn } from '../testing.ts';
import { at, day } from '../time.ts';
import type { SavedRow } from '../visitor.ts';

const db = backend.databases.cpe;
const direction = await signIn('direction');
const child = db.one('personne', { personne_type_id: -1, statut: 208 })!.id!;

const save = (...row: SavedRow) => direction.save<{ KeyMappings: { RealValue: number }[] }>(row);

interface Refused {
  readonly EntityErrors: readonly {
    ErrorName: string;
    ErrorMessage: string;
    PropertyName: string;
    Custom: { stored: unknown };
  }[];
}
const conflicts = (saved: Promise<unknown>) =>
  saved.then(
    () => [],
    ({ EntityErrors = [] }: Refused) =>
      EntityErrors.map(({ ErrorName, PropertyName, Custom }) => [ErrorName, PropertyName, Custom.stored]),
  );

test('who saves second gets what the first has written, and saves her choice as a change of it', async () => {
  const id = child;
  const note = () => db.one('personne', { id })!.note;
  db.save('personne', { id, note: 'Allergie aux noix confirmée', ville: 'Lévis' });
  const second = { id, note: 'Dort avec son doudou' };
  const refused = await conflicts(save('personne', 'Modified', second, { note: null }));
  assert.deepEqual(refused, [['changed', 'note', 'Allergie aux noix confirmée']]);
  assert.equal(note(), 'Allergie aux noix confirmée');
  await save('personne', 'Modified', second, { note: 'Allergie aux noix confirmée' });
  assert.equal(note(), 'Dort avec son doudou');

  // The same words, or another field, take nothing away.
  await save('personne', 'Modified', second, { note: null });
  await save('personne', 'Modified', { id, ville: 'Québec' }, { ville: 'Lévis' });
});

test('the meal that a colleague has written on a menu is not replaced unasked; the order of the weeks is', async () => {
  const { id } = db.save('source_detail_calendrier', { semaine: 2, mardi: 'Chili sans noix' });
  const second = { id, mardi: 'Pâté chinois', semaine: 3 };
  assert.deepEqual(
    await conflicts(save('source_detail_calendrier', 'Modified', second, { mardi: 'Chili', semaine: 1 })),
    [['changed', 'mardi', 'Chili sans noix']],
  );
});

test('a text that somebody else has taken out is not called "null"', async () => {
  db.save('personne', { id: child, note: null });
  const saved = save('personne', 'Modified', { id: child, note: 'Dort bien' }, { note: 'Dort peu' });
  await assert.rejects(saved, ({ EntityErrors: [error] }: Refused) => {
    assert.match(error!.ErrorMessage, /a effacé ce texte entre-temps.*« Dort bien »/);
    return true;
  });
});

test('of a punch, the last save holds', async () => {
  const [before, first, last] = ['07:45', '08:00', '08:15'].map((time) => at(day(), time));
  const { id } = db.save('presence_debuts', { personne_id: child, date: day(), debut: first });
  await save('presence_debuts', 'Modified', { id, debut: last }, { debut: before });
  assert.equal(db.one('presence_debuts', { id })!.debut, last);
});

test('of two who change the code of a planned shift, the second is told; a child who has come is there', async () => {
  const { vacances, absence, maladie, presence } = codeJour;
  const { id } = db.save('horaire', { personne_id: child, start_time: day(60), horairecode_id: absence });
  const plan = (horairecode_id: number) =>
    save('horaire', 'Modified', { id, horairecode_id }, { horairecode_id: maladie });
  assert.deepEqual(await conflicts(plan(vacances)), [['changed', 'horairecode_id', absence]]);
  await plan(presence);
  assert.equal(db.one('horaire', { id })!.horairecode_id, presence);
});

test('a second journal of a child and day goes into the first, and only what both have written is asked about', async () => {
  const personne_id = child;
  const first = db.save('journal', { personne_id, date_journal: day(3), note: 'Fièvre à 14 h', humeur: 2 });
  const added = { id: -1, personne_id, date_journal: day(3).replace('00:00:00', '15:30:00'), sommeil: 4 };
  const { KeyMappings } = await save('journal', 'Added', { ...added, humeur: 0 });
  assert.equal(KeyMappings[0]!.RealValue, first.id);
  const refused = await conflicts(save('journal', 'Added', { ...added, note: 'Belle journée' }));
  assert.deepEqual(refused, [['changed', 'note', 'Fièvre à 14 h']]);
  const both = 'Fièvre à 14 h\nBelle journée';
  await save('journal', 'Added', { ...added, note: both }, { note: 'Fièvre à 14 h' });
  const [journal, ...others] = db
    .all('journal', { personne_id })
    .filter((row) => row.date_journal! >= day(3));
  assert.deepEqual([journal?.note, journal?.humeur, journal?.sommeil, others], [both, 2, 4, []]);
});

test('two planners say of one day whether somebody can work: the second sees what the first has said', async () => {
  const { id: personne_id } = db.one('personne', { personne_type_id: 2, statut: 208 })!;
  const [day40, day41] = [day(40), day(41)];
  const said = (type: number, start_time: string) =>
    save('dispo', 'Added', { id: -1, personne_id, start_time, type });
  await said(1, day40);
  assert.deepEqual(await conflicts(said(0, day40)), [['changed', 'type', 1]]);
  await said(1, day40);
  await said(0, day41);
  assert.deepEqual(await conflicts(said(1, day41)), [['changed', 'type', 0]]);
  const rows = db.all('dispo', { personne_id }).filter((row) => row.start_time! >= day40);
  assert.deepEqual(
    rows.map(({ type }) => type),
    [1, 0],
  );
});

test('who has chosen nothing yet arranges her screens on two devices: each adds her choice to the other one', async () => {
  const { id, visitor } = await hire([droit.presences]);
  const choose = (choice: object) =>
    visitor.save(['user_option', 'Added', { id, ...optionsInitiales, ...choice }]);
  await choose({ presence_type_affichage: 'text' });
  await choose({ presence_click_simple: 0 });
  const { presence_type_affichage, presence_click_simple, presence_deplacement } = db.one('user_option', {
    id,
  })!;
  assert.deepEqual([presence_type_affichage, presence_click_simple, presence_deplacement], ['text', 0, 1]);
});

test('an allergen that is gone is given to nobody, and one that was given stays in the list', async () => {
  const allergie = db.save('allergie', { description: 'Fruit de la passion' });
  await save('allergie', 'Deleted', { id: allergie.id });
  const given = { id: -1, personne_id: child, epipen: true };
  await assert.rejects(save('allergie_personne', 'Added', { ...given, allergie_id: allergie.id }), {
    Message: '« Fruit de la passion » a été supprimé entre-temps.',
  });

  const kiwi = db.save('allergie', { description: 'Kiwi' });
  await save('allergie_personne', 'Added', { ...given, allergie_id: kiwi.id });
  await assert.rejects(save('allergie', 'Deleted', { id: kiwi.id }), { Message: /est utilisée/ });
});

test('who records a child whose file is gone is told so, but nobody learns a name by a key', async () => {
  const { id } = db.save('personne', { id: 'partie', prenom: 'Zoé', nom: 'Roy', personne_type_id: -1 });
  db.remove('personne', { id });
  const educatrice = await signIn('educatrice');
  const arrival = { id: -1, personne_id: id, date: day(), debut: day() };
  await assert.rejects(educatrice.save(['presence_debuts', 'Added', arrival]), {
    Message: 'Ce dossier a été supprimé entre-temps.',
  });
});

test('of two managers who make single days of one assignment, the second adds none', async () => {
  const { id } = db.save('horaire_base', { horaire_base_description: 'Congé de maternité' });
  const split = () =>
    direction.save(
      ['horaire_base', 'Deleted', { id }],
      ['horaire', 'Added', { id: -1, start_time: day(40), description: 'Congé de maternité' }],
    );
  await split();
  await assert.rejects(split(), { status: 403 });
  assert.equal(db.all('horaire', { description: 'Congé de maternité' }).length, 1);
});

test('two people each move one end of an agreement: the second is told that nothing is left of it', async () => {
  const { id } = db.save('contrat', { personne_id: child, date_debut: day(1), date_fin: day(60) });
  await save('contrat', 'Modified', { id, date_debut: day(40) }, { date_debut: day(1) });
  const shortened = save('contrat', 'Modified', { id, date_fin: day(20) }, { date_fin: day(60) });
  await assert.rejects(shortened, ({ EntityErrors: [error] }: Refused) => error?.PropertyName === 'date_fin');
  assert.equal(db.one('contrat', { id })!.date_fin, day(60));
});

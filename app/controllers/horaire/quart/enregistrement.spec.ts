import { writeDate, writeTime } from '#kit/fields/write';
import type { Datacontext } from '../../../services/datacontext.ts';
import { startApplication, TestServer } from '../../../services/testing.ts';
import { listesDe } from '../horaires/listes.ts';
import type { QuartModele } from '../horaires/semaine.ts';
import { Carte, champsDe, champsDuModele, liensDe } from './carte.ts';
import { type Contexte, joursAjoutes, joursFeries, saveHoraire } from './enregistrement.ts';
import { nouvelleSerie } from './serie.ts';

let datacontext: Datacontext;
const lundi = new Date('2026-01-05T00:00:00');
const [travail, maladie] = [1, 2];

beforeEach(async () => {
  const server = new TestServer();
  server.rows['horaire_periode'] = [{ id: 1, type: 0, bc_id: 9 }];
  server.rows['horairecode'] = [
    { id: travail, type: 0, remplace: 0 },
    { id: maladie, type: 1, remplace: 1 },
  ];
  server.rows['horaire_base'] = [{ id: 10, horaire_periode_id: 1, personne_generate_id: 'eva' }];
  server.rows['horaire_base_modele'] = [
    {
      id: 20,
      horaire_base_id: 10,
      horairecode_id: travail,
      debut: '2000-01-01T08:00:00',
      fin: '2000-01-01T16:00:00',
      pause_non_remu: 0.5,
      mf_id: 'g',
    },
  ];
  datacontext = await startApplication();
  const { horaire_periode, horairecode, horaire_base, horaire_base_modele } = datacontext;
  await Promise.all([
    horaire_periode.getAllEmploye(),
    horairecode.getAll(),
    horaire_base.getAll(),
    horaire_base_modele.getAll(),
  ]);
});
afterEach(() => vi.unstubAllGlobals());

/** Eva works by her model every day. */
const quartOn = (start_time: Date): QuartModele => ({
  horaire_base: datacontext.horaire_base.getLocalById(10)!,
  horaire: {
    start_time,
    end_time: start_time,
    horaire_base_modele: datacontext.horaire_base_modele.getLocalById(20)!,
  },
});
const cardOf = () => new Carte(lundi, champsDuModele(quartOn(lundi)), { quart: quartOn(lundi) });
const contexte = (): Contexte => ({
  datacontext,
  periodeDu: () => datacontext.horaire_periode.getByIdSync(1)!,
  horairecode_default_id: travail,
  quartsOf: (personneId, date) => (personneId === 'eva' ? [quartOn(date)] : []),
  isClosed: (date) => writeDate(date) === '2026-01-08',
});
const save = (...cartes: readonly Carte[]) => saveHoraire(cartes, contexte());
const rows = () =>
  datacontext.horaire
    .getAllLocalSync({ order: 'start_time' })
    .map((row) => [writeDate(row.start_time!), row.personne_id, row.horairecode_id, row.horaire_base_id]);

test('nobody is planned in a group that has closed, though a child’s file has named it', () => {
  datacontext.milieu_familial.base.receive({ id: 'g', nom: 'Oursons', statut: 208 });
  datacontext.milieu_familial.base.receive({ id: 'v', nom: 'Anciens', statut: 220 });
  expect(listesDe(datacontext).groupes).toEqual([{ value: 'g', text: 'Oursons' }]);
});

test('a day that was only looked at follows its models further', () => {
  const carte = cardOf();
  carte.change({ mf_id: 'autre' });
  carte.change({ mf_id: 'g' });
  save(carte);
  expect(rows()).toEqual([]);
});

test('an absence leaves one shift that waits for somebody, and no second one the next time', () => {
  const carte = cardOf();
  carte.change({ horairecode_id: maladie });
  const absence = save(carte).get(carte)!;
  const [free] = datacontext.horaire.getAllLinkedHoraireLocal(absence.id!);
  expect(free).toMatchObject({ personne_id: null, horairecode_id: travail, pause: 0.5, mf_id: 'g' });
  expect(absence.horaire_base_id).toBe(10);
  const again = new Carte(lundi, champsDe(absence), { horaire: absence });
  again.change({ description: 'Grippe' });
  save(again);
  expect(absence.description).toBe('Grippe');
  expect(rows()).toHaveLength(2);
  // She comes after all.
  const back = new Carte(lundi, champsDe(absence), { horaire: absence });
  back.change({ horairecode_id: travail });
  save(back);
  expect(rows()).toEqual([['2026-01-05', 'eva', travail, 10]]);
});

test('an absence of several days takes the place of the shifts that the model gives', () => {
  const carte = cardOf();
  carte.change({ horairecode_id: maladie });
  carte.serie.set({ ...nouvelleSerie(new Date('2026-01-06T00:00:00')), lundi: false });
  save(carte);
  expect(rows()).toEqual([
    ['2026-01-06', 'eva', maladie, 10],
    ['2026-01-06', null, travail, null],
  ]);
});

const hours = (row: { debut: Date | null; fin: Date | null }) => [writeTime(row.debut), writeTime(row.fin)];

const plan = (day: string, horairecode_id: number) =>
  Object.assign(
    datacontext.horaires.create({
      periode: datacontext.horaire_periode.getByIdSync(1)!,
      day: new Date(`${day}T00:00:00`),
      debut: new Date('2000-01-01T10:00:00'),
      fin: new Date('2000-01-01T14:00:00'),
      installation_id: null,
      horairecode_id,
    }),
    { personne_id: 'eva' },
  );

test('an absence of several days takes over what is planned already, and leaves other absences alone', () => {
  plan('2026-01-06', travail);
  plan('2026-01-07', maladie);
  const carte = cardOf();
  carte.change({ horairecode_id: maladie });
  // Its last day is a holiday.
  carte.serie.set(nouvelleSerie(new Date('2026-01-08T00:00:00')));
  save(carte);
  expect(rows()).toEqual([
    ['2026-01-05', 'eva', maladie, 10],
    ['2026-01-05', null, travail, null],
    ['2026-01-06', 'eva', maladie, null],
    ['2026-01-06', null, travail, null],
    ['2026-01-07', 'eva', maladie, null],
  ]);
});

test('a vacation is as long as the shift of each day, and leaves its place to others', () => {
  Object.assign(plan('2026-01-06', travail), { mf_id: 'autre', description: 'Sortie' });
  const carte = cardOf();
  carte.change({ horairecode_id: maladie, description: 'Chalet' });
  carte.serie.set({ ...nouvelleSerie(new Date('2026-01-06T00:00:00')), lundi: false });
  save(carte);
  const all = datacontext.horaire.getAllLocalSync({ order: 'personne_id desc' });
  expect(all.map((row) => [row.horairecode_id, ...hours(row), row.mf_id, row.description])).toEqual([
    [maladie, '10:00', '14:00', 'autre', 'Sortie'],
    [travail, '10:00', '14:00', 'autre', null],
  ]);
});

test('a vacation over a day on which she is away for some hours already takes the others', () => {
  const at = (time: string) => new Date(`2000-01-01T${time}:00`);
  for (const [debut, fin, code] of [
    ['08:00', '10:00', travail],
    ['10:00', '12:00', maladie],
    ['12:00', '16:00', travail],
  ] as const)
    Object.assign(plan('2026-01-06', code), { debut: at(debut), fin: at(fin) });
  const carte = cardOf();
  carte.change({ horairecode_id: maladie });
  carte.serie.set({ ...nouvelleSerie(new Date('2026-01-06T00:00:00')), lundi: false });
  save(carte);
  const hers = datacontext.horaire.getAllLocalSync({ predicate: { personne_id: 'eva' }, order: 'debut' });
  expect(hers.map((row) => [row.horairecode_id, ...hours(row)])).toEqual([
    [maladie, '08:00', '10:00'],
    [maladie, '10:00', '12:00'],
    [maladie, '12:00', '16:00'],
  ]);
});

test('who was to replace somebody, and is taken off the schedule, leaves the shift that waits for another one', () => {
  const [absence, remplacante, libre] = [maladie, maladie, travail].map((code) => plan('2026-01-05', code));
  Object.assign(remplacante!, { personne_id: 'ada', horaire_id: absence!.id });
  Object.assign(libre!, { personne_id: null, horaire_id: remplacante!.id });
  const carte = new Carte(lundi, champsDe(remplacante!), { horaire: remplacante! });
  carte.deleted.set(true);
  save(carte);
  expect(datacontext.horaire.getRemplacements(absence!.id!)).toEqual([libre]);
});

test('an absence that is entered on an empty day takes both shifts of a later one, each at its hours', () => {
  const at = (time: string) => new Date(`2000-01-01T${time}:00`);
  Object.assign(plan('2026-01-06', travail), { debut: at('17:00'), fin: at('19:00') });
  const carte = new Carte(lundi, { ...champsDuModele(quartOn(lundi)), fin: at('20:00') });
  carte.change({ horairecode_id: maladie });
  carte.serie.set({ ...nouvelleSerie(new Date('2026-01-06T00:00:00')), lundi: false });
  save(carte);
  const all = datacontext.horaire.getAllLocalSync({ order: 'personne_id desc, debut' });
  expect(all.map((row) => [row.personne_id, row.horairecode_id, ...hours(row)])).toEqual([
    ['eva', maladie, '08:00', '16:00'],
    ['eva', maladie, '17:00', '19:00'],
    [null, travail, '08:00', '16:00'],
    [null, travail, '17:00', '19:00'],
  ]);
});

test('half an hour away on several days takes no break along that is as long', () => {
  const carte = new Carte(lundi, { ...champsDuModele(quartOn(lundi)), pause: null });
  carte.change({ horairecode_id: maladie, fin: new Date('2000-01-01T08:30:00') });
  carte.serie.set({ ...nouvelleSerie(new Date('2026-01-06T00:00:00')), lundi: false });
  save(carte);
  expect(datacontext.horaire.getAllLocalSync().map((row) => [...hours(row), row.pause])).toEqual([
    ['08:00', '08:30', null],
    ['08:00', '08:30', null],
  ]);
});

test('who replaces somebody without a noted absence makes her absent, once, at the hours that she had', () => {
  // As a new shift is proposed: longer than hers, without a break.
  const proposed = { fin: new Date('2000-01-01T17:00:00'), pause: null, mf_id: null, personne_id: 'ada' };
  const carte = new Carte(lundi, { ...champsDuModele(quartOn(lundi)), ...proposed });
  carte.changeRemplacementDe('eva', []);
  carte.horairecode_raison_id.set(maladie);
  const row = save(carte).get(carte)!;
  expect(row.horaire_remplacement_de).toMatchObject({
    personne_id: 'eva',
    horairecode_id: maladie,
    horaire_base_id: 10,
    fin: new Date('2000-01-01T16:00:00'),
    pause: 0.5,
    mf_id: 'g',
  });
  expect(rows()).toHaveLength(2);
});

test('who replaces somebody at other hours takes over the whole shift of hers', () => {
  const soir = { debut: new Date('2000-01-01T17:00:00'), fin: new Date('2000-01-01T20:00:00') };
  const carte = new Carte(lundi, { ...champsDuModele(quartOn(lundi)), ...soir, personne_id: 'ada' });
  carte.changeRemplacementDe('eva', []);
  carte.horairecode_raison_id.set(maladie);
  const row = save(carte).get(carte)!;
  expect(writeTime(row.horaire_remplacement_de!.debut)).toBe('08:00');
  expect(rows()).toHaveLength(2);
});

test('a further shift stands beside what she has, also on later days; a changed one takes the place of itself', () => {
  plan('2026-01-06', travail);
  const further = new Carte(lundi, {
    ...champsDuModele(quartOn(lundi)),
    debut: new Date('2000-01-01T13:00:00'),
  });
  further.serie.set(nouvelleSerie(new Date('2026-01-06T00:00:00')));
  save(further);
  expect(rows()).toEqual([
    ['2026-01-05', 'eva', travail, null],
    ['2026-01-06', 'eva', travail, null],
    ['2026-01-06', 'eva', travail, null],
  ]);
  // Moved to hours at which she doesn't work by her model.
  const lundiSuivant = new Date('2026-01-12T00:00:00');
  const moved = new Carte(lundiSuivant, champsDuModele(quartOn(lundiSuivant)), {
    quart: quartOn(lundiSuivant),
  });
  moved.change({ debut: new Date('2000-01-01T16:00:00'), fin: new Date('2000-01-01T20:00:00') });
  moved.serie.set(nouvelleSerie(new Date('2026-01-13T00:00:00')));
  save(moved);
  expect(rows().slice(3)).toEqual([
    ['2026-01-12', 'eva', travail, 10],
    ['2026-01-13', 'eva', travail, 10],
  ]);
});

test('a further shift is added on each day, holidays too; an absence is none, and leaves holidays alone', () => {
  const carte = new Carte(lundi, champsDuModele(quartOn(lundi)));
  carte.serie.set({ ...nouvelleSerie(new Date('2026-01-09T00:00:00')), lundi: false, mardi: false });
  const days = () =>
    [joursAjoutes, joursFeries].map((of) => of(carte, contexte()).map((date) => date.getDate()));
  expect(days()).toEqual([[7, 8, 9], []]);
  carte.change({ horairecode_id: maladie });
  expect(days()).toEqual([[], [8]]);
  // A shift that waits for somebody is new to whoever gets it.
  const libre = Object.assign(plan('2026-01-06', travail), { personne_id: null });
  const given = new Carte(lundi, champsDe(libre), { horaire: libre });
  expect(joursAjoutes(given, contexte())).toEqual([]);
  given.change({ personne_id: 'eva' });
  expect(joursAjoutes(given, contexte())).toEqual([lundi]);
});

test('whom somebody replaces for some hours works the others, with one break a day', () => {
  const [debut, fin] = ['09:00', '12:00'].map((time) => new Date(`2000-01-01T${time}:00`));
  const carte = new Carte(lundi, {
    ...champsDuModele(quartOn(lundi)),
    debut: debut!,
    fin: fin!,
    personne_id: 'ada',
  });
  carte.changeRemplacementDe('eva', []);
  carte.horairecode_raison_id.set(maladie);
  const { horaire_id } = save(carte).get(carte)!;
  const hers = datacontext.horaire.getAllLocalSync({ predicate: { personne_id: 'eva' }, order: 'debut' });
  expect(
    hers.map((row) => [writeTime(row.debut), row.horairecode_id, row.pause, row.id === horaire_id]),
  ).toEqual([
    ['08:00', travail, null, false],
    ['09:00', maladie, null, true],
    ['12:00', travail, 0.5, false],
  ]);
  expect(hers.map((row) => [writeTime(row.fin), row.horaire_base_id])).toEqual([
    ['09:00', 10],
    ['12:00', 10],
    ['16:00', 10],
  ]);
  // Taken back, she has the whole shift of her model again.
  const absence = hers[1]!;
  const back = new Carte(lundi, champsDe(absence), { horaire: absence });
  back.deleted.set(true);
  save(back);
  expect(rows()).toEqual([['2026-01-05', 'ada', travail, null]]);
});

test('who replaces somebody on several days fills each of her absences that nobody has filled', () => {
  const [first, second, filled, begun] = ['05', '06', '07', '09'].map((day) =>
    plan(`2026-01-${day}`, maladie),
  );
  Object.assign(plan('2026-01-07', travail), { personne_id: 'bea', horaire_id: filled!.id });
  const matin = { fin: begun!.debut, debut: new Date('2000-01-01T08:00:00') };
  Object.assign(plan('2026-01-09', travail), { personne_id: 'bea', horaire_id: begun!.id, ...matin });
  const carte = new Carte(lundi, { ...champsDuModele(quartOn(lundi)), personne_id: 'ada' });
  carte.changeRemplacementDe('eva', [first!]);
  carte.addHoraireId(first!);
  carte.serie.set(nouvelleSerie(new Date('2026-01-09T00:00:00')));
  save(carte);
  const hers = datacontext.horaire.getAllLocalSync({
    predicate: { personne_id: 'ada' },
    order: 'start_time',
  });
  expect(hers.map(({ horaire_id }) => horaire_id)).toEqual([first!.id, second!.id, null, begun!.id]);
});

test('who replaces somebody on several days fills all of her shifts, and none on a holiday', () => {
  const at = (time: string) => new Date(`2000-01-01T${time}:00`);
  const soir = { debut: at('17:00'), fin: at('19:00') };
  Object.assign(plan('2026-01-07', travail), soir);
  const mercredi = new Date('2026-01-07T00:00:00');
  const carte = new Carte(mercredi, {
    ...champsDuModele(quartOn(mercredi)),
    personne_id: 'ada',
    fin: at('19:00'),
  });
  carte.changeRemplacementDe('eva', []);
  carte.horairecode_raison_id.set(maladie);
  carte.serie.set(nouvelleSerie(new Date('2026-01-09T00:00:00')));
  save(carte);
  const hers = datacontext.horaire.getAllLocalSync({
    predicate: { personne_id: 'ada' },
    order: 'start_time, debut',
  });
  expect(
    hers.map((row) => [row.start_time!.getDate(), ...hours(row), ...hours(row.horaire_remplacement_de!)]),
  ).toEqual([
    [7, '08:00', '17:00', '08:00', '16:00'],
    [7, '17:00', '19:00', '17:00', '19:00'],
    [9, '08:00', '19:00', '08:00', '16:00'],
  ]);
  expect(rows().filter(([, , code]) => code === maladie)).toHaveLength(3);
});

test('of an absence that others fill in part, the hours that are left are offered', () => {
  const absence = plan('2026-01-05', maladie);
  const link = (personne_id: string | null, fin: string) =>
    Object.assign(plan('2026-01-05', travail), {
      personne_id,
      horaire_id: absence.id,
      fin: new Date(`2000-01-01T${fin}:00`),
    });
  const offered = () =>
    liensDe([absence], (id) => datacontext.horaire.getRemplacements(id)).map(({ id, fin }) => [
      id,
      writeTime(fin),
    ]);
  expect(offered()).toEqual([[absence.id, '14:00']]);
  link('ada', '12:00');
  const reste = link(null, '13:00');
  expect(offered()).toEqual([[absence.id, '13:00']]);
  reste.personne_id = 'bea';
  expect(offered()).toEqual([]);
});

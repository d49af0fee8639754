import assert from 'node:assert/strict';
import test from 'node:test';
import { codeJour } from '#domain/entities/codes';
import { weekdays } from '#domain/rules/cycle';
import type { SemaineEnfant } from '#domain/rules/semaineEnfant';
import { periodeCourante } from '../presences/periodesEcole.ts';
import { backend, signIn } from '../testing.ts';
import { at, day, monday, now } from '../time.ts';
import { statistics } from './statistiquesDuJour.ts';

interface Presents {
  installation_id: number;
  values: { category: string; value: number }[];
}

test('an arrival moves a child from the awaited to the present ones of its installation', async () => {
  const db = backend.databases.cpe;
  const lea = db.one('personne', { prenom: 'Léa', nom: 'Tremblay' })!;
  const figures = () => {
    const rows = statistics(db)['dashboard_enfants_presents'] as Presents[];
    const { values } = rows.find((row) => row.installation_id === lea.installation_id)!;
    return Object.fromEntries(values.map(({ category, value }) => [category.split(' : ')[0], value]));
  };
  const before = figures();
  const { id: personne_id, installation_id } = lea;
  db.save('presence_debuts', { personne_id, installation_id, date: day(), debut: now() });
  assert.deepEqual(
    [figures()['Présents'], figures()['Attendus'] ?? 0],
    [(before['Présents'] ?? 0) + 1, before['Attendus']! - 1],
  );
});

test('a replacement is there, and one whose parents confirm her is awaited', () => {
  const db = backend.databases.cpe;
  const { id: installation_id } = db.save('installation', { statut: 208 });
  const recorded = (values: object) => {
    const personne_id = db.save('personne', { personne_type_id: -1, statut: 208, installation_id }).id;
    db.save('enfant', { personne_id, id: 1 });
    db.save('presence_histo', { personne_id, installation_id, start_time: now(), ...values });
  };
  recorded({ statut: 0, horairecode_id: codeJour.remplacement });
  recorded({ statut: 2, horairecode_id: codeJour.confirme });
  recorded({ statut: 2, horairecode_id: codeJour.maladie });
  const rows = statistics(db)['dashboard_enfants_presents'] as Presents[];
  const { values } = rows.find((row) => row.installation_id === installation_id)!;
  assert.deepEqual(
    values.map(({ category }) => category),
    ['Présents : 1', 'Absents : 1'],
  );
});

test('a school counts the period of now: who went to class in the morning is awaited again', () => {
  const db = backend.databases.ecole;
  const { id: installation_id } = db.save('installation', { statut: 208 });
  const personne_id = db.save('personne', { personne_type_id: -1, statut: 208, installation_id }).id;
  db.save('enfant', { personne_id, id: 1 });
  const contrat_id = db.save('contrat', {
    personne_id,
    installation_id,
    date_debut: day(),
    periodicite: 1,
  }).id;
  const everyDay = Object.fromEntries(weekdays.map((jour) => [jour, 1]));
  const current = periodeCourante(db.all('service'))!.id;
  const other = db.all('service').find(({ id, heure_debut }) => id !== current && heure_debut)!.id;
  for (const service_id of [current, other])
    db.save('contrat_detail', { contrat_id, semaine: 1, service_id, ...everyDay });
  const left = {
    personne_id,
    installation_id,
    service_id: other,
    statut: 0,
    horairecode_id: codeJour.presence,
  };
  db.save('presence_histo', { ...left, start_time: day(), end_time: now() });
  const shown = () => {
    const rows = statistics(db)['dashboard_enfants_presents'] as Presents[];
    return rows
      .find((row) => row.installation_id === installation_id)!
      .values.map(({ category }) => category);
  };
  assert.deepEqual(shown(), ['Attendus : 1']);
  // Special days have a period without hours.
  const special = db.all('service').find(({ heure_debut }) => !heure_debut)!.id;
  db.save('presence_histo', { ...left, service_id: special, start_time: now() });
  assert.deepEqual(shown(), ['Présents : 1'], 'she is there all day');
});

test('a child whose file names no age group yet takes an educator too', () => {
  const db = backend.databases.cpe;
  const [children] = [...Map.groupBy(db.all('enfant'), ({ groupe_age }) => groupe_age).values()];
  const required = () => {
    const rows = statistics(db)['dashboard_educatrice_requises'] as { educatrice_requise: number }[];
    return rows.reduce((sum, row) => sum + row.educatrice_requise, 0);
  };
  for (const { personne_id } of children!.slice(0, 3)) {
    const { installation_id } = db.one('personne', { id: personne_id })!;
    db.save('presence_debuts', { personne_id, installation_id, date: day(), debut: now() });
  }
  const before = required();
  for (const { personne_id } of children!) db.save('enfant', { personne_id, groupe_age: null });
  assert.ok(before > 0 && required() >= before);
});

test('a child who spends the day in another installation is awaited in none', () => {
  const db = backend.databases.cpe;
  const [ici, ailleurs] = [
    db.save('installation', { statut: 208 }).id!,
    db.save('installation', { statut: 208 }).id!,
  ];
  const child = { personne_type_id: -1, statut: 208, installation_id: ici } as const;
  const [here, away] = ['Ana', 'Zoé'].map((prenom) => db.save('personne', { ...child, prenom }).id!);
  for (const personne_id of [here, away]) {
    db.save('enfant', { personne_id });
    // Planned beside the agreements, as also on a day without any.
    db.save('horaire', { personne_id, type: 0, start_time: day(), horairecode_id: codeJour.remplacement });
  }
  const shown = () => {
    const rows = statistics(db)['dashboard_enfants_presents'] as Presents[];
    return [ici, ailleurs].map((id) =>
      rows.find((row) => row.installation_id === id)!.values.map(({ category }) => category),
    );
  };
  const before = shown();
  db.save('presence_debuts', { personne_id: away, installation_id: ailleurs, date: day(), debut: now() });
  const isOpen = !db.one('ferie', { date_ferie: day() });
  assert.deepEqual(before, [isOpen ? ['Attendus : 2'] : [], []]);
  assert.deepEqual(shown(), [isOpen ? ['Attendus : 1'] : [], ['Présents : 1']]);
});

test('the children of a new house take educators before anybody has entered its places', () => {
  const required = (client: 'cpe' | 'bureau') => {
    const db = backend.databases[client];
    const { id: installation_id } = db.save('installation', { statut: 208 });
    const personne_id = db.save('personne', { personne_type_id: -1, statut: 208, installation_id }).id;
    db.save('enfant', { personne_id });
    db.save('presence_histo', {
      personne_id,
      installation_id,
      start_time: now(),
      statut: 0,
      horairecode_id: codeJour.presence,
    });
    const rows = statistics(db)['dashboard_educatrice_requises'] as {
      installation_id: number;
      educatrice_requise: number;
    }[];
    return rows.find((row) => row.installation_id === installation_id)!.educatrice_requise;
  };
  assert.deepEqual([required('cpe'), required('bureau')], [1, 0]);
});

interface Semaine {
  installation_id: number;
  value: { name: string; data: number[] }[];
}

test('the week counts children, not stays, and each where her agreement sends her that day', async () => {
  const db = backend.databases.cpe;
  const place = { statut: 208, heure_fermeture: 'PT18H' };
  const [ici, ailleurs] = [db.save('installation', place).id!, db.save('installation', place).id!];
  const personne_id = db.save('personne', {
    personne_type_id: -1,
    statut: 208,
    nom: 'Midi',
    installation_id: ici,
  }).id!;
  db.save('enfant', { personne_id });
  const contrat = { personne_id, installation_id: ici, date_debut: day(-30), periodicite: 1 };
  const contrat_id = db.save('contrat', contrat).id;
  db.save('contrat_detail', { contrat_id, semaine: 1, lundi: 1 });
  db.save('contrat_detail', { contrat_id, semaine: 1, mardi: 1, installation_id: ailleurs });
  const sejour = (jour: number, debut: string, fin: string) => {
    const date = day(jour, monday());
    const row = { personne_id, installation_id: ici, statut: 0, horairecode_id: codeJour.presence };
    db.save('presence_histo', { ...row, start_time: at(date, debut), end_time: at(date, fin) });
  };
  // 10 h 01 in all, and 10 h to the nearest minute.
  sejour(0, '07:00:00', '12:00:00');
  sejour(0, '12:30:00', '17:31:00');
  sejour(1, '08:00:30', '18:00:59');

  const semaine = (name: string, id: number) => {
    const row = (statistics(db)[name] as Semaine[]).find(({ installation_id }) => installation_id === id)!;
    return Object.fromEntries(row.value.map(({ name, data }) => [name, data]));
  };
  assert.deepEqual(semaine('dashboard_10h', ici), { '+10h': [1, 0, 0, 0, 0], '+fermeture': [0, 0, 0, 0, 0] });
  const prevus = [ici, ailleurs].map((id) => semaine('dashboard_enfants_occupation', id)['Occup.']!);
  const closed = new Set(db.all('ferie').map(({ date_ferie }) => date_ferie));
  const [lundi, mardi] = [0, 1].map((jour) => (closed.has(day(jour, monday())) ? 0 : 1));
  assert.deepEqual(prevus, [
    [lundi, 0, 0, 0, 0],
    [0, mardi, 0, 0, 0],
  ]);

  // Of two who replace somebody, one is away herself.
  const remplacement = { type: 0, installation_id: ici, start_time: monday(), horaire_id: 1 };
  for (const type of [0, 1])
    db.save('horaire', { ...remplacement, horairecode_id: db.save('horairecode', { type }).id });
  assert.deepEqual(semaine('dashboard_remplacement', ici), { Remplacement: [1, 0, 0, 0, 0] });

  const week = { paramDateDebut: monday(), paramDateFin: day(6, monday()), installationId: ici };
  const direction = await signIn('direction');
  const { list } = await direction.post<{ list: SemaineEnfant[] }>(
    '/api/presence/summary_presence_histo_enfant',
    { ...week, personneIds: [personne_id] },
  );
  assert.deepEqual([list[0]!.total10h, list[0]!.totalApresFermeture], [1, 0]);
});

import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Row } from '#domain/entities/index';
import { weekdays } from '#domain/rules/cycle';
import { backend, signIn } from '../testing.ts';
import { day, now } from '../time.ts';

const parent = await signIn('parent');

const ask = <T>(query: string) => parent.get<T[]>(`/breeze/Breeze/${query}`);

test('a parent sees her own family alone, by whatever road', async () => {
  const persons = await ask<Row<'personne'>>('personne');
  assert.ok(persons.length > 1 && persons.length < 8);
  const own = new Set(persons.map(({ id }) => id));
  for (const type of [
    'presence_histo?start=2020-01-01&end=2030-01-01',
    'contrat_detail',
    'documents',
    'allergie_personne',
  ]) {
    const rows = await ask<{ personne_id?: string }>(type);
    assert.ok(
      rows.every(({ personne_id }) => !personne_id || own.has(personne_id)),
      type,
    );
  }
  const groups = await ask<{ personne: { $id?: string; id?: string }[] }>('milieu_familial?$expand=personne');
  assert.ok(groups.length > 5);
  assert.ok(groups.flatMap(({ personne }) => personne).every(({ id }) => !id || own.has(id)));

  const stranger = backend.databases.cpe
    .all('personne', { personne_type_id: -1 })
    .find(({ id }) => !own.has(id))!;
  const { cpe } = backend.databases;
  const logo = cpe.save('documents', { personne_id: '-1', categorie_id: -300 });
  assert.equal((await ask('documents?logo=true')).length, 1);
  await assert.rejects(parent.save(['documents', 'Modified', { id: logo.id, file: 'x' }]));
  for (const type of ['groupe_contact_membre', 'rapport_visite_resultat_detail']) {
    assert.deepEqual(await ask(type), [], type);
  }
  const guess = encodeURIComponent(`personne/any(x: x/id eq '${stranger.id}')`);
  assert.deepEqual(await ask(`milieu_familial?$filter=${guess}`), []);
  const document = backend.databases.cpe.save('enfant_document', { personne_id: stranger.id });
  for (const call of [
    `Photo/getPhotoPerson?id=${stranger.id}`,
    `presence/parents?enfantId=${stranger.id}`,
    `Account/SimpleDocInfo?doc_entry_id=${document.id}`,
    'accueil/alertes',
  ]) {
    await assert.rejects(parent.get(`/api/${call}`), { status: 400 }, call);
  }
  await assert.rejects(parent.save(['personne', 'Modified', { id: stranger.id, nom: 'x' }]));
  assert.equal(backend.databases.cpe.one('personne', { id: stranger.id })!.nom, stranger.nom);
});

test('a family does not grow by what a parent saves', async () => {
  const { cpe } = backend.databases;
  const { personneId } = await parent.get<{ personneId: string }>('/api/Account/userOption');
  const family = await ask<Row<'personne'>>('personne');
  const child = family.find(({ personne_type_id }) => personne_type_id === -1)!.id;
  const stranger = cpe
    .all('personne', { personne_type_id: -1 })
    .find(({ id }) => !family.some((own) => own.id === id))!.id;
  const [tie] = cpe.all('personne_lien', { personne_id: child });
  const usager = 'parent@demo.example';
  for (const [what, ...rows] of [
    ['a sister', ['personne_lien', 'Added', { id: -1, personne_id: child, personne_liee_id: stranger }]],
    [
      'another child',
      ['personne_lien', 'Added', { id: -1, personne_id: stranger, personne_liee_id: personneId }],
    ],
    ['a tie that changes hands', ['personne_lien', 'Modified', { id: tie!.id, personne_liee_id: stranger }]],
    ["her child's address", ['personne', 'Modified', { id: child, usager }]],
    [
      'herself, as somebody else',
      ['personne', 'Deleted', { id: personneId }],
      ['personne', 'Added', { id: personneId, usager, personne_type_id: 3 }],
    ],
  ] as const) {
    await assert.rejects(parent.save(...rows), { status: 403 }, what);
  }
  assert.deepEqual(await ask('personne'), family);
});

test('nobody gives herself a role, or the address that opens one', async () => {
  const { personneId } = await parent.get<{ personneId: string }>('/api/Account/userOption');
  await assert.rejects(
    parent.save(['role_personne', 'Added', { role_id: 1, personne_id: personneId }]),
    /SaveChanges/,
  );
  assert.equal(backend.databases.cpe.all('role_personne', { role_id: 1, personne_id: personneId }).length, 0);
  await assert.rejects(parent.save(['personne', 'Modified', { id: personneId, personne_type_id: 3 }]));

  const educatrice = await signIn('educatrice');
  const direction = backend.databases.cpe.one('personne', { usager: 'direction@demo.example' })!;
  const address = { id: direction.id, email_work: 'educatrice@demo.example' };
  const takeOver = educatrice.save(['personne', 'Modified', address]);
  await assert.rejects(takeOver, { status: 403 });
  const { id } = backend.databases.cpe.one('bc_switch', {})!;
  await assert.rejects(educatrice.save(['bc_switch', 'Modified', { id, show_pickup: true }]), {
    status: 403,
  });
});

test('the provider of a home daycare sees her own home: nothing of the other homes, and nothing that the office keeps about them', async () => {
  const { bureau } = backend.databases;
  const { id: personne_id } = bureau.one('personne', { usager: 'rsg@demo.example' })!;
  for (const role_id of [7, 8]) bureau.save('role_personne', { role_id, personne_id });
  const rsg = await signIn('rsg');
  const { mfId } = await rsg.get<{ mfId: string }>('/api/Account/userOption');
  const ask = <T>(query: string) => rsg.get<T[]>(`/breeze/Breeze/${query}`);

  const persons = await ask<Row<'personne'>>('personne');
  const children = bureau.all('personne', { mf_id: mfId, personne_type_id: -1 });
  assert.ok(children.every(({ id }) => persons.some((one) => one.id === id)));
  const parents = children.flatMap(({ id }) =>
    bureau.all('personne_lien', { personne_id: id }).map(({ personne_liee_id }) => personne_liee_id),
  );
  assert.ok(
    persons.every(({ id, mf_id, note }) => !note && (mf_id === mfId || parents.includes(id))),
    'none of another home',
  );
  for (const type of ['contrat', 'presence_histo?start=2020-01-01&end=2030-01-01', 'enfant', 'documents']) {
    const rows = await ask<{ personne_id: string }>(type);
    assert.ok(rows.length && rows.every((row) => persons.some(({ id }) => id === row.personne_id)), type);
  }
  assert.deepEqual(
    (await ask<Row<'milieu_familial'>>('milieu_familial')).map(({ id }) => id),
    [mfId],
  );
  assert.equal((await ask('suivi_date_rsg')).length, 1);
  const notice = bureau.one('suivi', { suivi_type: 230, sub_type: 12 })!;
  bureau.save('suivi_date', { suivi_id: notice.id, mf_id: mfId, note: 'Plainte' });
  const followUps = await ask<Row<'suivi_date'>>('suivi_date');
  assert.ok(followUps.length && followUps.every(({ suivi_id, note }) => suivi_id !== notice.id && !note));
  for (const type of [
    'puce',
    'rapport_visite_resultat',
    'visitemf',
    'groupe_contact_membre',
    'offline_param_mf',
  ])
    assert.deepEqual(await ask(type), [], type);

  const other = bureau.all('personne', { personne_type_id: -1 }).find(({ mf_id }) => mf_id !== mfId)!;
  const report = bureau.one('documents', { mf_id: mfId, categorie_id: 2 })!;
  for (const call of [
    `Photo/getPhotoPerson?id=${other.id}`,
    `Document/getDocument?id=${report.id}`,
    'accueil/alertes',
    `presence/notification?personneId=${other.id}`,
  ])
    await assert.rejects(rsg.get(`/api/${call}`), { status: 400 }, call);
  assert.deepEqual(
    (await rsg.get<{ id: string }[]>('/api/groupe/get')).map(({ id }) => id),
    [mfId],
  );
  await assert.rejects(rsg.save(['personne', 'Modified', { id: other.id, couleur_photo: 1 }]), {
    status: 403,
  });
});

test('a provider who keeps attendance records her own children, and no others', async () => {
  const { bureau } = backend.databases;
  const { mf_id } = bureau.one('personne', { usager: 'rsg@demo.example' })!;
  const rsg = await signIn('rsg');
  assert.equal((await rsg.get<object[]>('/api/Account/Installations')).length, 1);
  const children = bureau.all('personne', { personne_type_id: -1 });
  const own = children.find((child) => child.mf_id === mf_id)!;
  const other = children.find((child) => child.mf_id !== mf_id)!;
  const arrival = (child: Row<'personne'>) => ({
    ...{ id: -1, personne_id: child.id, installation_id: child.installation_id },
    date: new Date().toISOString(),
    debut: new Date().toISOString(),
  });
  await rsg.save(['presence_debuts', 'Added', arrival(own)]);
  await assert.rejects(rsg.save(['presence_debuts', 'Added', arrival(other)]), { status: 403 });
  // She corrects hours as well, at home.
  const punchOf = ({ id }: Row<'personne'>) =>
    bureau.save('presence_debuts', { personne_id: id, date: day() });
  for (const state of ['Modified', 'Deleted'] as const) {
    await rsg.save(['presence_debuts', state, { id: punchOf(own).id, debut: now() }]);
    const foreign = { id: punchOf(other).id, debut: now() };
    await assert.rejects(rsg.save(['presence_debuts', state, foreign]), { status: 403 });
  }
});

test('a child whom the office brings to another provider for the day is known there, on that day alone', async () => {
  const { bureau } = backend.databases;
  const { mf_id } = bureau.one('personne', { usager: 'rsg@demo.example' })!;
  const moved = bureau.all('personne', { personne_type_id: -1 }).find((child) => child.mf_id !== mf_id)!;
  const rsg = await signIn('rsg');
  const knows = async () => {
    const found = await rsg.get<{ id: string }[]>('/breeze/Breeze/personne?$filter=personne_type_id eq -1');
    return found.some(({ id }) => id === moved.id);
  };
  const lieu = { personne_id: moved.id, mf_id, debut: now() };
  const fetching = rsg.save(['presence_lieu', 'Added', { ...lieu, id: -1, date: day() }]);
  await assert.rejects(fetching, { status: 403 });
  bureau.save('presence_lieu', { ...lieu, date: day(-1) });
  assert.equal(await knows(), false);
  bureau.save('presence_lieu', { ...lieu, date: day() });
  assert.equal(await knows(), true);
});

test('attendance and journal are for the provider who has the child on the day that they are about', async () => {
  const { bureau } = backend.databases;
  const { mf_id } = bureau.one('personne', { usager: 'rsg@demo.example' })!;
  const [inAutumn, onSomeDays] = bureau
    .all('personne', { personne_type_id: -1 })
    .filter(
      (child) => child.mf_id !== mf_id && !bureau.one('presence_lieu', { personne_id: child.id, mf_id }),
    );
  const untilYesterday = bureau.one('personne', { personne_type_id: -1, mf_id })!;
  bureau.remove('ferie', { date_ferie: [day(), day(-1)] });
  const everyDay = { lundi: 1, mardi: 1, mercredi: 1, jeudi: 1, vendredi: 1, samedi: 1, dimanche: 1 };
  const agree = (child: Row<'personne'> | undefined, home: string | null, from: string, until?: string) => {
    const contrat = { personne_id: child!.id, mf_id: home, date_debut: from, date_fin: until ?? null };
    const { id: contrat_id } = bureau.save('contrat', { ...contrat, periodicite: 1 });
    return bureau.save('contrat_detail', { contrat_id, semaine: 1, ...everyDay });
  };
  agree(inAutumn, mf_id, day(120));
  const today = weekdays[new Date().getDay()]!;
  const usual = agree(onSomeDays, onSomeDays!.mf_id, day(-30));
  bureau.save('contrat_detail', { id: usual.id, [today]: 0 });
  bureau.save('contrat_detail', { contrat_id: usual.contrat_id, semaine: 1, mf_id, [today]: 1 });
  bureau.remove('contrat', { personne_id: untilYesterday.id });
  agree(untilYesterday, mf_id, day(-30), day(-1));
  agree(untilYesterday, inAutumn!.mf_id, day());
  bureau.save('personne', { id: untilYesterday.id, mf_id: inAutumn!.mf_id });

  const rsg = await signIn('rsg');
  const known = await rsg.get<Row<'personne'>[]>('/breeze/Breeze/personne');
  for (const [child, isKnown, isHersToday, wasHersYesterday] of [
    [inAutumn!, true, false, false],
    [onSomeDays!, true, true, false],
    [untilYesterday, false, false, true],
  ] as const) {
    assert.equal(
      known.some(({ id }) => id === child.id),
      isKnown,
    );
    for (const [date, isHers] of [
      [day(), isHersToday],
      [day(-1), wasHersYesterday],
    ] as const) {
      const { id: personne_id, installation_id } = child;
      for (const added of [
        ['presence_debuts', 'Added', { id: -1, personne_id, installation_id, date, debut: date }],
        ['journal', 'Added', { id: -1, personne_id, date_journal: date, fait: 1 }],
      ] as const) {
        const saved = rsg.save(added);
        if (isHers) await saved;
        else await assert.rejects(saved, { status: 403, Message: /n'est pas chez vous le/ }, added[0]);
      }
    }
    bureau.save('presence_debuts', { personne_id: child.id, date: day(), debut: day() });
    const seen = await rsg.get<Row<'presence_debuts'>[]>('/breeze/Breeze/presence_debuts');
    assert.equal(
      seen.some(({ personne_id }) => personne_id === child.id),
      isHersToday,
    );
  }
});

import assert from 'node:assert/strict';
import { after, test } from 'node:test';
import { setImmediate } from 'node:timers/promises';
import { createBackend } from '../backend.ts';
import { day } from '../time.ts';
import { signIn } from '../visitor.ts';

const backend = await createBackend();
after(() => backend.close());
const direction = await signIn(backend, 'direction');
const isPdf = (content: Buffer) => content.subarray(0, 5).toString() === '%PDF-';

const enfants = backend.databases.cpe.all('personne', { personne_type_id: -1 }).slice(0, 2);
const month = { personneIds: ['all'], dateDebut: '2026-01-01', dateFin: '2026-01-30' };

for (const [report, params] of Object.entries({
  PresenceGroupe: {},
  Anciennete: {},
  RapportEnfants: { EnfantIds: enfants.map(({ id }) => id) },
  Puces: { EnfantIds: enfants.map(({ id }) => id) },
  horaireEnfant: { startDate: '2026-03-02', endDate: '2026-03-29', groupeId: 'All', enfantIds: [] },
})) {
  test(`${report} is drawn, and its address opens without a token`, async () => {
    const address = await direction.post(`/api/print/${report}`, params);
    const answer = await backend.app.inject(new URL(address).pathname);
    assert.ok(isPdf(answer.rawPayload));
    // Whoever saves it finds it again by its name.
    assert.match(
      String(answer.headers['content-disposition']),
      /^inline; filename\*=UTF-8''[A-Z][\w%]+\.pdf$/,
    );
  });
}

const timesheets = JSON.stringify({
  TypeAffichage: 'Verticale',
  DateDebut: month.dateDebut,
  DateFin: month.dateFin,
  EmployeId: ['all'],
});
for (const [name, paper] of Object.entries({
  'the cards': () => direction.file('/api/enfant/carte', { enfantIds: enfants.map(({ id }) => id) }),
  'the timesheets': () =>
    direction.file(`/api/horaires/getRapportFt?reportParams=${encodeURIComponent(timesheets)}`),
  'the lists': () => direction.post('/api/print/PresenceGroupe', {}),
}))
  test(`others get their answers while ${name} are drawn`, async () => {
    let isDrawn = false;
    const drawn = paper().then(() => (isDrawn = true));
    for (let i = 0; i < 5; i++) {
      await direction.get('/api/version/message');
      await setImmediate();
    }
    assert.ok(!isDrawn);
    await drawn;
  });

test('reports of the month come as files', async () => {
  for (const report of ['CumulatifPourEmploye.trdx', 'RemplacementEmploye.trdx']) {
    const { content } = await direction.file('/api/Reports/', { report, parameters: month });
    assert.ok(isPdf(content));
  }
});

test('an employee reads her own hours of the month, not those of the others', async () => {
  const educatrice = await signIn(backend, 'educatrice');
  const [dateDebut, dateFin] = ['2024-03-04', '2024-03-10'];
  const { cpe } = backend.databases;
  cpe.atomic(() => {
    for (let i = 0; i < 60; i++) {
      const { id } = cpe.save('personne', { nom: `Employée ${i}`, personne_type_id: 2, statut: 208 });
      cpe.save('presence_ft', { personne_id: id, type_ft: 0, statut: 1, start_time: dateDebut });
    }
  });
  const pages = async (visitor: typeof direction) => {
    const parameters = { personneIds: ['all'], dateDebut, dateFin };
    const { content } = await visitor.file('/api/Reports/', {
      report: 'CumulatifPourEmploye.trdx',
      parameters,
    });
    return content.toString('latin1').match(/\/Type \/Page\b/g)!.length;
  };
  assert.equal(await pages(educatrice), 1);
  assert.ok((await pages(direction)) > 1);
});

test('who has left stands neither among the children of the day nor in the order of seniority', async () => {
  const { cpe } = backend.databases;
  const pages = async (report: string) => {
    const answer = await backend.app.inject(
      new URL(await direction.post(`/api/print/${report}`, {})).pathname,
    );
    return answer.rawPayload.toString('latin1').match(/\/Type \/Page\b/g)!.length;
  };
  for (const [report, personne_type_id] of [
    ['PresenceGroupe', -1],
    ['Anciennete', 2],
  ] as const) {
    const before = await pages(report);
    const add = (date_depart: string) => {
      for (let i = 0; i < 60; i++)
        cpe.save('personne', { nom: `Passage ${i}`, personne_type_id, statut: 208, date_depart });
    };
    cpe.atomic(() => add(day(-1)));
    assert.equal(await pages(report), before);
    cpe.atomic(() => add(day()));
    assert.ok((await pages(report)) > before);
  }
});

test('a report is refused to whoever lacks its roles, and an invented address shows nothing', async () => {
  const stranger = backend.databases.cpe.all('personne', { personne_type_id: -1 }).at(-1)!;
  const parent = await signIn(backend, 'parent');
  await assert.rejects(parent.post('/api/print/RapportEnfants', { EnfantIds: [stranger.id] }), {
    status: 400,
  });
  assert.equal((await backend.app.inject('/api/rapports/1')).statusCode, 400);
});

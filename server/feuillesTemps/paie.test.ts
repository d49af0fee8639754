/*
 * Follows approved hours out to the payroll file and to the accounting software, and checks what
 * leaves again after a timesheet has been given back, corrected, cancelled or submitted once more.
 * `employee` makes a fresh person with eight noted hours and runs requests for her day; `payroll`
 * validates and downloads, and `hoursIn` reads the hours back out of the spreadsheet. The usual
 * path is `lock_ft`, `approve_all_ft`, then an export, and `unlock_ft` opens the day again. The
 * tests share one database and one outbox, so what they look at is narrowed to their own
 * employees.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { inflateRawSync } from 'node:zlib';
import type { Row } from '#domain/entities/index';
import { deliver } from '../partenaires/transfertsComptables.ts';
import { backend, signIn } from '../testing.ts';
import { oublierPaye } from './paie.ts';

const db = backend.databases.cpe;
const direction = await signIn('direction');
const educatrice = await signIn('educatrice');
const me = db.one('personne', { usager: 'educatrice@demo.example' })!.id!;
const work = db.one('horairecode', { code: 'TR' })!.id;
const date = '2032-01-05';

/**
 * Both ends take their date from `start_time`, so a row for another day needs only that value:
 * '08:00' becomes 2032-01-05T08:00:00 by default. `values` is spread last and wins over
 * everything, and it has to bring `personne_id`, which has no default.
 */
const hours = (from: string, to: string, values: Partial<Row<'presence_ft'>> = {}) => {
  const { start_time = `${date}T00:00:00` } = values;
  const at = (time: string) => `${start_time!.slice(0, 11)}${time}:00`;
  const place = { installation_id: 100, fonction_id: 1000, horairecode_id: work };
  return { type_ft: 1, statut: 1, start_time, debut: at(from), fin: at(to), ...place, ...values };
};
let employees = 0;
/** Somebody new, who has noted eight hours on that day. */
function employee() {
  const nom = `Paie ${employees++}`;
  const { id } = db.save('personne', { nom, personne_type_id: 2, statut: 208, import_key: nom });
  const own = db.save('presence_ft', hours('08:00', '16:00', { personne_id: id }));
  const days = { employes: [id], paramDateDebut: date, paramDateFin: date };
  /** Gives what the last one answers. */
  const ask = async (...paths: readonly string[]) => {
    let answer: { refus?: { personneId: string; raison: string }[] } = {};
    // One after the other, since each request builds on what the one before has written.
    for (const path of paths) answer = await direction.post(`/api/horaires/${path}`, days);
    return answer;
  };
  // Read anew at each call and whatever the `statut`, so that a test sees the rows as the last
  // request left them, removed ones included.
  const officials = () => db.all('presence_ft', { personne_id: id, type_ft: 0 });
  return { id: id!, own, ask, officials };
}

await direction.post('/api/employeurd/save', { cie_number: '4512' });
await direction.get('/api/employeurd/activate');
interface Validation {
  readonly affectedEmployees: number;
  readonly affectedTransactions: number;
  readonly errorList: readonly { readonly value: string }[];
  readonly lastExport: string | null;
}
const payroll = (...employeeIds: string[]) => {
  const body = { employeeIds, startDate: date, endDate: date };
  return {
    validate: (visitor = direction) => visitor.post<Validation>('/api/employeurd/validateExport', body),
    /** The hours in the file. */
    download: async (visitor = direction) =>
      hoursIn((await visitor.file('/api/employeurd/download', body)).content),
  };
};
/** The last column of the only sheet in a spreadsheet. */
function hoursIn(file: Buffer): number[] {
  // The first place where the name stands is taken for the entry's local header in the ZIP. There
  // the lengths of the name and of the extra field are the two 16-bit numbers just before the
  // name, and the compressed data starts after both. Inflating stops at the end of that stream, so
  // the entries behind it do no harm. This holds only for a sheet that is stored deflated.
  const name = file.indexOf('xl/worksheets/sheet1.xml');
  const [length, more] = [file.readUInt16LE(name - 4), file.readUInt16LE(name - 2)];
  const sheet = inflateRawSync(file.subarray(name + length + more)).toString();
  // Column F has the hours, below zero where payroll takes some back. The first match belongs to
  // the top of the sheet and is no employee's hours, hence the slice.
  return [...sheet.matchAll(/<c r="F\d+"[^>]*><v>(-?[\d.]+)<\/v>/g)]
    .slice(1)
    .map(([, value]) => Number(value));
}

test('a submitted timesheet is closed to its last day, what was removed stays out, and an export can be stopped', async () => {
  const last = '2032-01-06T00:00:00';
  const ofLast = hours('08:00', '16:00', { personne_id: me, start_time: last });
  db.save('presence_ft', hours('08:00', '16:00', { personne_id: me }));
  const own = db.save('presence_ft', ofLast);
  // Removed hours on the last day: no official row may come of them, so two rows are expected
  // below, not three.
  db.save('presence_ft', { ...ofLast, statut: 0 });
  const days = { employes: [me], paramDateDebut: date, paramDateFin: last.slice(0, 10) };
  const ask = (path: string, who = direction) => who.post(`/api/horaires/${path}`, days);
  const states = () =>
    db
      .all('presence_ft', { personne_id: me, type_ft: 0, start_time: [`${date}T00:00:00`, last] })
      .map((row) => [row.statut, row.export]);

  await ask('lock_ft', educatrice);
  await assert.rejects(educatrice.save(['presence_ft', 'Modified', { id: own.id, note_employe: 'Oubli' }]), {
    status: 403,
  });
  await ask('approve_all_ft');
  // Asked twice with no delivery in between, the transfer must still be undone by a single
  // cancellation.
  for (const step of ['transfert_all_ft', 'transfert_all_ft', 'cancel_all_transfert_ft']) await ask(step);
  assert.deepEqual(states(), [
    [1, 0],
    [1, 0],
  ]);
  await ask('transfert_all_ft');
  deliver(db, backend.outbox, 'clé', 'presence_ft');
  await ask('unlock_ft');
  // Only a note changes, nothing that is paid. After the next submission both rows must therefore
  // still count as exported, while the employee's own approval of the row is gone.
  await educatrice.save(['presence_ft', 'Modified', { id: own.id, note_employe: 'Oubli' }]);
  assert.equal(db.one('presence_ft', { id: own.id })!.approuve_employe, false);
  await ask('lock_ft', educatrice);
  assert.deepEqual(states(), [
    [1, 2],
    [1, 2],
  ]);
});

// The expected numbers are the lines of the second file; null means that nothing new is due.
// Changed hours are taken back whole and given again, -8 and 10 for two hours more. A change of
// function does the same though its sum is zero, and an added evening leaves the untouched eight
// hours alone.
for (const [what, change, expected] of [
  ['as it was', () => undefined, null],
  ['with two more hours', (own) => db.save('presence_ft', { id: own.id, fin: `${date}T18:00:00` }), [-8, 10]],
  ['under another function', (own) => db.save('presence_ft', { id: own.id, fonction_id: 1001 }), [-8, 8]],
  ['without these hours', (own) => db.remove('presence_ft', { id: own.id }), [-8]],
  [
    'with an evening',
    ({ personne_id }) => db.save('presence_ft', hours('18:00', '20:00', { personne_id })),
    [2],
  ],
] as const satisfies [string, (own: Row<'presence_ft'>) => unknown, number[] | null][])
  test(`a timesheet that comes back ${what} after its export is paid right, once it is approved`, async () => {
    const { id, own, ask } = employee();
    await ask('lock_ft', 'approve_all_ft');
    assert.deepEqual(await payroll(id).download(), [8]);
    await ask('unlock_ft');
    change(own);
    await ask('lock_ft');
    // A `lastExport` in the answer means that only the file already made is on offer. The changed
    // hours wait until they are approved, and then it turns null.
    assert.ok((await payroll(id).validate()).lastExport, 'nothing leaves before the approval');
    await ask('approve_all_ft');
    assert.equal((await payroll(id).validate()).lastExport === null, expected !== null);
    // With nothing new to send, the download gives the first file again, with its eight hours.
    assert.deepEqual(await payroll(id).download(), expected ?? [8]);
    assert.ok((await payroll(id).validate()).lastExport, 'payroll has all of it');
  });

test('a cancelled export leaves nothing with the accounting software that nobody pays any more', async () => {
  const { id, own, ask, officials } = employee();
  const evening = db.save('presence_ft', hours('18:00', '20:00', { personne_id: id }));
  /** What the software has after all that it got; it knows each row by its key. */
  const sent = async () => {
    // A transfer only puts rows in the outbox; `deliver` then takes them to the partner, whose
    // messages are replayed below.
    await ask('transfert_all_ft');
    deliver(db, backend.outbox, 'clé', 'presence_ft');
    const known = new Map<number | null, string>();
    for (const { content } of backend.outbox.all('partner')) {
      const { rows, removed } = content as Record<'rows' | 'removed', Row<'presence_ft'>[]>;
      for (const row of removed) known.delete(row.id);
      // The `statut` is not looked at here, so hours that are no longer paid disappear only if
      // their id comes among the removed ones.
      for (const row of rows) if (row.personne_id === id) known.set(row.id, row.fin!.slice(11, 13));
    }
    return [...known.values()];
  };
  await ask('lock_ft', 'approve_all_ft');
  assert.deepEqual(await sent(), ['16', '20']);
  await ask('cancel_transfert_ft', 'unlock_ft');
  // The software still has the shift that ends at 16, for a cancellation alone tells it nothing.
  // The next transfer must replace that shift, not put the one that ends at 17 beside it.
  db.save('presence_ft', { id: own.id, fin: `${date}T17:00:00` });
  await ask('lock_ft', 'approve_all_ft');
  assert.deepEqual(await sent(), ['17', '20']);
  await ask('cancel_transfert_ft');
  const late = officials().find(({ fin }) => fin === evening.fin)!;
  // Taken out between the cancellation and the next transfer, when the row no longer counts as
  // exported though the software knows it. The transfer has to name it as removed.
  db.save('presence_ft', { id: late.id, statut: 0 });
  assert.deepEqual(await sent(), ['17']);
});

test("a day that is given back is its employee's again: what the manager had made of it waits for an approval", async () => {
  const { id, ask, officials } = employee();
  await ask('lock_ft');
  // The manager cuts the day to 15, and this is what gets approved and paid. The new submission
  // puts the employee's 16 back in its place, without the approval.
  db.save('presence_ft', { id: officials()[0]!.id, fin: `${date}T15:00:00` });
  await ask('approve_all_ft');
  await payroll(id).download();
  await ask('unlock_ft', 'lock_ft');
  assert.deepEqual(
    officials().map((row) => [row.fin!.slice(11, 13), row.export, row.approuve_cpe]),
    [['16', 5, false]],
  );
});

test('what an employee adds to a day given back reaches payroll, also when she submits it a second time untouched', async () => {
  const { id, ask } = employee();
  await ask('lock_ft', 'approve_all_ft');
  await payroll(id).download();
  await ask('unlock_ft');
  db.save('presence_ft', hours('17:00', '20:00', { personne_id: id }));
  // The second submission finds nothing changed since the first, yet it must not take the added
  // three hours for something payroll already has. Only those three are due, not eleven.
  await ask('lock_ft', 'unlock_ft', 'lock_ft', 'approve_all_ft');
  assert.equal((await payroll(id).validate()).lastExport, null);
  assert.deepEqual(await payroll(id).download(), [3]);
});

test('a day that only the manager has written down stays paid when the timesheet is given back', async () => {
  const { id, own, ask, officials } = employee();
  await ask('lock_ft', 'approve_all_ft');
  // Leaves an official row with no row of the employee behind it, as if the manager had written it
  // herself. Submitting again must not take its absence from her own rows for a removal.
  db.remove('presence_ft', { id: own.id });
  await payroll(id).download();
  await ask('unlock_ft', 'lock_ft');
  assert.deepEqual(
    officials().map((row) => [row.statut, row.export, row.approuve_cpe]),
    [[1, 2, true]],
  );
});

test('hours that change while they leave once more leave again: the software has the old ones', async () => {
  const { own, ask, officials } = employee();
  const send = () => deliver(db, backend.outbox, 'clé', 'presence_ft');
  await ask('lock_ft', 'approve_all_ft', 'transfert_all_ft');
  send();
  // The second transfer is still in the outbox when the timesheet is opened and changed. Its
  // delivery comes after the new submission and must not mark the new hours as sent.
  await ask('transfert_all_ft', 'unlock_ft');
  db.save('presence_ft', { id: own.id, fin: `${date}T18:00:00` });
  await ask('lock_ft');
  send();
  assert.equal(officials()[0]!.export, 5);
});

test("payroll's last file can be fetched again as it was, by whoever knows that it is the same", async () => {
  const [one, two] = [employee(), employee()];
  for (const { ask } of [one, two]) await ask('lock_ft', 'approve_all_ft');
  const both = payroll(one.id, two.id);
  const other = await signIn('direction');
  assert.equal((await both.validate()).affectedTransactions, 2);
  assert.deepEqual(await both.download(), [8, 8]);
  // Downloading again gives the same file: the hours are not sent as new ones and do not vanish.
  assert.deepEqual(await both.download(), [8, 8], 'it never arrived');
  // A device that does not know of the export corrects a day.
  db.save('presence_ft', { id: one.officials()[0]!.id, fin: `${date}T17:00:00` });
  assert.equal(one.officials()[0]!.export, 5);
  oublierPaye(db);
  // A download alone stays with the file last offered, whatever has changed since. Validating
  // again is what takes up the correction, here for one employee of the two: 8 hours back, 9
  // given.
  assert.deepEqual(await both.download(), [8, 8], 'the file that the open dialog offers');
  assert.equal((await both.validate()).affectedEmployees, 1);
  assert.deepEqual(await both.download(), [-8, 9]);
  // Another session that validates after the export is offered the same last file, and can fetch
  // it with the same lines.
  const again = await both.validate(other);
  assert.deepEqual([again.affectedTransactions, again.errorList, !!again.lastExport], [2, [], true]);
  assert.deepEqual(await both.download(other), [-8, 9]);
  assert.match((await payroll().validate()).errorList[0]!.value, /Aucune feuille/);
  await assert.rejects(payroll(one.id).validate(educatrice), { status: 400 });
});

test('approved one by one or all at once: an hour bank that is too full forbids both', async () => {
  const { id: personne_id, ask, officials } = employee();
  await ask('lock_ft');
  // Eight hours of work go into a bank that holds seven, so the approval of the whole period must
  // be refused, with the bank's name in the reason.
  const { id: banque_id } = db.save('banque', { description: 'Projet', minimum: 0, maximum: 7 });
  db.save('banque_calcul', { banque_id, horairecode_id: work, type: 1 });
  db.save('educatrice_banque', { banque_id, personne_id, date_solde: `${date}T00:00:00`, solde: 0 });
  const { refus } = await ask('approve_all_ft');
  assert.deepEqual([refus![0]!.personneId, /Projet/.test(refus![0]!.raison)], [personne_id, true]);
  const approval = { id: officials()[0]!.id, approuve_cpe: true };
  const other = db.save('presence_ft', hours('17:00', '17:30', { personne_id, type_ft: 0 }));
  const noted = { id: other.id, note_cpe: 'Réunion' };
  // The approval is followed by a change that approves nothing. The period is judged at the last
  // approval of the save, not at its last change, so the note behind it must not let the full bank
  // through.
  await assert.rejects(
    direction.save(['presence_ft', 'Modified', approval], ['presence_ft', 'Modified', noted]),
    { status: 403 },
  );
  db.remove('presence_ft', { id: other.id });
  // Eight hours in a bank of eight: reaching the maximum is allowed, only going beyond it is not.
  db.save('banque', { id: banque_id, maximum: 8 });
  await direction.save(['presence_ft', 'Modified', approval]);
  assert.deepEqual((await ask('approve_all_ft')).refus, []);
  // Approved hours that are corrected afterwards are judged anew: payroll would take hours off her.
  const backwards = { id: officials()[0]!.id, fin: `${date}T06:00:00` };
  await assert.rejects(direction.save(['presence_ft', 'Modified', backwards]), { status: 403 });
});

test('payroll keeps what it has, and the same hours of two devices count once', async () => {
  const { id: personne_id, ask, officials } = employee();
  const twin = hours('08:00', '16:00', { personne_id, fonction_id: 1001 });
  // The same clock times under another date and another function are still the same hours, for
  // neither of the two is compared.
  const stored = { ...twin, debut: '2000-01-01T08:00:00', fin: '2000-01-01T16:00:00' };
  await assert.rejects(direction.save(['presence_ft', 'Added', { id: -1, ...stored }]), { status: 403 });
  // Starting at the minute when the other shift ends is no repetition, so this row is accepted.
  await direction.save(['presence_ft', 'Added', { id: -1, ...hours('16:00', '18:00', { personne_id }) }]);
  await ask('lock_ft', 'approve_all_ft');
  await payroll(personne_id).download();
  await assert.rejects(direction.save(['presence_ft', 'Deleted', { id: officials()[0]!.id }]), {
    status: 403,
  });
});

test('an employee who asks for a colleague gets herself', async () => {
  const { id } = employee();
  const query = `personneId=${id}&paramDateDebut=${date}&paramDateFin=${date}`;
  // Her session decides whose summary comes back, not the `personneId` in the query.
  const seen = await educatrice.get<{ personneId: string }[]>(`/api/horaires/summary_ft?${query}`);
  assert.deepEqual(
    seen.map(({ personneId }) => personneId),
    [me],
  );
});

test('payroll adds its lines up to the hours of the timesheet', async () => {
  const { id, own, ask } = employee();
  // Three times 20 minutes more: 9 hours.
  for (const [from, to] of [
    ['16:10', '16:30'],
    ['17:10', '17:30'],
    ['18:10', '18:30'],
  ] as const)
    db.save('presence_ft', hours(from, to, { personne_id: own.personne_id }));
  await ask('lock_ft', 'approve_all_ft');
  // Twenty minutes are a third of an hour. Three lines rounded on their own to 0.33 would make
  // 8.99 with the first eight hours, so the rounding has to be evened out between the lines.
  const sum = (await payroll(id).download()).reduce((all, one) => all + one, 0);
  assert.equal(sum.toFixed(2), '9.00');
});

import assert from 'node:assert/strict';
import { test } from 'node:test';
import { inflateRawSync } from 'node:zlib';
import { backend, signIn } from '../testing.ts';

const { cpe } = backend.databases;
const direction = await signIn('direction');

test('a changed child leaves for the linked application, which refuses a file without a birth date', async () => {
  const lea = cpe.one('personne', { prenom: 'Léa', nom: 'Tremblay' })!;
  const log = () =>
    direction.get<{ id: number; nom: string; statut: string; error: boolean }[]>('/api/sdi/sdi?id=2');
  const parcels = () =>
    backend.outbox.all('partner').filter(({ recipient }) => recipient === 'Norvise').length;
  const before = parcels();
  cpe.save('personne', { id: lea.id, note: 'Aime les chats' });
  const [sent] = await log();
  assert.deepEqual([sent!.nom, sent!.error, parcels() - before], ['Tremblay Léa', false, 1]);
  assert.match(await direction.get<string>(`/api/sdi/data?id=${sent!.id}`), /"prenom":"Léa"/);

  cpe.save('personne', { id: lea.id, date_naissance: null });
  const [refused] = await log();
  assert.deepEqual([refused!.statut, parcels() - before], ['Refusé', 1]);
  assert.match(await direction.get(`/api/sdi/status?id=${refused!.id}&destId=2`), /naissance/);

  await direction.get('/api/sdi/deactivate?type=norvise');
  cpe.save('personne', { id: lea.id, date_naissance: lea.date_naissance });
  assert.equal((await log())[0]!.id, refused!.id);
  assert.deepEqual(await direction.get('/api/sdi/destinations'), []);
});

test('approved timesheets leave as a spreadsheet and count as exported', async () => {
  const rows = cpe.all('presence_ft', { type_ft: 0, statut: 1, approuve_cpe: true, export: 0 });
  const [row] = rows;
  const ofPeriod = {
    employeeIds: [row!.personne_id!],
    startDate: row!.start_time!.slice(0, 10),
    endDate: row!.start_time!.slice(0, 10),
  };
  const validate = (body: object = ofPeriod) =>
    direction.post<{ affectedEmployees: number; errorList: { value: string }[] }>(
      '/api/employeurd/validateExport',
      body,
    );
  assert.equal((await validate()).affectedEmployees, 1);
  assert.match((await validate({ ...ofPeriod, employeeIds: [] })).errorList[0]!.value, /Aucune feuille/);

  const download = () => direction.file('/api/employeurd/download', ofPeriod);
  await assert.rejects(download(), { status: 400 });
  assert.equal(await direction.post('/api/employeurd/save', { cie_number: '123456789' }), false);
  assert.equal(await direction.post('/api/employeurd/save', { cie_number: '4512' }), true);
  await direction.get('/api/employeurd/activate');
  assert.equal((await download()).content.subarray(0, 2).toString(), 'PK');
  assert.equal(cpe.one('presence_ft', { id: row!.id })!.export, 2);
  // The file may never have arrived: asked for again at once, it holds the same hours.
  assert.equal((await download()).content.subarray(0, 2).toString(), 'PK');
  // Payroll has them now, and pays them once.
  assert.equal((await validate()).affectedEmployees, 0);
  await assert.rejects(download(), { status: 400 });
  const educatrice = await signIn('educatrice');
  await assert.rejects(educatrice.post('/api/employeurd/validateExport', ofPeriod), { status: 400 });

  // A changed day goes out whole: what payroll has of it is taken back, also when the file is asked for twice.
  const date = row!.start_time!;
  const at = (time: string) => `${date.slice(0, 11)}${time}`;
  cpe.save('presence_ft', { id: row!.id, debut: at('08:00:00'), fin: at('16:00:00'), pause_non_remu: 0 });
  cpe.save('presence_ft', { id: row!.id, fin: at('16:30:00'), export: 5 });
  cpe.save('presence_ft', { id: row!.id, fin: at('17:00:00') });
  for (let i = 0; i < 2; i++) assert.deepEqual(hoursIn((await download()).content), [-8, 9]);
});

/** The last column of the only sheet in a spreadsheet. */
function hoursIn(file: Buffer): number[] {
  const name = file.indexOf('xl/worksheets/sheet1.xml');
  const [length, more] = [file.readUInt16LE(name - 4), file.readUInt16LE(name - 2)];
  const sheet = inflateRawSync(file.subarray(name + length + more)).toString();
  return [...sheet.matchAll(/<c r="F\d+"[^>]*><v>(-?[\d.]+)<\/v>/g)]
    .slice(1)
    .map(([, hours]) => Number(hours));
}

test('an installation links its own account of the pick-up app, with the right password', async () => {
  const installationId = cpe.all('installation')[0]!.id!;
  const isActive = () => direction.get(`/api/presence/hophop?installationId=${installationId}`);
  const activate = (password: string) =>
    direction.post<{ active: boolean }>('/api/presence/hophopglobalactivate', {
      installationId,
      password,
      email: 'erables@hophop.example',
    });
  assert.deepEqual([(await activate('faux')).active, await isActive()], [false, false]);
  assert.deepEqual([(await activate('demo')).active, await isActive()], [true, true]);
  const create = { email: 'erables', installation: 'Les Érables', installationId };
  const { created } = await direction.post<{ created: boolean }>('/api/presence/hophopcreateaccount', create);
  assert.equal(created, false);
  await direction.get(`/api/presence/hophopglobaldeactivate?installationId=${installationId}`);
  assert.equal(await isActive(), false);
});

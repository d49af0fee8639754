/*
 * Tests how photos of persons are loaded, kept on a phone and replaced, and under which name
 * downloads are saved. Each test starts a new application with 31 cached persons, p0 to p30.
 * Entities come from the test server's rows, while direct HTTP requests are answered by whatever
 * function a test puts into the shared answer variable, so it must be set before the call under
 * test. Clicks on links are caught, and their file names gathered in saved.
 */
import { TestBed } from '@angular/core/testing';
import { Common } from '../../common/common.ts';
import type { Datacontext } from '../datacontext.ts';
import { readPhotos } from '../files/keptPhotos.ts';
import { NetworkManager, type NetworkRequest } from '../networkManager.ts';
import { TestDevice, TestServer, startApplication } from '../testing.ts';

let server: TestServer;
let datacontext: Datacontext;
/** What the server has besides entities. */
let answer: (request: NetworkRequest) => { data: unknown; headers?: Record<string, string> };
const saved: string[] = [];

beforeEach(async () => {
  server = new TestServer();
  server.rows['personne'] = Array.from({ length: 31 }, (_, i) => ({ id: `p${i}`, nom: `Roy ${i}` }));
  datacontext = await startApplication();
  await datacontext.personne.getAll();
  vi.spyOn(TestBed.inject(NetworkManager), 'http').mockImplementation(async (request) => {
    const { data, headers } = answer(request);
    return { status: 200, data: data as never, headers: new Headers(headers) };
  });
  // Emptied in place, as the array is shared by all tests.
  saved.length = 0;
  URL.createObjectURL = () => 'blob:1';
  // A plain function, not an arrow, so that this is the clicked link.
  vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(function (this: HTMLAnchorElement) {
    saved.push(this.download);
  });
});
afterEach(() => {
  vi.unstubAllGlobals();
  // A device left on window would carry over into the next test.
  window.device = undefined;
});

/** Everybody but the tenth person has a photo; gives how many were asked for each time. */
function photosOnServer(): number[] {
  // The caller gets this same array, which keeps growing with later requests.
  const asked: number[] = [];
  answer = ({ params }) => {
    const ids = String(params!['personneIds']).split(',');
    asked.push(ids.length);
    return { data: ids.filter((id) => id !== 'p9').map((id) => ({ personne_id: id, photo: `photo-${id}` })) };
  };
  return asked;
}
const photoOf = (id: string) => datacontext.personne.getLocalById(id)!.documentPhoto?.photo;

test('photos come in groups, and a lost group takes no other along', async () => {
  const asked = photosOnServer();
  const all = answer;
  answer = (request) => {
    // True for the second request only: the push of 0 makes the length 2, so the third goes
    // through.
    if (asked.length === 1) throw new Error(`lost: ${asked.push(0)}`);
    return all(request);
  };
  vi.spyOn(console, 'error').mockReturnValue();
  await datacontext.documents.loadAllPhotos();
  expect(asked).toEqual([15, 0, 1]);
  // Of 31 persons, the lost 15 and p9 have no photo, which leaves at least 15.
  const shown = datacontext.personne.getAllLocalSync().filter(({ documentPhoto }) => documentPhoto);
  expect(shown.length).toBeGreaterThan(14);
});

test('a phone keeps photos and asks for the missing ones only, until it is told to load them anew', async () => {
  new TestDevice();
  const asked = photosOnServer();
  await datacontext.documents.loadAllPhotos();
  expect(asked).toEqual([15, 15, 1]);
  // Only the entity loses its photo; the copy on the phone remains.
  datacontext.personne.getLocalById('p1')!.documentPhoto = null;
  await datacontext.documents.loadAllPhotos();
  // The one asked for again is p9, who has no photo to keep; p1 comes back from the phone.
  expect(asked).toEqual([15, 15, 1, 1]);
  expect(photoOf('p1')).toBe('data:image/PNG;base64,photo-p1');
  expect(await datacontext.documents.saveAllPhotos()).toBe(true);
  expect(asked.slice(4)).toEqual([15, 15, 1]);
});

test('a phone forgets the photos of people who have left, once they are the most', async () => {
  new TestDevice();
  photosOnServer();
  await datacontext.documents.loadAllPhotos();
  const leave = async (first: number, last: number) => {
    for (let i = first; i <= last; i++) datacontext.personne.base.forget(`p${i}`);
    await datacontext.documents.loadAllPhotos();
    return Object.keys(await readPhotos()).length;
  };
  // 30 photos are kept, as p9 has none. Ten of their owners have left, fewer than the 20 who stay,
  // so nothing is dropped.
  expect(await leave(21, 30)).toBe(30);
  // Now 18 of the 30 have left, and only the photos of p0 to p12 without p9 remain: 12.
  expect(await leave(13, 20)).toBe(12);
});

test('photos that cannot be loaded anew stay on the phone', async () => {
  new TestDevice();
  const asked = photosOnServer();
  await datacontext.documents.loadAllPhotos();
  const online = answer;
  answer = () => {
    throw new Error('No network');
  };
  vi.spyOn(console, 'error').mockReturnValue();
  expect(await datacontext.documents.saveAllPhotos()).toBe(false);
  answer = online;
  await datacontext.documents.loadAllPhotos();
  // After the failed renewal only p9 is asked for, so the kept photos were not cleared beforehand.
  expect(asked).toEqual([15, 15, 1, 1]);
});

test('a new photo shows at once, replaces the old one, and goes when it is cancelled', async () => {
  const photo = { personne_id: 'p1', categorie_id: 1, type: 'PNG' };
  server.rows['documents'] = [
    { ...photo, id: 'd', file: 'before', date: '2026-03-05T10:00:00' },
    // A colleague had added one, too.
    { ...photo, id: 'e', file: 'older', date: '2026-03-05T09:00:00' },
  ];
  const [document] = await datacontext.documents.getDocumentsOfPersonne({ id: 'p1' });
  const openShellModal = vi.spyOn(TestBed.inject(Common), 'openShellModal');
  // The dialog closes without a picture: nothing may be created or changed.
  openShellModal.mockResolvedValue(false);
  const [withPhoto, without] = [1, 2].map((n) => datacontext.personne.getLocalById(`p${n}`)!);
  expect(await datacontext.documents.takePhotoPersonne(withPhoto!)).toBeNull();
  expect(datacontext.manager.hasChanges()).toBe(false);

  openShellModal.mockResolvedValue([{ data: 'after' }]);
  // The existing document is changed and returned, not a second one added; p2, who has none, gets
  // a new one.
  expect(await datacontext.documents.takePhotoPersonne(withPhoto!)).toBe(document);
  await datacontext.documents.takePhotoPersonne(without!);
  expect([photoOf('p1'), photoOf('p2')]).toEqual(Array(2).fill('data:image/JPG;base64,after'));
  datacontext.cancel();
  // Cancelling brings back the file of 10:00, the newer of p1's two, and leaves p2 with nothing.
  expect([photoOf('p1'), photoOf('p2')]).toEqual(['data:image/PNG;base64,before', undefined]);
});

// The server's name wins over the screen's, and Document.pdf stands in when both are absent.
test.each([
  ["Fiche d'assiduité été.pdf", undefined, 'fiche_d_assiduite_ete.pdf'],
  [undefined, 'Rapport.PDF', 'rapport_pdf.pdf'],
  [undefined, undefined, 'Document.pdf'],
  ['Du serveur', 'De l’écran', 'du_serveur.pdf'],
])('a PDF that the server calls %s and the screen %s', async (onServer, fileName, expected) => {
  // Headers reject characters above 255: é passes, but the curly apostrophe in the last row would
  // throw, so it occurs only in a screen name.
  const headers = onServer ? { 'x-filename': onServer } : undefined;
  answer = () => ({ data: new Blob(['%PDF']), headers });
  expect(await datacontext.documents.openDownloadFile({ url: '/api/rapport', fileName })).toBe(true);
  expect(saved).toEqual([expected]);
});

test('an attached file keeps its kind; without a name of the server there is none', async () => {
  answer = () => ({
    data: new Blob(['…']),
    headers: { 'x-filename': 'Facture été 2024', 'x-filetype': 'xlsx' },
  });
  expect(await datacontext.documents.downloadAnyFile('/api/file/downloadFile?fileId=1')).toBe(true);
  // The name is there but x-filetype is not, and that alone is enough for nothing to be saved.
  answer = () => ({ data: new Blob(['…']), headers: { 'x-filename': 'Facture' } });
  expect(await datacontext.documents.downloadAnyFile('/api/file/downloadFile?fileId=2')).toBe(false);
  // A failing request gives false too, rather than a rejected promise.
  answer = () => {
    throw new Error('lost');
  };
  expect(await datacontext.documents.downloadAnyFile('/api/file/downloadFile?fileId=3')).toBe(false);
  expect(saved).toEqual(['facture_ete_2024.xlsx']);
});

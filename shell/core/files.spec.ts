import { TestBed } from '@angular/core/testing';
import type { Device } from '#bridge/device';
import { AlertService } from './alert.ts';
import { FileService } from './files.ts';
import { LoadingService } from './loading.ts';
import { setUpShell } from './testing.ts';

const done = vi.fn();
const tell = vi.fn(async () => {});

/** Downloads a file on this device; gives what the device did with it. */
async function download(
  device: Partial<Device> | undefined,
  fileMimeType: string,
  answer = new Response('abc'),
) {
  setUpShell({ 'api/file': () => answer });
  const steps: string[] = [];
  window.device =
    device &&
    ({
      ...device,
      openFile: async ({ name }: File) => void steps.push(`open ${name}`),
      ...(device.platform === 'android' && {
        share: async (_: File, album?: string) => void steps.push(`share in ${album ?? 'downloads'}`),
        ...device,
      }),
    } as Device);
  vi.spyOn(TestBed.inject(LoadingService), 'presentTranslated').mockReturnValue(done);
  vi.spyOn(TestBed.inject(AlertService), 'messageConst').mockImplementation(tell);
  vi.spyOn(console, 'error').mockReturnValue();
  vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(function (this: HTMLAnchorElement) {
    steps.push(`save ${this.download}`);
  });
  URL.createObjectURL = () => 'blob:1';
  await TestBed.inject(FileService).downloadFile({ url: '/api/file', fileName: 'a.pdf', fileMimeType });
  return steps;
}

afterEach(() => void (window.device = undefined));

const pdf = 'application/pdf';
test.each([
  ['a browser saves it', undefined, pdf, ['save a.pdf']],
  ['an iPhone opens it', { platform: 'ios', systemVersion: 17 }, pdf, ['open a.pdf']],
  [
    'Android keeps it too',
    { platform: 'android', systemVersion: 29 },
    pdf,
    ['share in downloads', 'open a.pdf'],
  ],
  ['older Android only opens it', { platform: 'android', systemVersion: 28 }, pdf, ['open a.pdf']],
  [
    'a picture goes into the album',
    { platform: 'android', systemVersion: 28 },
    'image/png',
    ['share in Tolvanex', 'open a.pdf'],
  ],
] as const)('a download: %s', async (_, device, type, steps) => {
  expect(await download(device, type)).toEqual(steps);
});

test('a report opens where the phone keeps no copy of it', async () => {
  const share = () => Promise.reject(new Error('EACCES'));
  expect(await download({ platform: 'android', systemVersion: 34, share }, pdf)).toEqual(['open a.pdf']);
});

test('a phone calls a report as the server does, so that none replaces another', async () => {
  const answer = new Response('abc', { headers: { 'x-filename': 'Assiduité-2027-01.pdf' } });
  const steps = await download({ platform: 'android', systemVersion: 34 }, pdf, answer);
  expect(steps).toContain('open assiduite_2027_01.pdf');
});

test('a failed download is told, and leaves no overlay behind', async () => {
  done.mockClear();
  expect(await download(undefined, pdf, new Response(null, { status: 400 }))).toEqual([]);
  expect(done).toHaveBeenCalledOnce();
  expect(tell).toHaveBeenCalledExactlyOnceWith('DOWNLOAD_ERROR');
});

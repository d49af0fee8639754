import { afterAll, afterEach, expect, test, vi } from 'vitest';

const camera = {
  checkPermissions: vi.fn(),
  requestPermissions: vi.fn(),
  takePhoto: vi.fn(),
  chooseFromGallery: vi.fn(),
};
/** The phone's half of the plugin. */
const methods = Object.keys(camera).map((name) => ({ name, rtype: 'promise' }));
vi.unstubAllGlobals(); // what other tests have left
vi.stubGlobal('androidBridge', {});
// Another test may have loaded the runtime before.
Object.assign((await import('@capacitor/core')).Capacitor, {
  PluginHeaders: [{ name: 'Camera', methods }],
  nativePromise: (_: string, method: keyof typeof camera, options: unknown) =>
    camera[method](options) as unknown,
});
const { takePicture } = await import('./nativePictures.ts');
const photo = { webPath: 'data:image/jpeg;base64,AAAA' };

afterEach(() => vi.resetAllMocks());
afterAll(() => vi.unstubAllGlobals());

test('the camera opens once the user has allowed it', async () => {
  camera.checkPermissions.mockResolvedValue({ camera: 'prompt', photos: 'granted' });
  camera.requestPermissions.mockResolvedValueOnce({ camera: 'denied', photos: 'granted' });
  expect(await takePicture('camera')).toEqual({ permission: 'denied' });
  expect(camera.takePhoto).not.toHaveBeenCalled();

  camera.requestPermissions.mockResolvedValueOnce({ camera: 'granted', photos: 'granted' });
  camera.takePhoto.mockResolvedValueOnce(photo);
  const taken = await takePicture('camera');
  expect([taken.permission, taken.picture?.size]).toEqual(['granted', 3]);
});

test('who closes the library without a photo has refused nothing', async () => {
  camera.checkPermissions.mockResolvedValue({ camera: 'denied', photos: 'limited' });
  camera.chooseFromGallery.mockRejectedValueOnce(new Error('User cancelled photos app'));
  expect(await takePicture('library')).toEqual({ permission: 'granted' });
  expect(camera.requestPermissions).not.toHaveBeenCalled();
});

import { registerPlugin } from '@capacitor/core';
import type { TakenPicture } from '#bridge/device';

type Permission = 'camera' | 'photos';
type Permissions = Readonly<Record<Permission, string>>;
interface Picture {
  readonly webPath?: string;
}

/** What we use of `@capacitor/camera`: the phone's own half of it does the work. */
interface Camera {
  checkPermissions(): Promise<Permissions>;
  requestPermissions(asked: { readonly permissions: readonly Permission[] }): Promise<Permissions>;
  takePhoto(options: object): Promise<Picture>;
  chooseFromGallery(options: object): Promise<{ readonly results: readonly Picture[] }>;
}
const camera = registerPlugin<Camera>('Camera');

/** As large as a photo has to be here. */
const options = { quality: 90, targetWidth: 1920, targetHeight: 1080 };

/** A picture from the camera or the library, once the user has allowed it. */
export async function takePicture(source: 'camera' | 'library'): Promise<TakenPicture> {
  if (!(await isAllowed(source === 'camera' ? 'camera' : 'photos'))) return { permission: 'denied' };
  const picture = await pictureFrom(source).catch(() => undefined); // the user has closed it
  const file = picture?.webPath && (await fetch(picture.webPath));
  return { permission: 'granted', ...(file && { picture: await file.blob() }) };
}

const pictureFrom = async (source: 'camera' | 'library'): Promise<Picture | undefined> =>
  source === 'camera' ? camera.takePhoto(options) : (await camera.chooseFromGallery(options)).results[0];

async function isAllowed(permission: Permission): Promise<boolean> {
  // Limited: the user has chosen which photos we may see.
  const holds = (state: Permissions) => ['granted', 'limited'].includes(state[permission]);
  return (
    holds(await camera.checkPermissions()) ||
    holds(await camera.requestPermissions({ permissions: [permission] }))
  );
}

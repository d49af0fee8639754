/**
 * Brings every file that the application may load later into the browser's cache: without a network, its screens and
 * dialogs open all the same. The files name one another, so that no list has to be kept. They are read beside the page,
 * where no tap waits for it.
 */
export async function bringTheRest(delay = 5000): Promise<void> {
  await new Promise((resolve) => setTimeout(resolve, delay));
  if (savesData()) return;
  const worker = new Worker(new URL('./rest.worker', import.meta.url), { type: 'module' });
  worker.postMessage([...document.scripts].map(({ src }) => src).filter(isOurs));
}

/** The user has asked her browser to load only what she opens. */
export const savesData = (): boolean =>
  !!(navigator as { connection?: { readonly saveData?: boolean } }).connection?.saveData;

const isOurs = (address: string) => address.startsWith(location.origin);

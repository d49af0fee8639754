/** How files name others: parts of the application, and pictures of their styles. */
const names = /\bchunk-[\w-]+\.js\b|\bmedia\/[\w-]+\.svg\b/g;
/** One after the other, so that what the user does comes first. */
const pause = 100;

/**
 * Brings every file that the application may load later into the browser's cache: without a network, its screens and
 * dialogs open all the same. The files name one another, so that no list has to be kept.
 */
export async function bringTheRest(delay = 5000): Promise<void> {
  await new Promise((resolve) => setTimeout(resolve, delay));
  const { connection } = navigator as { connection?: { readonly saveData?: boolean } };
  if (connection?.saveData) return;
  const files = new Set([...document.scripts].map(({ src }) => src).filter(isOurs));
  for (const file of files) {
    try {
      const text = await (await fetch(file, { priority: 'low' })).text();
      for (const [name] of text.matchAll(names)) files.add(new URL(name, file).href);
    } catch {
      return; // the next start goes on
    }
    await new Promise((resolve) => setTimeout(resolve, pause));
  }
}

const isOurs = (address: string) => address.startsWith(location.origin);

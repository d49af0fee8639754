/** How files name others: parts of the application, and pictures of their styles. */
const names = /\bchunk-[\w-]+\.js\b|\bmedia\/[\w-]+\.svg\b/g;
/** One after the other, so that what the user does comes first. */
const pause = 100;

addEventListener('message', ({ data }: MessageEvent<readonly string[]>) => void fetchAll(data));

async function fetchAll(first: readonly string[]): Promise<void> {
  const files = new Set(first);
  for (const file of files) {
    try {
      const text = await (await fetch(file, { priority: 'low' })).text();
      for (const [name] of text.matchAll(names)) files.add(new URL(name, file).href);
    } catch {
      break; // the next start goes on
    }
    await new Promise((resolve) => setTimeout(resolve, pause));
  }
  close();
}

import { readStored, writeStored } from './storage.ts';

type Place = 'unsaved' | 'unsavedHidden';

/** Users of one tablet whose texts wait there at the same time. */
const most = 5;

/**
 * What a screen had not saved when the session ended waits in its tab for the same user. It is sealed with the key of her
 * profile, which the device forgets at the end of the session: nobody else can read it. Those of others stay beside it.
 */
export async function keepUnsaved(text: string, profileKey: string, place: Place = 'unsaved'): Promise<void> {
  const iv = crypto.getRandomValues(new Uint8Array(12));
  const sealed = await crypto.subtle.encrypt(
    { name, iv },
    await keyOf(profileKey),
    new TextEncoder().encode(text),
  );
  const bytes = [...iv, ...new Uint8Array(sealed)];
  const own = btoa(bytes.map((byte) => String.fromCharCode(byte)).join(''));
  const { others } = await waiting(profileKey, place);
  writeStored(place, [...others, own].slice(-most).join(' '));
}

/** Given back once; nothing for the user of another profile. */
export async function takeUnsaved(profileKey: string, place: Place = 'unsaved'): Promise<string | undefined> {
  const { own, others } = await waiting(profileKey, place);
  if (own !== undefined) writeStored(place, others.join(' ') || null);
  return own;
}

/** What this user can read, and the sealed texts of the others. */
async function waiting(profileKey: string, place: Place) {
  const key = await keyOf(profileKey);
  const others: string[] = [];
  let own: string | undefined;
  for (const stored of readStored(place)?.split(' ') ?? []) {
    const bytes = Uint8Array.from(atob(stored), (sign) => sign.charCodeAt(0));
    const [iv, sealed] = [bytes.slice(0, 12), bytes.slice(12)];
    try {
      own = new TextDecoder().decode(await crypto.subtle.decrypt({ name, iv }, key, sealed));
    } catch {
      others.push(stored);
    }
  }
  return { own, others };
}

const name = 'AES-GCM';

async function keyOf(profileKey: string): Promise<CryptoKey> {
  const bytes = await crypto.subtle.digest('SHA-256', new TextEncoder().encode(profileKey));
  return crypto.subtle.importKey('raw', bytes, name, false, ['encrypt', 'decrypt']);
}

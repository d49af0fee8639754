import { readStored, writeStored } from './storage.ts';

type Place = 'unsaved' | 'unsavedHidden';

/**
 * What a screen had not saved when the session ended waits in its tab for the same user. It is sealed with the key of her
 * profile, which the device forgets at the end of the session: nobody else can read it.
 */
export async function keepUnsaved(text: string, profileKey: string, place: Place = 'unsaved'): Promise<void> {
  const iv = crypto.getRandomValues(new Uint8Array(12));
  const sealed = await crypto.subtle.encrypt(
    { name, iv },
    await keyOf(profileKey),
    new TextEncoder().encode(text),
  );
  const bytes = [...iv, ...new Uint8Array(sealed)];
  writeStored(place, btoa(bytes.map((byte) => String.fromCharCode(byte)).join('')));
}

/** Given back once; nothing for the user of another profile. */
export async function takeUnsaved(profileKey: string, place: Place = 'unsaved'): Promise<string | undefined> {
  const stored = readStored(place);
  if (!stored) return undefined;
  const bytes = Uint8Array.from(atob(stored), (sign) => sign.charCodeAt(0));
  const [iv, sealed] = [bytes.slice(0, 12), bytes.slice(12)];
  try {
    const text = new TextDecoder().decode(
      await crypto.subtle.decrypt({ name, iv }, await keyOf(profileKey), sealed),
    );
    writeStored(place, null);
    return text;
  } catch {
    return undefined;
  }
}

const name = 'AES-GCM';

async function keyOf(profileKey: string): Promise<CryptoKey> {
  const bytes = await crypto.subtle.digest('SHA-256', new TextEncoder().encode(profileKey));
  return crypto.subtle.importKey('raw', bytes, name, false, ['encrypt', 'decrypt']);
}

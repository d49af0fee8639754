import { hiddenLock, readStored, writeStored } from './storage.ts';

type Place = 'unsaved' | 'unsavedHidden';
type Writer = 'app' | 'shell';

/** Texts that wait on one tablet at the same time, of all who use it. */
const most = 10;

/**
 * What one of the two applications had not saved when the session ended waits in its tab for the same user. It is sealed
 * with the key of her profile, which the device forgets at the end of the session: nobody else can read it. Those of
 * others, and of the other application, stay beside it.
 */
export class UnsavedText {
  private readonly writer: Writer;
  private keeping: Promise<unknown> = Promise.resolve();
  /** No other page that lives has its texts among those of closed pages. */
  private isOwner = false;

  constructor(writer: Writer) {
    this.writer = writer;
  }

  async keep(text: string, profileKey: string, place: Place = 'unsaved'): Promise<void> {
    const iv = crypto.getRandomValues(new Uint8Array(12));
    const sealed = await crypto.subtle.encrypt(
      { name, iv },
      await keyOf(profileKey),
      new TextEncoder().encode(text),
    );
    const bytes = [...iv, ...new Uint8Array(sealed)];
    const own = btoa(bytes.map((byte) => String.fromCharCode(byte)).join(''));
    const { former } = await this.waiting(profileKey, place);
    replace(place, former, [`${own}.${this.writer}`]);
  }

  /** Given back once; nothing for the user of another profile. */
  async take(profileKey: string, place: Place = 'unsaved'): Promise<string | undefined> {
    const { text, former } = await this.waiting(profileKey, place);
    replace(place, former);
    return text;
  }

  /** Phones close pages that nobody sees, without a word: until it is seen again, the device has the text too. */
  keepWhileHidden(text: () => string | undefined): void {
    this.keeping = this.keeping.then(() => this.keepNow(text)).catch(console.error);
  }

  private async keepNow(textOf: () => string | undefined): Promise<void> {
    const text = document.hidden ? textOf() : undefined;
    const key = readStored('module') ?? '';
    if (text && (await this.own())) await this.keep(text, key, 'unsavedHidden');
    else if (this.isOwner) await this.take(key, 'unsavedHidden');
  }

  /** What the session, or a page that was closed, has left to this user. */
  async takeLeft(): Promise<string | undefined> {
    const key = readStored('module') ?? '';
    const isOfClosedPage = readStored('unsavedHidden') && !this.isOwner && (await this.own());
    const closed = isOfClosedPage ? await this.take(key, 'unsavedHidden') : undefined;
    return (readStored('unsaved') ? await this.take(key) : undefined) ?? closed;
  }

  /** False: another page has its changes there, and still lives. */
  private async own(): Promise<boolean> {
    if (this.isOwner) return true;
    return new Promise((resolve, reject) => {
      const hold = (lock: Lock | null) => {
        this.isOwner = !!lock;
        resolve(this.isOwner);
        return lock && new Promise<never>(() => undefined);
      };
      navigator.locks.request(hiddenLock(this.writer), { ifAvailable: true }, hold).catch(reject);
    });
  }

  /** What this user can read, and how it stands there. */
  private async waiting(profileKey: string, place: Place) {
    const key = await keyOf(profileKey);
    const former: string[] = [];
    let text: string | undefined;
    for (const stored of storedAt(place)) {
      const [own, writer = 'app'] = stored.split('.');
      if (writer !== this.writer) continue;
      const bytes = Uint8Array.from(atob(own!), (sign) => sign.charCodeAt(0));
      const [iv, sealed] = [bytes.slice(0, 12), bytes.slice(12)];
      try {
        text = new TextDecoder().decode(await crypto.subtle.decrypt({ name, iv }, key, sealed));
        former.push(stored);
      } catch {
        // It is another user's.
      }
    }
    return { text, former };
  }
}

const storedAt = (place: Place): readonly string[] => readStored(place)?.split(' ') ?? [];

/** In one go: both applications write there. */
function replace(place: Place, former: readonly string[], added: readonly string[] = []): void {
  const texts = [...storedAt(place).filter((stored) => !former.includes(stored)), ...added];
  writeStored(place, texts.slice(-most).join(' ') || null);
}

const name = 'AES-GCM';

async function keyOf(profileKey: string): Promise<CryptoKey> {
  const bytes = await crypto.subtle.digest('SHA-256', new TextEncoder().encode(profileKey));
  return crypto.subtle.importKey('raw', bytes, name, false, ['encrypt', 'decrypt']);
}

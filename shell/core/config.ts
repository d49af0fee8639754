import { type GlobalEnvironment, readStored, writeStored } from '#bridge/storage';
import { ownFile } from '#kit/http/ownFile';

/** `assets/environment.json`: what differs from one installation to the next. Addresses end with "/". */
export interface Environment extends GlobalEnvironment {
  readonly apiUrlForUpload: string;
  /** Identifies the application at the token endpoint. */
  readonly clientId: string;
  /** Allows `?device=…`. */
  readonly simulatedDevice?: boolean;
  /** The partner identity server: issuer, our client there, and where its answer arrives. */
  readonly kcIssuer: string;
  readonly kcClientId: string;
  readonly kcRevocationEndpoint: string;
  readonly kcRedirectUri: string;
  readonly kcRedirectUriMobile: string;
  /** Address scheme of the phone application, and our public address: both are cut from opened links. */
  readonly kcUrlScheme: string;
  readonly deepLinkUrl: string;
  /** Tells the token endpoint that an ID token comes in place of a user name. */
  readonly partnerMarker: string;
  readonly links: Links;
  /** Addresses of pictures for the partner sign-ins, in place of our icons. */
  readonly partnerMarks?: Partial<Record<'apple' | 'google' | 'facebook' | 'microsoft', string>>;
}

/** Pages outside of the application. */
export interface Links {
  readonly site: string;
  readonly privacy: string;
  readonly terms: string;
  readonly support: string;
  /** What a television opens to become one of the wall screens; on our own server. */
  readonly wallScreen: string;
  /** Help on one-time codes. */
  readonly otpHelp: string;
  /** The maker's other applications. */
  readonly ribambo: string;
  readonly ecole: string;
  readonly rh: string;
  readonly zentrik: string;
}

/** The configuration of the shell, provided by `main.ts` once the environment is read. */
export class AppConfig {
  readonly hostName: string;
  readonly version: string;
  readonly clientId: string;
  readonly isSchoolMode: boolean;
  readonly availableLangs = ['fr', 'en'];
  /** Android's kinds of notifications: id, and the translation key of the name. */
  readonly pushNotification = {
    channels: [
      { id: 'newLogbookEntry', description: 'NEW_LOGBOOK_ENTRY' },
      { id: 'newDocument', description: 'NEW_DOCUMENT' },
      { id: 'newComment', description: 'NEW_COMMENT' },
      { id: 'auth_app_pe', description: 'NEW_AUTH_APP_PE' },
    ],
  };
  readonly environment: Environment;

  constructor(environment: Environment) {
    this.environment = environment;
    this.hostName = environment.apiUrl;
    this.version = environment.version;
    this.clientId = environment.clientId;
    this.isSchoolMode = environment.isSchool;
  }

  /** What to type on a television, in full. */
  get wallScreenAddress(): string {
    return new URL(this.environment.links.wallScreen, new URL(this.hostName, document.baseURI)).href;
  }

  /** Address of a person's photo; `size` is "Normal" or "Thumbnail". */
  getPhoto(id: string | number, size: string): string {
    return this.photoUrl('getPhotoPerson', { id, size, id2: readStored('personId') }) + this.randomNum();
  }

  getPhotoTemplate(id: string | number, size: string): string {
    return this.photoUrl('getPhotoTemplate', { id, size, id2: readStored('privateKey') }) + this.randomNum();
  }

  getPhotoScreen(id: string | number, size: string): string {
    const address = this.photoUrl('getPhotoPersonScreen', { id, size, id2: readStored('privateKey') });
    return address + this.randomNum();
  }

  getImage(id: string | number): string {
    return this.photoUrl('getImage', { id, id2: readStored('privateKey') });
  }

  /** Keeps the browser from showing an older picture. */
  randomNum(): string {
    const known = readStored('rnd_image');
    if (known && known !== 'null') return known;
    const now = new Date();
    const made = [now.getHours(), now.getMinutes(), now.getSeconds(), now.getMilliseconds()].join('');
    writeStored('rnd_image', made);
    return made;
  }

  /** After a picture has changed. */
  resetRandom(): void {
    writeStored('rnd_image', 'null');
  }

  private photoUrl(
    name: string,
    { id, size, id2 }: { id: string | number; size?: string; id2: string | null },
  ): string {
    const query = new URLSearchParams({ id: String(id) });
    if (size) query.set('size', size);
    query.set('access_token', readStored('token') ?? '');
    query.set('id2', id2 ?? '');
    return `${this.hostName}api/Photo/${name}?${query}&rd=`;
  }
}

export async function readEnvironment(): Promise<Environment> {
  const environment = JSON.parse(await ownFile('assets/environment.json')) as Environment;
  if (!environment.simulatedDevice) return environment;
  const asked = new URLSearchParams(location.search).get('edition');
  if (asked !== null) sessionStorage.setItem('simulatedEdition', asked);
  const edition = sessionStorage.getItem('simulatedEdition');
  return edition ? { ...environment, isSchool: edition === 'ecole' } : environment;
}

/** Tells the management application where its servers are and which edition runs. */
export function initializeInnerEnvironment(environment: Environment): void {
  const { isSchool, apiUrl, hubHostName, version, supportEmail } = environment;
  const inner: GlobalEnvironment = { isSchool, apiUrl, hubHostName, version, supportEmail };
  writeStored('globalEnvironment', JSON.stringify(inner));
}

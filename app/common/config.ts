import { currentDevice } from '#bridge/device';
import { type GlobalEnvironment, readStored } from '#bridge/storage';
import { html } from '#kit/markup/markup';
import { events } from './events.ts';

/** The shell writes it before it opens this application. */
const environment: Partial<GlobalEnvironment> = JSON.parse(readStored('globalEnvironment') ?? '{}');
const hostName = (environment.apiUrl ?? '/').slice(0, -1);

/** Ends the addresses of photos and documents: they load anew only when it changes. */
let random = '';
const generateNewRandom = () => {
  const now = new Date();
  random = [now.getHours(), now.getMinutes(), now.getSeconds(), now.getMilliseconds()].join('');
};
generateNewRandom();

const download = (path: string, params: Record<string, string | number>) =>
  `${hostName}/api/${path}?${Object.entries(params)
    .map(([name, value]) => `${name}=${encodeURIComponent(value)}`)
    .join('&')}&rd=${random}`;

/** The one configuration record of the application. */
export const config = {
  events,
  hostName,
  hubHostName: (environment.hubHostName ?? '/').slice(0, -1),
  remoteServiceName: `${hostName}/breeze/Breeze`,
  remoteServiceJiraName: `${hostName}/breeze/BreezeJira`,
  getApiUrl: `${hostName}/api/`,
  rapport: { serviceUrl: `${hostName}/api/Reports/` },
  isSchool: environment.isSchool ?? false,
  /** Of the house: its days begin and end there, whatever the device says. */
  timeZone: 'America/Montreal',
  version: environment.version ?? 'v99.9',
  supportEmail: environment.supportEmail ?? '',
  /** Inside the desktop host. */
  isBureau: currentDevice()?.platform === 'desktop',

  /** The application's identifier at the token endpoint. */
  client_id: '6f1c1d3e-52b8-4a0e-9d43-7a2be0c5f918',
  /** The application's identifier at the chat service. */
  chatAccountId: 'a7d21f4c',
  /** Product code of the version check. */
  produit: 'tolvanex_mobile',

  /** Messages that begin with it were already shown. */
  appErrorPrefix: '[Erreur] ',
  /** The insurer's address with which incident reports are activated. */
  defaultInsurerEmail: '',
  /** Milliseconds, for calls that screens make themselves. */
  defaultTimeout: 60_000,
  /** Changes only when the tables of the local store change. */
  localDataVersion: '2.1.0',
  /** Keeps the local store in the browser's database where there is no phone app. */
  forceAllowModeHorsConnexion: false,
  /** Role ids that the role editors hide. */
  hiddenRolesList: [] as readonly number[],

  /** Visitors who come through a partner's link. */
  affiliation: {
    /** The public page to which they go on. */
    urlRedirect: '/',
    nbDaysBeforeCookieExpire: 365,
  },

  /** Where one reads about the payroll service. */
  employeurD: {
    information: html`<a href="https://www.desjardins.com/" target="_blank" rel="noopener"
      >https://www.desjardins.com/</a
    >`,
  },

  /** Accounts of the pick-up app end with it. */
  hophopDomain: '@hophop.example',
  /** The public service that shows addresses on a map. */
  mapUrl: 'https://www.google.com/maps/place/',
  /** Where the client's account on the provincial waiting list opens. */
  place05Url: 'https://www.laplace0-5.com/',
  /** The maker of the accounting software tells of its import bridges. */
  acceoUrl: 'https://www.acceo.com/',

  presence: {
    filtreGroupe: true,
    boutonTous: true,
    boutonA_Z: true,
    boutonAbsentALaFin: true,
    allowPhotos: true,
    /** Hour at which the attendance screen loads itself again; -1: never. */
    reloadEveryDayAt: 5,
    maxEnfantDisplay: 85,
    nbDisplayMoreEnfant: 80,
    /** The list of corrected hours is not offered yet, whatever the client's own switch says. */
    isPresenceHistoryActivated: false as boolean,
  },

  generateNewRandom,
  getRandom: () => random,
  // Addresses of downloads; `key` is the key of the profile.
  getPhoto: (personneId: string, key: string) => download('Photo/getPhoto', { personneId, key }),
  getDocument: (id: string, key: string) => download('Document/getDocument', { id, key }),
  getFicheProtocole: (personneId: string, key: string, enfDocId: string | number) =>
    download('ficheprotocole/getDocument', { personneId, key, enfDocId }),
  getFiche: (personneId: string, key: string, ficheId: string | number) =>
    download('ficheprotocole/getFicheAssiduite', { personneId, key, ficheId }),
  getRapportFtDownload: (key: string, reportParams: string) =>
    download('horaires/getRapportFt', { key, reportParams }),
};

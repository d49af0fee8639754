import { events } from './events.ts';

/** What the shell says of the back-end and the edition, before it opens this application. */
export interface Environment {
  apiUrl: string;
  hubHostName: string;
  isSchool: boolean;
  version?: string;
}

function readEnvironment(): Environment {
  const text = sessionStorage.getItem('globalEnvironment');
  if (!text) return { apiUrl: '/', hubHostName: '/', isSchool: false };
  return JSON.parse(text) as Environment;
}

const environment = readEnvironment();
const hostName = environment.apiUrl.slice(0, -1);

/** The one configuration record of the application. */
export const config = {
  events,
  hostName,
  hubHostName: environment.hubHostName.slice(0, -1),
  remoteServiceName: `${hostName}/breeze/Breeze`,
  getApiUrl: `${hostName}/api/`,
  isSchool: environment.isSchool,
  version: environment.version ?? 'v99.9',
  /** The application's identifier at the token endpoint. */
  client_id: '6f1c1d3e-52b8-4a0e-9d43-7a2be0c5f918',
  appErrorPrefix: '[Erreur] ',
};

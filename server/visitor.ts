import type { TypeName } from '#domain/entities/index';
import type { Backend } from './backend.ts';
import { typeNamed } from './entity-service/model.ts';

/** Somebody who calls the back-end in tests and measurements; a refused call throws its answer with the status. */
export interface Visitor {
  readonly key: string;
  /** What the last answer had to tell beside itself. */
  readonly notice: string;
  signIn(username: string, password: string, more?: Record<string, string>): Promise<void>;
  get<T = unknown>(path: string): Promise<T>;
  post<T = string>(path: string, body?: object): Promise<T>;
  put<T = unknown>(path: string, body?: object): Promise<T>;
  delete<T = unknown>(path: string): Promise<T>;
  /** Saves rows together, as the applications do. */
  save<T = string>(...rows: readonly SavedRow[]): Promise<T>;
  /** A download, under the name that the server gives it. */
  file(path: string, body?: object): Promise<{ name: string; type: string; content: Buffer }>;
}

/** One row of a save; `before` is what its changed fields held when the application read them. */
export type SavedRow = readonly [
  type: TypeName,
  state: 'Added' | 'Modified' | 'Deleted',
  row: object,
  before?: object,
];

type Method = 'GET' | 'POST' | 'PUT' | 'DELETE';

/** A visitor, signed in with a demonstration account when one is named. */
export async function signIn({ app }: Backend, name?: string): Promise<Visitor> {
  let headers: Record<string, string> = {};
  let notice = '';
  const send = async (method: Method, url: string, body?: object) => {
    const answer = await app.inject({ method, url, headers, payload: body });
    const isJson = String(answer.headers['content-type']).includes('json');
    notice = decodeURIComponent(String(answer.headers['x-notice'] ?? ''));
    const content: unknown = isJson ? answer.json() : answer.body;
    if (answer.statusCode < 400) return { answer, content };
    throw Object.assign(new Error(`${method} ${url}: ${answer.statusCode}`), content, {
      status: answer.statusCode,
    });
  };
  const call = async <T>(method: Method, url: string, body?: object): Promise<T> =>
    (await send(method, url, body)).content as T;
  const visitor: Visitor = {
    get key() {
      return headers['privatekey'] ?? '';
    },
    get notice() {
      return notice;
    },
    async signIn(username, password, more) {
      const form = { grant_type: 'password', username, password, device_id: 'essai', ...more };
      const { access_token } = await call<{ access_token: string }>('POST', '/token', form);
      const claims = JSON.parse(Buffer.from(access_token.split('.')[1]!, 'base64url').toString()) as object;
      const profile = Object.keys(claims).find((claim) => claim.startsWith('Client_')) ?? '';
      headers = { authorization: `Bearer ${access_token}`, privatekey: profile.replace('Client_', '') };
    },
    get: (path) => call('GET', path),
    post: (path, body) => call('POST', path, body),
    put: (path, body) => call('PUT', path, body),
    delete: (path) => call('DELETE', path),
    save: (...rows) => {
      const entities = rows.map(([type, entityState, row, originalValuesMap = {}]) => ({
        ...row,
        entityAspect: { entityTypeName: `${type}:#TolvanexAppWeb`, entityState, originalValuesMap },
      }));
      return call('POST', `/breeze/${typeNamed(rows[0]![0]).service}/SaveChanges`, {
        entities,
        saveOptions: {},
      });
    },
    async file(path, body) {
      const { answer } = await send(body ? 'POST' : 'GET', path, body);
      const { 'x-filename': name, 'x-filetype': type } = answer.headers;
      return { name: String(name), type: String(type), content: answer.rawPayload };
    },
  };
  if (name) await visitor.signIn(`${name}@demo.example`, 'demo');
  return visitor;
}

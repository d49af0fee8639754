import { EnvironmentInjector, type Type, createEnvironmentInjector } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import type { Row, TypeName } from '#domain/entities/index';
import { isMarkup } from '#kit/markup/markup';
import { ConfirmDialog } from '../common/confirmDialog.ts';
import type { Datacontext } from '../services/datacontext.ts';
import { Security } from '../services/security.ts';
import { startApplication } from '../services/testing.ts';

/** The rows of one client, as the back-end keeps them. */
interface Db {
  one<T extends TypeName>(type: T, where: Partial<Row<T>>): Row<T> | undefined;
  all<T extends TypeName>(type: T, where?: Partial<Row<T>>): Row<T>[];
  save<T extends TypeName>(type: T, values: Partial<Row<T>>): Row<T>;
  remove<T extends TypeName>(type: T, where: Partial<Row<T>>): number;
}
interface Answer {
  readonly statusCode: number;
  readonly headers: Record<string, string>;
  readonly rawPayload: Uint8Array<ArrayBuffer>;
  json<T>(): T;
}
interface Backend {
  readonly databases: Readonly<Record<'cpe' | 'ecole' | 'bureau', Db>>;
  readonly outbox: {
    all(kind: 'email' | 'sms' | 'partner'): { readonly recipient: string; readonly content: unknown }[];
  };
  readonly app: { inject(request: object): Promise<Answer> };
}

/** Tests run in Node, where the back-end runs as it stands. */
declare const process: {
  cwd(): string;
  getBuiltinModule(name: 'node:module'): { createRequire(folder: string): (file: string) => unknown };
};

/**
 * The whole back-end with its demonstration data, in the process of the test: what the application sends is read by
 * whoever gets it in the end, and the rows show what came of it. A dialog's action costs milliseconds here, and seconds
 * in a browser.
 */
export async function startBackend() {
  const load = process.getBuiltinModule('node:module').createRequire(`${process.cwd()}/`);
  const { createBackend } = load('./server/backend.ts') as { createBackend(): Promise<Backend> };
  const { app, databases, outbox } = await createBackend();
  const told: string[] = [];
  /** What the application has told its user since the last look. A test takes what it expects; any other text fails it. */
  const messages = () => told.splice(0);
  afterEach(() => expect(messages()).toEqual([]));
  // Long enough for a busy machine.
  vi.setConfig({ testTimeout: 30_000 });
  afterAll(() => {
    vi.resetConfig();
    vi.unstubAllGlobals();
  });

  const fetch = async (address: string, { method = 'GET', headers, body }: RequestInit = {}) => {
    const { pathname, search } = new URL(address, 'http://localhost/');
    const isForm = body instanceof URLSearchParams;
    const answer = await app.inject({
      method,
      url: pathname + search,
      headers: { ...(isForm && { 'content-type': 'application/x-www-form-urlencoded' }), ...headers },
      payload: isForm ? String(body) : body,
    });
    const { statusCode: status, rawPayload } = answer;
    // Both clocks are one: what is learnt of the server's would stay when other tests set theirs.
    const { date: _, ...shown } = answer.headers;
    return new Response(rawPayload.length ? rawPayload : null, { status, headers: shown });
  };

  /** The application of somebody who has signed in, and says yes to each question. */
  const signIn = async (account: string): Promise<Datacontext> => {
    const form = { grant_type: 'password', username: `${account}@demo.example`, password: 'demo' };
    const payload = { ...form, device_id: 'essai' };
    const answer = await app.inject({ method: 'POST', url: '/token', payload });
    const { access_token: token } = answer.json<{ access_token: string }>();
    const claims = atob(token.split('.')[1]!.replaceAll('-', '+').replaceAll('_', '/'));
    vi.stubGlobal('fetch', fetch);
    const datacontext = await startApplication(/"Client_([^"]+)/.exec(claims)![1], token);
    const dialog = TestBed.inject(ConfirmDialog);
    vi.spyOn(dialog, 'promptDeletion').mockResolvedValue(true);
    vi.spyOn(dialog, 'show').mockImplementation(async (question) => {
      const asked = typeof question === 'object' && 'message' in question ? question : { message: question };
      if (!asked.cancelLabel) told.push(isMarkup(asked.message) ? asked.message.markup : asked.message);
      return 'ok';
    });
    await TestBed.inject(Security).getUserInfoRemote();
    return datacontext;
  };
  return { ...databases, outbox, messages, signIn };
}

/** The services of a screen; each finds the others among them. */
export function ofScreen<T extends readonly Type<unknown>[]>(...services: T) {
  const screen = createEnvironmentInjector([...services], TestBed.inject(EnvironmentInjector));
  return services.map((service) => screen.get(service)) as { [I in keyof T]: InstanceType<T[I]> };
}

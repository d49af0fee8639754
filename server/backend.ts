import './timezone.ts';
import formbody from '@fastify/formbody';
import multipart from '@fastify/multipart';
import Fastify, { type FastifyInstance } from 'fastify';
import { addDemoAccounts } from './accounts/demo.ts';
import type { Api } from './api.ts';
import { openDatabases, type Databases } from './databases.ts';
import { addEntityServices } from './entity-service/service.ts';
import { RuleBook } from './entity-service/rule-book.ts';
import { Refusal } from './errors.ts';
import { defaultsOf } from './folder.ts';
import { Outbox } from './outbox.ts';
import { apiOf } from './routes.ts';
import type { Rules } from './rules.ts';
import { seed } from './seed.ts';
import { quote } from './sql.ts';
import { addPages } from './pages.ts';
import { answerUnknown } from './unknown.ts';
import { settingsFrom, type Settings } from './settings.ts';

const largestBody = 50 * 1024 * 1024;

export interface Backend extends Databases {
  readonly app: FastifyInstance;
  readonly outbox: Outbox;
  /** Starts to listen and gives the address. */
  listen(): Promise<string>;
  close(): Promise<void>;
}

/** The whole back-end: one for the program, and one with its own data for every test that needs it. */
export async function createBackend(given: Partial<Settings> = {}): Promise<Backend> {
  const settings: Settings = { ...settingsFrom({}), data: ':memory:', port: 0, ...given };
  const opened = openDatabases(settings.data);
  const { common, databases } = opened;
  const outbox = new Outbox(common);

  const rules = new RuleBook();
  for (const { value } of await defaultsOf<(on: Rules) => void>('rules')) value(rules);
  for (const db of Object.values(databases)) {
    for (const [type, select] of rules.views) db.raw.exec(`CREATE TEMP VIEW ${quote(type)} AS ${select}`);
    db.onChange = (change, user) => rules.apply(change, { db, outbox, user });
  }
  await seed(opened, settings);
  await addDemoAccounts(opened, settings.demoPassword);

  const app = await createApp();
  addEntityServices(app, opened, rules);
  const api = apiOf(app, opened, outbox);
  for (const { value } of await defaultsOf<(app: Api) => void>('api')) value(api);
  addPages(app);

  return {
    ...opened,
    app,
    outbox,
    listen: () => app.listen({ port: settings.port, host: 'localhost' }),
    async close() {
      await app.close();
      for (const db of Object.values(databases)) db.close();
      common.close();
    },
  };
}

async function createApp(): Promise<FastifyInstance> {
  const app = Fastify({
    routerOptions: { caseSensitive: false },
    bodyLimit: largestBody,
    http: { maxHeaderSize: 65536 },
  });
  await app.register(formbody, { bodyLimit: largestBody });
  await app.register(multipart, { limits: { fileSize: largestBody } });
  app.setErrorHandler<Error & { statusCode?: number }>((error, _request, reply) => {
    if (error instanceof Refusal) {
      return reply.code(error.status).send({ Message: error.message, ...error.details });
    }
    const status = error.statusCode ?? 500;
    if (status >= 500) console.error(error);
    return reply.code(status).send({ Message: status < 500 ? error.message : 'Erreur interne du serveur.' });
  });
  app.setNotFoundHandler(answerUnknown);
  return app;
}

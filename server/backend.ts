import './timezone.ts';
import formbody from '@fastify/formbody';
import multipart, { type MultipartFile } from '@fastify/multipart';
import Fastify, { type FastifyInstance } from 'fastify';
import { endAccess } from './accounts/comptes.rules.ts';
import { addDemoAccounts } from './accounts/demo.ts';
import type { AddressInfo } from 'node:net';
import type { DatabaseSync } from 'node:sqlite';
import type { Api } from './api.ts';
import type { UploadedFile } from './check.ts';
import { addDemoChat } from './communications/chatDemo.ts';
import { sendDue } from './communications/courriels.ts';
import { sendAlerts } from './communications/rappels.ts';
import { classerDocuments } from './documents/documentsEnfant.ts';
import { openDatabases, type Databases } from './databases.ts';
import { type Db, forgetAnswers } from './db.ts';
import { addEstChez } from './ententes/chezQui.ts';
import { beginAgreements } from './ententes/ententes.ts';
import { prepareSchedules } from './horaires/prepareSchedules.ts';
import { addEntityServices } from './entity-service/service.ts';
import { oublierPaye } from './feuillesTemps/paie.ts';
import { FirstAnswers } from './http/firstAnswers.ts';
import { RuleBook } from './entity-service/rule-book.ts';
import { Refusal, storageFault, unattended } from './errors.ts';
import { defaultsOf } from './folder.ts';
import { accueilHub } from './hubs/accueil.ts';
import { announceSaves } from './hubs/announce.ts';
import { HubServer } from './hubs/hub-server.ts';
import { allowPages } from './hubs/origin.ts';
import { presenceHub } from './hubs/presence.ts';
import { daily } from './daily.ts';
import { demanderAttendus, offrirPlaces } from './presences/absencesSms.ts';
import { endPeriods } from './presences/finsPeriodes.ts';
import { beginDay } from './presences/joursPlanifies.ts';
import { Outbox } from './outbox.ts';
import { apiOf } from './http/routes.ts';
import type { Rules } from './rules.ts';
import { seed } from './seed.ts';
import { quote } from './sql.ts';
import { addPages } from './http/pages.ts';
import { compress } from './http/compress.ts';
import { at, day, now } from './time.ts';
import { sessionOf } from './session.ts';
import { settingsFrom, type Settings } from './settings.ts';

const largestBody = 50 * 1024 * 1024;

/**
 * Another site must not show the open session in a frame of its own, under its own buttons, nor lend our pages a script.
 * Theirs stand partly in the pages themselves, and the phone's database is WebAssembly.
 */
const policy = [
  "frame-ancestors 'self'",
  "script-src 'self' 'unsafe-inline' 'wasm-unsafe-eval'",
  // Older browsers draw a PDF as an object, and a report is one that the page has made.
  "object-src 'self' blob:",
  "base-uri 'self'",
].join('; ');

declare module 'fastify' {
  interface FastifyContextConfig {
    /** Also who is not signed in may send something here. */
    open?: true;
  }
}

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
  const outbox = new Outbox(common, Object.values(databases));

  const app = await createApp(common);
  const portOf = (one: FastifyInstance) =>
    (one.server.address() as AddressInfo | null)?.port ?? settings.port;
  const address = () => settings.address ?? `http://localhost:${portOf(app)}`;

  const rules = new RuleBook();
  for (const { value } of await defaultsOf<(on: Rules) => void>('**/*.rules.ts')) value(rules);
  for (const db of Object.values(databases)) {
    addEstChez(db);
    for (const [type, select] of rules.views) {
      db.raw.exec(`CREATE TEMP VIEW ${quote(type)} AS ${select}`);
      db.computed.add(type);
    }
    db.beforeChange = (type, id) => rules.prepare(db, type, id);
    db.heldOver = (type, rows) => rules.heldOver(type, { db, outbox, rows });
    db.onChange = (change, user) => rules.apply(change, { ...opened, db, outbox, address: address(), user });
  }
  await seed(opened, settings);
  await addDemoAccounts(opened, settings.demoPassword);
  addDemoChat(opened);
  for (const db of Object.values(databases)) {
    prepareSchedules(db);
    classerDocuments(db);
  }

  const hubs = new HubServer(opened, [presenceHub(databases), accueilHub(opened, outbox)]);
  announceSaves(opened, hubs);
  const hubApp = await createApp(common);
  allowPages(hubApp);
  hubs.addRoutes(hubApp);

  hubs.addRoutes(app);
  addEntityServices(app, opened, rules);
  const api = apiOf(app, opened, outbox, new FirstAnswers(opened, outbox), address);
  for (const { value } of await defaultsOf<(app: Api) => void>('**/*.api.ts')) value(api);
  addPages(app, () => portOf(hubApp));

  let clock: NodeJS.Timeout | undefined;

  return {
    ...opened,
    app,
    outbox,
    async listen() {
      const start = now();
      keepTime(opened, outbox, start);
      clock = setInterval(() => keepTime(opened, outbox, start), 60_000);
      await app.listen({ port: settings.port, host: 'localhost' });
      // Event streams have a port of their own, since browsers allow six connections to one address.
      await hubApp.listen({ port: settings.port && settings.port + 1, host: 'localhost' });
      return `http://localhost:${portOf(app)}`;
    },
    async close() {
      clearInterval(clock);
      hubs.close();
      await hubApp.close();
      await app.close();
      for (const db of Object.values(databases)) db.close();
      common.close();
    },
  };
}

/** Planned e-mails leave at their hour; agreements, planned days and periods keep theirs, whether anybody is there or not. */
function keepTime({ common, databases }: Databases, outbox: Outbox, start: string): void {
  outbox.collect();
  const duties = [
    (db: Db) => sendDue(db, outbox),
    (db: Db) => daily(db, 'agreements', (last) => beginAgreements(db, last)),
    (db: Db) => daily(db, 'answers', () => forgetAnswers(db)),
    (db: Db) => daily(db, 'paye', () => oublierPaye(db)),
    (db: Db) => daily(db, 'access', (last) => endAccess({ common, databases }, db, last)),
    beginDay,
    endPeriods,
    prepareSchedules,
    // Nobody wants an SMS at night. What a server without its night has missed leaves in the morning, too.
    (db: Db) =>
      now() >= at(day(), '08:00') &&
      now() < at(day(), '20:00') &&
      daily(db, 'alerts', (last) => sendAlerts(db, outbox, last)),
    // Only childcare centres are asked in their settings whether they want these.
    (db: Db) => db === databases.cpe && demanderAttendus(db, outbox, start),
    (db: Db) => db === databases.cpe && offrirPlaces(db, outbox),
  ];
  for (const db of Object.values(databases)) {
    for (const duty of duties) {
      // The next minute tries again.
      unattended(() => db.atomic(() => duty(db)));
    }
  }
}

/** Endpoints find the files of a form in its body, beside the other fields. */
async function readFile(part: MultipartFile): Promise<void> {
  const value: UploadedFile = { name: part.filename, content: await part.toBuffer() };
  Object.assign(part, { value });
}

async function createApp(common: DatabaseSync): Promise<FastifyInstance> {
  const app = Fastify({
    routerOptions: { caseSensitive: false },
    bodyLimit: largestBody,
    http: { maxHeaderSize: 65536 },
    forceCloseConnections: true,
  });
  await app.register(formbody, { bodyLimit: largestBody });
  await app.register(multipart, {
    limits: { fileSize: largestBody, files: 1, parts: 20 },
    attachFieldsToBody: 'keyValues',
    onFile: readFile,
  });
  app.setErrorHandler<Error & { statusCode?: number }>((error, { routeOptions }, reply) => {
    if (error instanceof Refusal) {
      return reply.code(error.status).send({ Message: error.message, ...error.details });
    }
    // The form's reader says no more of a body that breaks off.
    const isBrokenOff = error.message === 'Unexpected end of multipart data';
    const status = isBrokenOff ? 400 : (error.statusCode ?? 500);
    if (status >= 500) console.error(error);
    const fault = storageFault(error);
    const Message = fault
      ? `Le serveur ne peut rien enregistrer : ${fault}.`
      : status >= 500
        ? 'Le serveur a eu un problème. Réessayez dans un moment.'
        : status === 413
          ? `L'envoi dépasse ${routeOptions.bodyLimit / 1024 / 1024} Mo. Choisissez un fichier plus petit.`
          : 'La demande est illisible.';
    return reply.code(status).send({ Message });
  });
  // Strangers fill no memory: who must be signed in shows it before anything is read of what she sends.
  app.addHook('preParsing', async ({ raw, routeOptions }) => {
    if (!['GET', 'HEAD'].includes(raw.method!) && !routeOptions.config?.open) sessionOf(raw, common);
  });
  app.addHook('onSend', async (_request, reply) => {
    // What may be kept, as pictures and the applications themselves, says so.
    if (!reply.hasHeader('cache-control')) void reply.header('cache-control', 'no-store');
  });
  app.addHook('onSend', compress);
  app.addHook('onRequest', async (_request, reply) => {
    void reply.headers({
      'content-security-policy': policy,
      'referrer-policy': 'same-origin',
      'x-content-type-options': 'nosniff',
    });
  });
  app.setNotFoundHandler(({ method, url }, reply) =>
    reply.code(404).send({ Message: `Adresse inconnue : ${method} ${url.split('?')[0]}` }),
  );
  return app;
}

import 'fake-indexeddb/auto';
import { TestBed } from '@angular/core/testing';
import type { Device, DeviceDatabase, SqlResult, SqlStatement } from '#bridge/device';
import { namespace, services } from '#domain/entities/index';
import type { EntityType } from '#domain/entities/model';
import { Common } from '../common/common.ts';
import { events } from '../common/events.ts';
import { Datacontext } from './datacontext.ts';
import { Security } from './security.ts';

type Row = Readonly<Record<string, unknown>>;
interface SentEntity extends Row {
  readonly entityAspect: { readonly entityTypeName: string; readonly entityState: string };
}
interface Bundle {
  readonly entities: readonly SentEntity[];
  readonly saveOptions: { readonly tag: string };
}

/** The entity service as far as the data context knows it: rows by type, and what was saved. */
export class TestServer {
  /** An error refuses the query with that message. */
  rows: Record<string, readonly Row[] | Error> = {};
  readonly asked: string[] = [];
  readonly bundles: Bundle[] = [];
  /** Queries that came as forms. */
  readonly forms: URLSearchParams[] = [];
  /** What came other than queries and bundles. */
  readonly posted: { path: string; body: unknown }[] = [];
  /** Answers to queries stay on their way until then; they tell what was there when they left. */
  held?: Promise<void>;
  /** What gets lost of the next bundle: no answer ever comes. */
  lose?: () => 'request' | 'answer' | undefined;
  /** How the applications deal with a slow network. */
  settings: object | null = null;
  /** Answers the next bundles in the place of the server. */
  refuse?: () => Response | undefined;

  constructor() {
    vi.stubGlobal('fetch', async (url: string, init: RequestInit = {}) => {
      const lost = url.endsWith('SaveChanges') ? this.lose?.() : undefined;
      const answer = lost === 'request' ? undefined : this.answer(url, init);
      if (lost) await untilGivenUp(init.signal!);
      if (!init.method || init.method === 'GET') await this.held;
      return answer;
    });
  }

  /** The queries for a type. */
  of(type: string): string[] {
    return this.asked.filter((path) => path.split('?')[0] === type);
  }

  private answer(url: string, { method, body }: RequestInit): Response {
    const path = decodeURIComponent(
      new URL(url, 'http://localhost/').href.split(/\/breeze\/Breeze(?:Jira)?\//)[1] ?? '',
    );
    if (path === 'Metadata') return Response.json(metadata);
    if (path === 'SaveChanges') return this.save(JSON.parse(String(body)));
    if (url.endsWith('getSettings')) return Response.json(this.settings);
    if (!path) {
      if (method === 'POST')
        this.posted.push({ path: url.replace(/\?requestId=.*/, ''), body: JSON.parse(String(body)) });
      return this.refuse?.() ?? Response.json(null);
    }
    this.asked.push(path);
    if (body instanceof URLSearchParams) this.forms.push(body);
    const type = path.split('?')[0]!;
    const rows = this.rows[type] ?? [];
    if (rows instanceof Error) return Response.json({ Message: rows.message }, { status: 400 });
    // Selected fields are no entities, and say no type.
    if (path.includes('$select=')) return Response.json(rows);
    return Response.json(rows.map((row) => ({ $type: `${namespace}.${type}`, ...row })));
  }

  private save(bundle: Bundle): Response {
    this.bundles.push(bundle);
    return this.refuse?.() ?? this.accept(bundle);
  }

  private accept(bundle: Bundle): Response {
    const isNew = ({ id }: Row) => typeof id === 'number' && id < 0;
    const real = (id: unknown) => 1000 - Number(id);
    return Response.json({
      Entities: bundle.entities.map(({ entityAspect, ...row }) => ({
        ...row,
        ...(isNew(row) ? { id: real(row['id']) } : {}),
        $type: `${namespace}.${entityAspect.entityTypeName.split(':')[0]}`,
      })),
      KeyMappings: bundle.entities.filter(isNew).map(({ id, entityAspect }) => ({
        EntityTypeName: `${namespace}.${entityAspect.entityTypeName.split(':')[0]}`,
        TempValue: id,
        RealValue: real(id),
      })),
    });
  }
}

const untilGivenUp = (signal: AbortSignal) =>
  new Promise((_, reject) => signal.addEventListener('abort', () => reject(signal.reason)));

/** Tests run in Node, whose SQLite stands in for the phone's. */
declare const process: {
  getBuiltinModule(name: 'node:sqlite'): { readonly DatabaseSync: new (path: string) => Sqlite };
};
interface Sqlite {
  exec(sql: string): void;
  prepare(sql: string): {
    all(...values: readonly unknown[]): Record<string, never>[];
    run(...values: readonly unknown[]): { readonly changes: number };
  };
}

/** The device's database in memory. It outlives the application, as the real one does. */
export class TestDevice {
  private readonly sqlite = new (process.getBuiltinModule('node:sqlite').DatabaseSync)(':memory:');
  /** Every write fails with it. */
  failure?: Error;
  /** Another process holds the database: nothing can be read or written. */
  isLocked = false;

  constructor() {
    window.device = {
      platform: 'ios',
      id: 'test',
      network: { connected: true, onChange: () => () => undefined },
      database: { openDatabase: async () => this.database },
    } as Partial<Device> as Device;
  }

  private readonly database: DeviceDatabase = {
    transaction: async (statements) => {
      this.sqlite.exec('BEGIN');
      try {
        const results = statements.map((statement) => this.run(statement));
        this.sqlite.exec('COMMIT');
        return results;
      } catch (error) {
        this.sqlite.exec('ROLLBACK');
        throw error;
      }
    },
  };

  run([sql, values = []]: SqlStatement): SqlResult {
    if (this.isLocked) throw new Error('database is locked');
    if (this.failure && !sql.startsWith('SELECT')) throw this.failure;
    const statement = this.sqlite.prepare(sql);
    if (sql.startsWith('SELECT')) return { rows: statement.all(...values), rowsAffected: 0 };
    return { rows: [], rowsAffected: statement.run(...values).changes };
  }
}

/** The browser's locks, which pages leave behind when they are killed. */
export class TestLocks {
  private held = new Map<string, Promise<unknown>>();

  constructor() {
    Object.defineProperty(navigator, 'locks', { configurable: true, value: this });
  }

  request<T>(name: string, work: () => Promise<T>): Promise<T> {
    const done = (this.held.get(name) ?? Promise.resolve()).then(work);
    this.held.set(
      name,
      done.catch(() => undefined),
    );
    return done;
  }

  killPages(): void {
    this.held = new Map();
  }
}

/** A fresh start of the application, signed in unless the device says that it works without a connection. */
export async function startApplication(module = 'AB12CD_7', token = 'token'): Promise<Datacontext> {
  TestBed.resetTestingModule();
  if (!('locks' in navigator)) new TestLocks();
  sessionStorage.setItem('accessToken', token);
  sessionStorage.setItem('module', module);
  vi.spyOn(TestBed.inject(Security), 'isAccessTokenAboutToExpired').mockReturnValue(false);
  const datacontext = TestBed.inject(Datacontext);
  await datacontext.opened;
  await vi.waitFor(() => expect(datacontext.database.isDatabaseLoaded()).toBe(true));
  const isOnline = datacontext.database.isOnline();
  TestBed.inject(Common).broadcast(isOnline ? events.setAdapter : events.loadOfflineEntity);
  await datacontext.whenReady;
  return datacontext;
}

const types = Object.entries({ ...services.Breeze, ...services.BreezeJira } as Record<string, EntityType>);
const fullName = (type: string) => `${type}:#${namespace}`;

/** Both ends of a relation name it by the foreign key; further relations over the same key stand alone. */
function relations(type: string, { one = {}, many = {}, single = {} }: EntityType) {
  const seen = new Set<string>();
  const association = (key: string, name: string) => {
    const isFirst = !seen.has(key);
    seen.add(key);
    return isFirst ? key : `${type}.${name}`;
  };
  return [
    ...Object.entries(one).map(([nameOnServer, [to, field]]) => ({
      nameOnServer,
      entityTypeName: fullName(to),
      isScalar: true,
      associationName: association(`${type}.${field}`, nameOnServer),
      foreignKeyNamesOnServer: [field],
    })),
    ...Object.entries({ ...many, ...single }).map(([nameOnServer, [to, field]]) => ({
      nameOnServer,
      entityTypeName: fullName(to),
      isScalar: nameOnServer in single,
      associationName: association(`${to}.${field}`, nameOnServer),
      invForeignKeyNamesOnServer: [field],
    })),
  ];
}

const metadata = {
  metadataVersion: '1.0.5',
  namingConvention: 'noChange',
  localQueryComparisonOptions: 'caseInsensitiveSQL',
  structuralTypes: types.map(([shortName, type]) => {
    const { key = ['id'], fields } = type;
    return {
      shortName,
      namespace,
      defaultResourceName: shortName,
      autoGeneratedKeyType: fields[key[0]!] === 'Int32' ? 'Identity' : 'None',
      dataProperties: Object.entries(fields).map(([nameOnServer, dataType]) => ({
        nameOnServer,
        dataType,
        isNullable: !key.includes(nameOnServer),
        isPartOfKey: key.includes(nameOnServer),
      })),
      navigationProperties: relations(shortName, type),
    };
  }),
  resourceEntityTypeMap: Object.fromEntries(types.map(([type]) => [type, fullName(type)])),
};

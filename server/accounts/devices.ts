import { randomBytes } from 'node:crypto';
import type { DatabaseSync, SQLInputValue } from 'node:sqlite';
import { now } from '../time.ts';
import type { ClientName } from './clients.ts';

/** Where and on what a client's users sign in; an administrator may ask for an approval of every new device. */
export const application = 'Tolvanex';
/** Stands for all applications when advanced security is switched. */
const everyApplication = 'ALL_ZIV';

const tables = `
  CREATE TABLE IF NOT EXISTS place (id INTEGER PRIMARY KEY, client TEXT NOT NULL, ip TEXT NOT NULL, emplacement TEXT NOT NULL,
    allowed INTEGER NOT NULL DEFAULT 0, last_access TEXT NOT NULL, date_added TEXT NOT NULL, UNIQUE (client, ip));
  CREATE TABLE IF NOT EXISTS device (id INTEGER PRIMARY KEY, place_id INTEGER NOT NULL, email TEXT NOT NULL,
    device_id TEXT NOT NULL, description TEXT NOT NULL, allowed INTEGER NOT NULL, code TEXT,
    last_access TEXT NOT NULL, date_added TEXT NOT NULL, UNIQUE (place_id, email, device_id));
  CREATE TABLE IF NOT EXISTS device_decision (device_id INTEGER NOT NULL, allowed INTEGER NOT NULL, date TEXT NOT NULL,
    controlled_by TEXT NOT NULL);
  CREATE TABLE IF NOT EXISTS sign_in_device (sign_in TEXT NOT NULL, client TEXT NOT NULL, device INTEGER NOT NULL,
    PRIMARY KEY (sign_in, client));
  CREATE TABLE IF NOT EXISTS advanced_security (client TEXT PRIMARY KEY);
`;

interface Visit {
  client: ClientName;
  email: string;
  ip: string;
  /** Where the address stands, when the caller knows. */
  emplacement?: string;
  device_id: string;
  description: string;
  /** Now, unless it is told of afterwards. */
  time?: string;
}

export interface Device {
  id: number;
  email: string;
  device_id: string;
  description: string;
  emplacement: string;
  allowed: boolean;
  /** Kept while the attempt waits for a decision. */
  code: string | null;
  last_access: string;
  date_added: string;
}

const opened = new WeakMap<DatabaseSync, Devices>();

export function devicesOf(common: DatabaseSync): Devices {
  let devices = opened.get(common);
  if (!devices) opened.set(common, (devices = new Devices(common)));
  return devices;
}

export class Devices {
  readonly #db: DatabaseSync;

  constructor(db: DatabaseSync) {
    db.exec(tables);
    this.#db = db;
  }

  /** Records a sign-in and says whether its device may come in. */
  visit({
    client,
    email,
    ip,
    emplacement = placeNamed(ip),
    device_id,
    description,
    time = now(),
  }: Visit): Device {
    const place = this.#one(
      `INSERT INTO place (client, ip, emplacement, last_access, date_added) VALUES (?, ?, ?, ?, ?)
       ON CONFLICT DO UPDATE SET last_access = excluded.last_access RETURNING id, allowed`,
      [client, ip, emplacement, time, time],
    )!;
    const isEnforced = this.isEnforced(client);
    const isWelcome = !isEnforced || (!!place['allowed'] && !this.#isRefused([client, email, device_id]));
    const code = isWelcome ? null : randomBytes(8).toString('hex');
    const { id } = this.#one(
      `INSERT INTO device (place_id, email, device_id, description, allowed, code, last_access, date_added)
       VALUES (?, ?, ?, ?, ?, ?, ?, ?)
       ON CONFLICT DO UPDATE SET last_access = excluded.last_access, description = excluded.description,
         allowed = allowed OR ?, code = CASE WHEN NOT allowed THEN coalesce(code, excluded.code) END RETURNING id`,
      [
        ...[place['id']!, email, device_id, description, isWelcome ? 1 : 0, code, time, time],
        // While nobody has to be approved, it comes in and stays as the administration left it.
        isEnforced && isWelcome ? 1 : 0,
      ],
    )!;
    const device = this.find(client, Number(id))!;
    return { ...device, allowed: device.allowed || isWelcome };
  }

  /** What the administration has said last of a device holds at other places too: none lets it in by itself. */
  #isRefused(visitor: readonly [client: ClientName, email: string, device_id: string]): boolean {
    const last = this.#one(
      `SELECT c.allowed FROM device_decision c JOIN device d ON d.id = c.device_id JOIN place p ON p.id = d.place_id
       WHERE p.client = ? AND d.email = ? AND d.device_id = ? ORDER BY c.rowid DESC LIMIT 1`,
      [...visitor],
    );
    return !!last && !last['allowed'];
  }

  /** Somebody has signed in to this account on it. Without a name it can't be told from others. */
  isKnown(email: string, device_id: string): boolean {
    const known = 'SELECT 1 FROM device WHERE email = ? AND device_id = ? AND allowed';
    return !!device_id && !!this.#one(known, [email, device_id]);
  }

  /** Ties a sign-in to the devices, one a client, through which it came. */
  bind(signIn: string, devices: ReadonlyMap<ClientName, Device>): void {
    this.#db.exec('DELETE FROM sign_in_device WHERE sign_in NOT IN (SELECT id FROM sign_in)');
    const tie = this.#db.prepare('INSERT INTO sign_in_device VALUES (?, ?, ?)');
    for (const [client, { id }] of devices) tie.run(signIn, client, id);
  }

  /**
   * A device opens nothing where the client has not let it in: it is blocked, waits for an approval, or needed none as its
   * user's file was closed. Elsewhere it works.
   */
  letsIn(signIn: string, client: ClientName): boolean {
    const allowed = `SELECT 1 FROM sign_in_device s JOIN device d ON d.id = s.device
      WHERE s.sign_in = ? AND s.client = ? AND d.allowed`;
    return !this.isEnforced(client) || !!this.#one(allowed, [signIn, client]);
  }

  /** Approves the device of a sign-in, also where it has opened another client alone. */
  letIn(signIn: string, client: ClientName, by: string): void {
    const known = this.#one(
      `SELECT d.email, d.device_id, d.description, p.ip, p.emplacement
       FROM sign_in_device s JOIN device d ON d.id = s.device JOIN place p ON p.id = d.place_id
       WHERE s.sign_in = ? ORDER BY s.client = ? DESC`,
      [signIn, client],
    ) as unknown as Omit<Visit, 'client'> | undefined;
    if (!known) return;
    const { id } = this.visit({ ...known, client });
    this.decide(client, id, true, by);
    this.#db.prepare('INSERT OR REPLACE INTO sign_in_device VALUES (?, ?, ?)').run(signIn, client, id);
  }

  isEnforced(client: ClientName): boolean {
    return !!this.#one('SELECT 1 FROM advanced_security WHERE client = ?', [client]);
  }

  enforce(client: ClientName, app: string, enforced: boolean): void {
    if (app !== application && app !== everyApplication) return;
    const change = enforced
      ? 'INSERT OR IGNORE INTO advanced_security VALUES (?)'
      : 'DELETE FROM advanced_security WHERE client = ?';
    this.#db.prepare(change).run(client);
  }

  /** The places of a client, and which of them this address is. */
  places(client: ClientName, ip: string) {
    const places = this.#all('SELECT * FROM place WHERE client = ? ORDER BY emplacement', [client]);
    return places.map((place) => ({
      ...place,
      app: application,
      current: (place as { ip?: unknown }).ip === ip,
    }));
  }

  allowPlace(client: ClientName, id: number, allowed: boolean): void {
    this.#db
      .prepare('UPDATE place SET allowed = ? WHERE id = ? AND client = ?')
      .run(allowed ? 1 : 0, id, client);
  }

  /** One row for each e-mail address at each place. */
  visitors(client: ClientName) {
    return this.#all(
      `SELECT min(d.id) id, d.place_id ip_client_id, d.email, max(d.last_access) last_access, min(d.date_added) date_added,
         sum(d.allowed) device_count_allowed, sum(NOT d.allowed) device_count_blocked
       FROM device d JOIN place p ON p.id = d.place_id WHERE p.client = ? GROUP BY d.place_id, d.email`,
      [client],
    );
  }

  find(client: ClientName, id: number): Device | undefined {
    return this.#devices('p.client = ? AND d.id = ?', [client, id])[0];
  }

  /** An attempt, for whoever holds its code. */
  attempt(id: number, code: string): (Device & { client: ClientName }) | undefined {
    return this.#devices('d.id = ? AND d.code = ?', [id, code])[0];
  }

  /** An attempt with her own account, which a letter has told her of. */
  attemptWith(email: string, id: number): (Device & { client: ClientName }) | undefined {
    return this.#devices('d.id = ? AND d.email = ? AND d.code IS NOT NULL', [id, email])[0];
  }

  at(client: ClientName, placeId: number, email: string): Device[] {
    return this.#devices('p.client = ? AND d.place_id = ? AND d.email = ? COLLATE NOCASE', [
      client,
      placeId,
      email,
    ]);
  }

  waiting(client: ClientName): Device[] {
    return this.#devices('p.client = ? AND d.code IS NOT NULL AND NOT d.allowed', [client]);
  }

  decide(client: ClientName, id: number, allowed: boolean, by: string): void {
    if (!this.find(client, id)) return;
    // An allowed attempt keeps its code: the prompt that shows it asks once more and closes.
    this.#db
      .prepare('UPDATE device SET allowed = ?, code = CASE WHEN ? THEN code END WHERE id = ?')
      .run(allowed ? 1 : 0, allowed ? 1 : 0, id);
    this.#db.prepare('INSERT INTO device_decision VALUES (?, ?, ?, ?)').run(id, allowed ? 1 : 0, now(), by);
  }

  decisions(id: number) {
    return this.#all(
      'SELECT allowed, date, controlled_by FROM device_decision WHERE device_id = ? ORDER BY date DESC, rowid DESC',
      [id],
    );
  }

  #devices(where: string, values: SQLInputValue[]) {
    return this.#all(
      `SELECT d.*, p.client, p.emplacement FROM device d JOIN place p ON p.id = d.place_id WHERE ${where} ORDER BY d.id`,
      values,
    ) as unknown as (Device & { client: ClientName })[];
  }

  #one(text: string, values: SQLInputValue[]) {
    return this.#db.prepare(text).get(...values);
  }

  #all(text: string, values: SQLInputValue[]) {
    return this.#db
      .prepare(text)
      .all(...values)
      .map((row) => ('allowed' in row ? { ...row, allowed: !!row['allowed'] } : row));
  }
}

/** The real service looks the place up; here only this computer calls. */
const placeNamed = (ip: string) => (/^(127\.|::1|::ffff:127\.)/.test(ip) ? 'Cet ordinateur' : ip);

import type { Row } from '#domain/entities/index';
import type { Weekday } from '#domain/rules/cycle';
import type { Db } from '../db.ts';

/** What stands in a link with each partner service. Passwords are checked and forgotten, never kept. */
interface Liens {
  /** The parents' journal. */
  app: object;
  /** The communication notebook. */
  norvise: object;
  perfoStrategique: object;
  /** Which of the two ask parents to confirm absences. */
  absences: { readonly ribambo?: boolean; readonly norvise?: boolean };
  /** Each installation has an account of its own. */
  hophop: { readonly email: string };
  place05: Place05;
  /** The accounting software, where people's files come from it. */
  comptable: object;
  /** People's files as they came from there last, by kind and file number: also once the link has ended. */
  dossiersRecus: Readonly<Record<string, Partial<Row<'personne'>>>>;
  /** What each door's controller was told last. */
  porte: readonly Permission[];
  employeurd: { readonly cie_number: string; readonly active: boolean };
}
interface Place05 {
  readonly login: string;
  /** The partner accepted the password. */
  readonly valid: boolean;
  /** When everything was fetched. */
  readonly syncs: readonly string[];
}
/** A badge opens the door on these days, between these hours. */
export interface Permission {
  readonly code: string;
  readonly jours: readonly Weekday[];
  readonly debut: string;
  readonly fin: string;
}
type Service = keyof Liens;

/** The link with a service, of the client or of one installation; undefined when there is none. */
export function lienAvec<S extends Service>(db: Db, service: S, site = 0): Liens[S] | undefined {
  const row = db.prepare('SELECT contenu FROM _lien WHERE service = ? AND site = ?').get(service, site);
  return row && (JSON.parse(String(row['contenu'])) as Liens[S]);
}

export function lier<S extends Service>(db: Db, service: S, contenu: Liens[S], site = 0): void {
  db.prepare('INSERT OR REPLACE INTO _lien (service, site, contenu) VALUES (?, ?, ?)').run(
    service,
    site,
    JSON.stringify(contenu),
  );
}

export function delier(db: Db, service: Service, site = 0): void {
  db.prepare('DELETE FROM _lien WHERE service = ? AND site = ?').run(service, site);
}

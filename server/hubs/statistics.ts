import type { Db } from '../db.ts';
import { day } from '../time.ts';

/** What the home dashboard shows, one list an event, one row an installation. */
export function statistics(db: Db): Record<string, unknown[]> {
  const today = day();
  return {
    dashboard_enfants_presents: db.all('installation').map(({ id }) => ({ installation_id: id, today })),
  };
}

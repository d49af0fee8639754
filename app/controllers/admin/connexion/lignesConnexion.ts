import { writeDateTime } from '#kit/fields/write';
import type { IpClient, IpClientEmail } from './connexionService.ts';

/** Days before today that a period reaches back; null: from the beginning. */
export const periodes = [
  { jours: 0, label: "Aujourd'hui", court: 'Auj.' },
  { jours: 6, label: 'Depuis 7 jours', court: '7 j.' },
  { jours: 29, label: 'Depuis 30 jours', court: '30 j.' },
  { jours: null, label: 'Tout', court: 'Tout' },
] as const;

/** Midnight some days ago, written so that later times compare as greater. */
export function seuil(now: Date, jours: number): string {
  return writeDateTime(new Date(now.getFullYear(), now.getMonth(), now.getDate() - jours));
}

export const ecrit = (date: string): string => writeDateTime(new Date(date));

/** An address, with all places of an application from which it signed in. */
export interface LigneConnexion {
  readonly email: string;
  readonly ipClients: readonly IpClient[];
  readonly device_count_allowed: number;
  readonly device_count_blocked: number;
  readonly last_access_str: string;
  readonly date_added_str: string;
  readonly filter_text: string;
}

export function lignesConnexion(
  emails: readonly IpClientEmail[],
  ipClients: readonly IpClient[],
  application: string,
  depuis: string | null,
): LigneConnexion[] {
  const places = new Map(ipClients.filter(({ app }) => app === application).map((one) => [one.id, one]));
  const lignes = new Map<string, LigneConnexion>();
  for (const { email, ip_client_id, device_count_allowed, device_count_blocked, ...dates } of emails) {
    const place = places.get(ip_client_id);
    const last = ecrit(dates.last_access);
    const added = ecrit(dates.date_added);
    if (!place || (depuis && last < depuis)) continue;
    const before = lignes.get(email);
    lignes.set(email, {
      email,
      ipClients: [...(before?.ipClients ?? []), place],
      device_count_allowed: (before?.device_count_allowed ?? 0) + device_count_allowed,
      device_count_blocked: (before?.device_count_blocked ?? 0) + device_count_blocked,
      last_access_str: before && before.last_access_str > last ? before.last_access_str : last,
      date_added_str: before && before.date_added_str < added ? before.date_added_str : added,
      filter_text: `${email} ${last} ${added}`,
    });
  }
  return [...lignes.values()];
}

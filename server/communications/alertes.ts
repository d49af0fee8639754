import type { Row } from '#domain/entities/index';
import type { Db } from '../db.ts';
import { estPartie } from '../personnes/employes.ts';
import { html } from '../html.ts';
import { lienAvec } from '../partenaires/liens.ts';
import type { Outbox } from '../outbox.ts';

const [parents, none] = [3, 212];

/** How a client begins to use an alert. */
export const usualSetting = ({
  id,
  description,
  type,
  send_type,
  sujet,
  message,
  message2,
}: Row<'rappel'>): Partial<Row<'rappel_bc'>> => ({
  rappel_id: id,
  rappel_description: description,
  statut: type === parents ? 3 : type,
  sujet,
  template: message,
  template2: message2,
  send_type,
  frequence_rappel: none,
  unite_rappel: 1,
  frequence_rappel_suivi: none,
  unite_rappel_suivi: 0,
});

/** The alert that offers parents a place that falls free. */
export const proposerPlaces = 10;

/** Places are offered by SMS alone: not while another product asks parents about absences. */
export const canUse = (db: Db, rappel_id: number | null): boolean =>
  rappel_id !== proposerPlaces || !Object.values(lienAvec(db, 'absences') ?? {}).includes(true);

const usersIncluded: readonly unknown[] = [1, 2];

/** Writes to the users who receive an alert, where the client uses it. Its texts name the values as `?{parent}`. */
export function alertUsers(
  { db, outbox }: { readonly db: Db; readonly outbox: Outbox },
  rappel_id: number,
  values: Readonly<Record<string, string>>,
): void {
  const setting = db.one('rappel_bc', { rappel_id });
  if (!setting || !usersIncluded.includes(setting.statut)) return;
  const fill = (text: string | null, write: (value: string) => string) =>
    (text ?? '').replace(/\?\{(\w+)\}/g, (name, field: string) =>
      Object.hasOwn(values, field) ? write(values[field]!) : name,
    );
  const subject = fill(setting.sujet, (value) => value);
  const message = fill(setting.template2, (value) => html`${value}`.text);
  for (const { personne_id } of db.all('rappel_personne', { rappel_id })) {
    const personne = db.one('personne', { id: personne_id });
    if (personne?.usager && !estPartie(personne)) outbox.send('email', personne.usager, { subject, message });
  }
}

import { alerte, droit, uniteRappel } from '#domain/entities/codes';
import type { Row } from '#domain/entities/index';
import { de } from '#domain/rules/noms';
import { premiersReglages } from '#domain/rules/rappels';
import type { Db } from '../db.ts';
import { estPartie } from '../personnes/employes.ts';
import { accepte, byAddress, byPhone } from '../personnes/destinataires.ts';
import { html, plainText } from '../html.ts';
import { lienAvec } from '../partenaires/liens.ts';
import type { Outbox } from '../outbox.ts';
import { sendSms } from './sms.ts';

/** How a client begins to use an alert; nobody is reminded again until the office says so. */
export const usualSetting = (rappel: Row<'rappel'>): Partial<Row<'rappel_bc'>> => ({
  ...premiersReglages(rappel),
  frequence_rappel_suivi: uniteRappel.aucune,
  unite_rappel_suivi: 0,
});

/** Places are offered by SMS alone: not while another product asks parents about absences. */
export const canUse = (db: Db, rappel_id: number | null): boolean =>
  rappel_id !== alerte.proposerPlaces || !Object.values(lienAvec(db, 'absences') ?? {}).includes(true);

/** The client uses this alert. */
export const isOn = (db: Db, rappel_id: number): boolean => !!db.one('rappel_bc', { rappel_id })?.statut;

interface Nouvelle {
  /** What the texts of the alert name as `?{nom}`. */
  readonly values: Readonly<Record<string, string>>;
  /** The employees or parents whom it concerns. */
  readonly concernes?: readonly Row<'personne'>[];
  /** Where it happened, for alerts that users hear of their own installations alone. */
  readonly installations?: readonly (number | null)[];
  /** What an SMS asks the parents of a child: the answers are looked for under it. `place`: the child whose place it offers. */
  readonly question?: { readonly enfant: string; readonly place?: string };
}

const toUsers: readonly unknown[] = [1, 2];
const toConcerned: readonly unknown[] = [1, 3];
const sms = 1;

/** What users read, with the values in the place of their names: the text once for each, below one subject. */
export function textesDe(
  { sujet, template2 }: Pick<Row<'rappel_bc'>, 'sujet' | 'template2'>,
  ...all: readonly Nouvelle['values'][]
): { readonly subject: string; readonly message: string } {
  const fill = (text: string | null, values: Nouvelle['values'], write: (value: string) => string) =>
    (text ?? '').replace(/(\bde )?\?\{(\w+)\}/g, (name, before: string | undefined, field: string) => {
      if (!Object.hasOwn(values, field)) return name;
      return write(before ? de(values[field]!) : values[field]!);
    });
  return {
    subject: fill(sujet, ensemble(all), (value) => value),
    message: all.map((values) => fill(template2, values, (value) => html`${value}`.text)).join(''),
  };
}

/** "Léa Roy et 59 autres", "2027-06-30" */
function ensemble(all: readonly Nouvelle['values'][]): Nouvelle['values'] {
  const fields = Object.keys(all[0] ?? {}).map((field) => {
    const [first, ...others] = new Set(all.map((values) => values[field]!));
    const more = others.length > 1 ? `${others.length} autres` : others[0];
    return [field, more ? `${first} et ${more}` : first!];
  });
  return Object.fromEntries(fields);
}

/** Sends an alert to those whom the client has chosen, where it uses it: to each one message, of all that concerns her. */
export function alerter(
  context: { readonly db: Db; readonly outbox: Outbox },
  rappel_id: number,
  ...nouvelles: readonly Nouvelle[]
): void {
  const { db, outbox } = context;
  const setting = db.one('rappel_bc', { rappel_id });
  if (!setting) return;
  const { statut, template, template2, send_type } = setting;
  const [placesOf, isOpen] =
    send_type === sms ? [byPhone, accepte('sms_actif')] : [byAddress, accepte('email_actif')];
  const send = (template2: string | null, readersOf: (nouvelle: Nouvelle) => readonly Row<'personne'>[]) => {
    const all = nouvelles.flatMap((nouvelle) => {
      const readers = readersOf(nouvelle).filter((personne) => !estPartie(personne) && isOpen(personne));
      return [...placesOf(readers)].map(([place, personne]) => ({ place, personne, ...nouvelle }));
    });
    for (const [place, own] of Map.groupBy(all, ({ place }) => place)) {
      const { subject, message } = textesDe({ ...setting, template2 }, ...own.map(({ values }) => values));
      if (send_type !== sms) {
        outbox.send('email', place, { subject, message });
        continue;
      }
      const id = sendSms(context, own[0]!.personne, plainText(message));
      for (const { question } of own)
        if (question)
          db.prepare('INSERT INTO _question (message, rappel_id, enfant, place) VALUES (?, ?, ?, ?)').run(
            id,
            rappel_id,
            question.enfant,
            question.place ?? null,
          );
    }
  };
  if (toUsers.includes(statut)) send(template2, ({ installations }) => abonnes(db, rappel_id, installations));
  if (toConcerned.includes(statut)) send(template, ({ concernes = [] }) => concernes);
}

/** The users who receive an alert. Nobody subscribes to that of a positive declaration: it is for administrators. */
function abonnes(db: Db, rappel_id: number, installations?: Nouvelle['installations']): Row<'personne'>[] {
  const ids = [
    ...db.all('rappel_personne', { rappel_id }),
    ...(rappel_id === alerte.declarationPositive
      ? db.all('role_personne', { role_id: droit.administration })
      : []),
  ].map(({ personne_id }) => personne_id);
  const places = Map.groupBy(
    db.all('educatrice_installation', { personne_id: ids }),
    ({ personne_id }) => personne_id,
  );
  const isMeant = ({ id }: Row<'personne'>) => {
    const own = places.get(id);
    return (
      !installations?.length || !own || own.some((place) => installations.includes(place.installation_id))
    );
  };
  return db.all('personne', { id: [...new Set(ids)] }).filter(isMeant);
}

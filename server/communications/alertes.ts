import { droit } from '#domain/entities/codes';
import type { Row } from '#domain/entities/index';
import { de } from '#domain/rules/noms';
import type { Db } from '../db.ts';
import { estPartie } from '../personnes/employes.ts';
import { byAddress, byPhone } from '../destinataires.ts';
import { html, plainText } from '../html.ts';
import { lienAvec } from '../partenaires/liens.ts';
import type { Outbox } from '../outbox.ts';
import { sendSms } from './sms.ts';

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

/** Alerts of which the back-end knows the occasion. */
export const alerte = {
  anniversaire: 1,
  entente: 2,
  premiersSoins: 3,
  empechement: 4,
  confirmerAbsences: 5,
  reponseSms: 7,
  puceOublieeParent: 18,
  puceOublieeEducatrice: 19,
  declarationPositive: 21,
} as const;

/** The client uses this alert. */
export const isOn = (db: Db, rappel_id: number): boolean => !!db.one('rappel_bc', { rappel_id })?.statut;

interface Nouvelle {
  /** What the texts of the alert name as `?{nom}`. */
  readonly values: Readonly<Record<string, string>>;
  /** The employees or parents whom it concerns. */
  readonly concernes?: readonly Row<'personne'>[];
  /** Where it happened, for alerts that users hear of their own installations alone. */
  readonly installations?: readonly (number | null)[];
}

const toUsers: readonly unknown[] = [1, 2];
const toConcerned: readonly unknown[] = [1, 3];
const sms = 1;

/** What users read, with the values in the place of their names. */
export function textesDe(
  { sujet, template2 }: Pick<Row<'rappel_bc'>, 'sujet' | 'template2'>,
  values: Nouvelle['values'],
): { readonly subject: string; readonly message: string } {
  const fill = (text: string | null, write: (value: string) => string) =>
    (text ?? '').replace(/(\bde )?\?\{(\w+)\}/g, (name, before: string | undefined, field: string) => {
      if (!Object.hasOwn(values, field)) return name;
      return write(before ? de(values[field]!) : values[field]!);
    });
  return {
    subject: fill(sujet, (value) => value),
    message: fill(template2, (value) => html`${value}`.text),
  };
}

/** Sends an alert to those whom the client has chosen, where it uses it. */
export function alerter(
  context: { readonly db: Db; readonly outbox: Outbox },
  rappel_id: number,
  { values, concernes = [], installations }: Nouvelle,
): void {
  const { db, outbox } = context;
  const setting = db.one('rappel_bc', { rappel_id });
  if (!setting) return;
  const { statut, template, template2, send_type } = setting;
  const send = (personnes: readonly Row<'personne'>[], template: string | null) => {
    const { subject, message } = textesDe({ ...setting, template2: template }, values);
    const present = personnes.filter((personne) => !estPartie(personne));
    if (send_type === sms)
      for (const personne of byPhone(present).values()) sendSms(context, personne, plainText(message));
    else for (const address of byAddress(present).keys()) outbox.send('email', address, { subject, message });
  };
  if (toUsers.includes(statut)) send(abonnes(db, rappel_id, installations), template2);
  if (toConcerned.includes(statut)) send(concernes, template);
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

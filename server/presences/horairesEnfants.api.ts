import { codeJour, planifieDans } from '#domain/entities/codes';
import type { Row } from '#domain/entities/index';
import { noteDuJour, sansCode } from '#domain/rules/notesDuJour';
import { api, type Call, check, day, notFound, refuse, sql, droit } from '../api.ts';
import type { Db } from '../db.ts';
import { formerOf } from '../entity-service/former.ts';
import { acquaintance } from '../entity-service/sight.ts';
import { joursEntente, joursFermes, type JourPrevu } from '../ententes/ententes.ts';
import { enfantsOf, lieuOf } from '../ententes/enfantsPrevus.ts';
import { childrenOf } from '../personnes/parents.ts';
import { within } from '../rules.ts';
import { corrigerPeriode } from './corrections.ts';
import { estAuxParents } from './joursPlanifies.ts';
import { periodesOrdonnees } from './periodesEcole.ts';
import { holds, isParent, type Session } from '../session.ts';

const change = {
  personneId: 'text',
  paramDateDebut: 'date',
  paramDateFin: 'date',
  horairecodeId: 'integer',
  note: 'text?',
  services: ['integer'],
} as const;

/** The planned attendance of children: agreements as dated days, and what differs from them. */
export default api((all) => {
  const app = all.for(droit.administration);

  /** Every day of every child, so that a replacement can be planned on any of them. */
  app.get('/api/horaires/ententes', ({ db, query }) => {
    return enfantsOf(db, query).map(({ enfant, jours, dates }) => ({
      personne_id: enfant.id,
      ententes: dates.flatMap((date) => {
        const own = jours
          .filter((jour) => jour.date === date)
          .map((jour) => ({ date, code: jour.code, ...lieuOf(jour) }));
        return own.length ? own : [{ date, code: '' as const, mf_id: null, installation_id: null }];
      }),
    }));
  });

  app.get('/api/horaires/horaire_enfants', ({ db, query }) => {
    return enfantsOf(db, query).map(({ enfant: { id, nom, prenom, statut, mf_id, bc_id } }) => ({
      id,
      nom,
      prenom,
      statut,
      mf_id,
      bc_id,
    }));
  });

  /** Writes a code on the days on which the child is expected. */
  app.post('/api/horaires/update_horaire', ({ db, body }) => {
    return plan(db, body, ({ code }) => !!code).length;
  });
  app.post('/api/horaires/delete_horaire', ({ db, body }) => {
    return unplan(db, body).length;
  });

  /** Closes some days for some children, or opens them again. */
  app.post('/api/horaires/batchUpdate', ({ db, body }) => {
    const { action, enfantIds, startDate, days } = check(body, {
      action: 'text',
      enfantIds: ['text'],
      startDate: 'date',
      days: ['integer'],
    });
    if (action !== 'ferie' && action !== 'supprimerFerie') refuse(`Action inconnue : ${action}.`);
    const enfants = db.all('personne', { id: enfantIds });
    const dates = days.map((number) => day(number - 1, startDate));
    const planned = (enfant: Row<'personne'>, date: string) =>
      db.all('horaire', { type: 0, personne_id: enfant.id, start_time: date });
    for (const enfant of enfants)
      for (const date of dates) {
        if (action === 'ferie') close(db, enfant, date, planned(enfant, date));
        else
          planned(enfant, date)
            .filter(isFerie)
            .forEach((row) => reopen(db, row));
      }
    return true;
  });

  // Parents of a school see and announce their children's days here.
  const families = all.forFamilies(droit.enfants);
  families.get('/api/horairesEcole/groupes', (call) => {
    const { db } = call;
    const ids = new Set(enfantsDe(call).flatMap(({ jours }) => jours.map((jour) => lieuOf(jour).mf_id)));
    return db
      .all('milieu_familial', sql`id IN ${[...ids]} ORDER BY sortable(nom)`)
      .map(({ id, nom }) => ({ id, nom }));
  });
  families.get('/api/horairesEcole/searchEnfantList', (call) => {
    return enfantsDe(call).map(({ enfant: { id, nom, prenom, mf_id, couleur_photo } }) => ({
      id,
      nom,
      prenom,
      mf_id,
      couleurPhoto: couleur_photo,
    }));
  });
  families.get('/api/horairesEcole/horaire_enfants', (call) => {
    return enfantsDe(call).map(({ enfant: { id, nom, prenom, couleur_photo, bc_id, mf_id } }) => ({
      id,
      nom,
      prenom,
      couleur_photo,
      bc_id,
      mf_id,
    }));
  });
  families.get('/api/horairesEcole/ententes', (call) => {
    const { db } = call;
    const services = new Map(periodesOrdonnees(db).map(({ id, description }) => [id, description]));
    const rank = [...services.keys()];
    const rankOf = ({ semaine }: JourPrevu) => rank.indexOf(semaine.service_id);
    const closed = joursFermes(db);
    return enfantsDe(call).map(({ enfant, jours, dates }) => ({
      personne_id: enfant.id,
      ententes: avecPresences(db, enfant.id!, jours, [dates[0]!, dates.at(-1)!])
        .filter(({ date }) => !closed.has(date))
        .sort((a, b) => a.date.localeCompare(b.date) || rankOf(a) - rankOf(b))
        .map(({ date, code, semaine: { service_id } }) => ({
          date,
          service_id,
          service_nom: services.get(service_id) ?? null,
          code,
        })),
    }));
  });
  families.post('/api/horairesEcole/checkIfOverrideHoraire', ({ db, body, user }) => {
    const { personneId, list } = check(body, {
      personneId: 'text',
      list: [{ serviceId: 'integer', date: 'date' }],
    });
    admit(db, user, personneId);
    return list.some(({ serviceId, date }) =>
      db.one('horaire', {
        personne_id: personneId,
        type: 0,
        service_id: serviceId,
        start_time: day(0, date),
      }),
    );
  });
  families.post('/api/horairesEcole/update_horaire', ({ db, body, user }) => {
    const { services, personneId, paramDateDebut, horairecodeId } = check(body, change);
    admit(db, user, personneId);
    if (paramDateDebut < day()) admitCorrection(user);
    // The school's schedule shows no weekends: what stood there could never be taken back.
    const isWeekday = (date: string) => ![0, 6].includes(new Date(date).getDay());
    const note = isParent(user) ? 'note_employe' : 'description';
    const taken: Row<'horaire'>[] = [];
    const isFree = ({ date: start_time, semaine: { service_id } }: JourPrevu) => {
      const known = db.one('horaire', { personne_id: personneId, type: 0, service_id, start_time });
      if (!known || known.horairecode_id === horairecodeId || estAuxParents(db, known)) return true;
      taken.push(known);
      return false;
    };
    const planned = plan(
      db,
      body,
      (jour) =>
        isWeekday(jour.date) &&
        services.includes(jour.semaine.service_id!) &&
        (!isParent(user) || isFree(jour)),
      note,
    );
    if (taken.length) tellTaken(db, taken, planned.length > 0);
    for (const row of planned.filter(isPast)) corrigerPeriode(db, row);
    return planned.length;
  });
  all.for(droit.enfants).post('/api/horairesEcole/delete_horaire', ({ db, body, user }) => {
    const { personneId, paramDateDebut, services } = check(body, change);
    admit(db, user, personneId);
    if (paramDateDebut < day()) admitCorrection(user);
    const gone = unplan(db, body, sql`service_id IN ${services}`);
    for (const row of gone.filter(isPast)) corrigerPeriode(db, row, true);
    return gone.length;
  });
});

const isPast = ({ start_time }: Row<'horaire'>) => !!start_time && start_time < day();

/** What is planned for a day that is over corrects its attendance. */
function admitCorrection(user: Session): void {
  if (!holds(user, [droit.bureau, droit.heuresEnfants]))
    refuse('Cette journée est passée : seul le bureau du service de garde peut la corriger.');
}

/** The staff plans everybody's days; parents those of their children. */
function plannedBy(db: Db, user: Session): (personneId: string) => boolean {
  if (!isParent(user)) return acquaintance(db, user);
  const own = childrenOf(db, user.personneId, user.personneTypeId);
  return (personneId) => own.includes(personneId);
}

function admit(db: Db, user: Session, personneId: string): void {
  if (!plannedBy(db, user)(personneId)) notFound('Enfant inconnu.');
}

function enfantsDe({ db, user, query }: Call) {
  const isTheirs = plannedBy(db, user);
  return enfantsOf(db, query).filter(({ enfant }) => isTheirs(enfant.id!));
}

/** What is planned for a child on a day, apart from the agreement. */
const jourOf = (
  { id, bc_id, mf_id, installation_id }: Row<'personne'>,
  date: string,
): Partial<Row<'horaire'>> => ({
  personne_id: id,
  bc_id,
  mf_id,
  installation_id,
  start_time: date,
  end_time: day(1, date),
  type: 0,
  mod: planifieDans.horaireEnfants,
});

const isFerie = ({ horairecode_id }: Row<'horaire'>) => horairecode_id === codeJour.ferie;

/** One holiday takes the place of all codes of a child's day, and keeps what was written beside them. */
function close(db: Db, enfant: Row<'personne'>, date: string, planned: readonly Row<'horaire'>[]): void {
  const notes = (field: 'description' | 'note_employe') =>
    planned.reduce<string | null>((all, row) => noteDuJour(all, null, row[field]), null);
  db.remove('horaire', { id: planned.map(({ id }) => id) });
  db.save('horaire', {
    ...jourOf(enfant, date),
    horairecode_id: codeJour.ferie,
    description: notes('description'),
    note_employe: notes('note_employe'),
  });
}

function reopen(db: Db, row: Row<'horaire'>): void {
  const rest = sansCode(row);
  if (rest) db.save('horaire', { id: row.id, ...rest });
  else db.remove('horaire', { id: row.id });
}

/**
 * The periods of an agreement, and those beside it in which the pupil was there all the same: a departure that was
 * forgotten can be completed only here.
 */
function avecPresences(
  db: Db,
  personne_id: string,
  agreed: readonly JourPrevu[],
  [start, end]: readonly [string, string],
): JourPrevu[] {
  const jours = [...agreed];
  const ofPupil = sql`personne_id = ${personne_id} AND service_id IS NOT NULL`;
  const records = db.all('presence_histo', sql`${ofPupil} AND ${within('start_time', start, end)}`);
  for (const { id, start_time, service_id, mf_id, installation_id } of records) {
    const date = day(0, start_time!);
    if (jours.some((jour) => jour.date === date && jour.semaine.service_id === service_id)) continue;
    const lieu = { mf_id, installation_id };
    jours.push({ date, code: '', contrat: { personne_id, ...lieu }, semaine: { id, service_id, ...lieu } });
  }
  return jours;
}

/** Writes a code on those days of the agreements that fit and are open; what was planned there takes it over. */
function plan(
  db: Db,
  body: unknown,
  fits: (jour: JourPrevu) => boolean,
  ownNote: 'description' | 'note_employe' = 'description',
): Row<'horaire'>[] {
  const { personneId, paramDateDebut, paramDateFin, horairecodeId, note } = check(body, change);
  const enfant = db.one('personne', { id: personneId }) ?? notFound('Enfant inconnu.');
  if (!horairecodeId) return [];
  const closed = joursFermes(db);
  const agreed = joursEntente(db, paramDateDebut, paramDateFin, personneId);
  const jours = avecPresences(db, personneId, agreed, [paramDateDebut, paramDateFin]).filter(
    (jour) => !closed.has(jour.date) && fits(jour),
  );
  const former = formerOf(body) as Partial<Vu> | undefined;
  return jours.map((jour) => {
    const { service_id } = jour.semaine;
    const known = db.one('horaire', { personne_id: personneId, type: 0, service_id, start_time: jour.date });
    const inscrite = known?.[ownNote] ?? null;
    const vue = former ? (former.note ?? null) : inscrite;
    if (known && former) tellOther(db, known, inscrite, { horairecodeId, note, former });
    return db.save('horaire', {
      ...(known ?? { ...jourOf(enfant, jour.date), service_id }),
      ...lieuOf(jour),
      horairecode_id: horairecodeId,
      [ownNote]: noteDuJour(inscrite, vue, note),
    });
  });
}

/** Names to a parent what is planned otherwise already, and stays so. */
function tellTaken(db: Db, taken: readonly Row<'horaire'>[], isRestSaved: boolean): void {
  const lines = taken.map(({ start_time, service_id, horairecode_id }) => {
    const service = db.one('service', { id: service_id })?.description;
    const code = db.one('horairecode', { id: horairecode_id })?.description;
    return `${start_time!.slice(0, 10)}, ${service}\u00a0: ${code}`;
  });
  const message = ['Ceci est déjà inscrit, et seul le service de garde peut le changer\u00a0:', ...lines];
  if (!isRestSaved) refuse(message.join('\n'));
  for (const line of ['Le reste est enregistré.', ...message]) db.notices.add(line);
}

/** What the editor showed. */
interface Vu {
  readonly horairecodeId: number | null;
  readonly note: string | null;
}

/** Tells what stood on a day that the planner has not seen. */
function tellOther(
  db: Db,
  { start_time, horairecode_id }: Row<'horaire'>,
  inscrite: string | null,
  { horairecodeId, note, former }: Vu & { readonly former: Partial<Vu> },
): void {
  const isOtherCode = ![null, codeJour.presence, horairecodeId, former.horairecodeId].includes(
    horairecode_id,
  );
  const isOtherNote = !!inscrite && ![note, former.note].includes(inscrite);
  const code = isOtherCode && db.one('horairecode', { id: horairecode_id })?.description;
  const texts = [code, isOtherNote && `« ${inscrite} »`].filter(Boolean).join(', ');
  if (!texts) return;
  db.notices.add(
    "D'autres inscriptions se trouvaient à ces dates. Votre code est maintenant inscrit; leurs notes sont gardées avec la vôtre :",
  );
  db.notices.add(`${start_time!.slice(0, 10)} : ${texts}`);
}

/** Deletes what was planned with a code, or with any: of the whole day, or of what a school has chosen of it. */
function unplan(db: Db, body: unknown, chosen = sql`TRUE`): Row<'horaire'>[] {
  const { personneId, paramDateDebut, paramDateFin, horairecodeId } = check(body, change);
  const rows = db.all(
    'horaire',
    sql`personne_id = ${personneId} AND type = 0 AND ${within('start_time', paramDateDebut, paramDateFin)}
      AND (${horairecodeId} = 0 OR horairecode_id = ${horairecodeId}) AND ${chosen}`,
  );
  db.remove('horaire', { id: rows.map(({ id }) => id) });
  return rows;
}

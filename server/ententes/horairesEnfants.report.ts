import { droit } from '#domain/entities/codes';
import { nomPrenom } from '#domain/rules/noms';
import { estFerme } from '#domain/rules/arriveeDepart';
import { check } from '../api.ts';
import { joursFermes, type JourEntente } from './ententes.ts';
import { enfantsOf, lieuOf } from './enfantsPrevus.ts';
import { Paper } from '../paper/paper.ts';
import type { Asked, Rapport } from '../paper/rapports.ts';
import { sql } from '../sql.ts';
import { day, daysBetween } from '../time.ts';

const weekday = new Intl.DateTimeFormat('fr-CA', { weekday: 'short' });
const letterOf = (name: string | null) => (name ?? '').normalize('NFD')[0]?.toUpperCase();

interface Planifie {
  readonly code: string | null | undefined;
  readonly mf_id: string | null;
}

/** What a child does on each day of a week. Who comes to several groups is with each of them on its own days alone. */
export function semaineImprimee(
  jours: readonly JourEntente[],
  planifieLe: (date: string) => Planifie | undefined,
  dates: readonly string[],
  nomDe: (mf_id: string | null) => string | null | undefined,
): (string | null | undefined)[] {
  const cases = dates.map((date) => {
    const prevu = jours.find((jour) => jour.date === date && jour.code);
    const planifie = planifieLe(date);
    const code = planifie?.code ?? prevu?.code;
    return { code, mf_id: code ? (prevu ? lieuOf(prevu).mf_id : planifie!.mf_id) : null };
  });
  const groupes = new Set(cases.flatMap(({ mf_id }) => mf_id ?? []));
  return cases.map(({ code, mf_id }) =>
    code && groupes.size > 1 ? [code, nomDe(mf_id)].filter(Boolean).join('\n') : code,
  );
}

/** The children's planned days, week by week: the chosen children, else those of a group or a letter. */
function horaireEnfant({ db, body }: Asked): Paper {
  const { installationId, groupeId, startDate, endDate, enfantIds, filterAlpha } = check(body, {
    installationId: 'integer?',
    groupeId: 'text?',
    startDate: 'date',
    endDate: 'date',
    enfantIds: ['text'],
    filterAlpha: 'text?',
  });
  const isGroup = !!groupeId && !!db.one('milieu_familial', { id: groupeId });
  const codes = new Map(db.all('horairecode').map(({ id, code }) => [id, code]));
  const groupes = new Map(db.all('milieu_familial').map(({ id, nom }) => [id, nom]));
  const chosen = enfantsOf(db, { installationId, paramDateDebut: startDate, paramDateFin: endDate }).filter(
    ({ enfant, jours }) => {
      if (enfantIds.length) return enfantIds.includes(enfant.id!);
      if (groupeId === 'Archive') return estFerme(enfant);
      if (isGroup) return !estFerme(enfant) && jours.some((jour) => lieuOf(jour).mf_id === groupeId);
      return filterAlpha?.length !== 1 || letterOf(enfant.nom) === filterAlpha;
    },
  );
  const exceptions = new Map(
    db
      .all(
        'horaire',
        sql`type = 0 AND personne_id IN ${chosen.map(({ enfant }) => enfant.id)}
          AND start_time >= ${day(0, startDate)} AND start_time < ${day(1, endDate)} ORDER BY id DESC`,
      )
      .map(({ personne_id, start_time, horairecode_id, mf_id }) => [
        `${personne_id} ${day(0, start_time!)}`,
        { code: codes.get(horairecode_id), mf_id },
      ]),
  );
  const period = [startDate, endDate].map((date) => date.slice(0, 10)).join(' au ');
  const paper = new Paper().title('Horaire des enfants', `Du ${period}`);
  const days = daysBetween(day(0, startDate), endDate);
  const closed = joursFermes(db);
  const headingOf = (date: Date) =>
    `${weekday.format(date)} ${day(0, date).slice(8, 10)}${closed.has(day(0, date)) ? ' férié' : ''}`;
  for (let first = 0; first < days.length; first += 7) {
    const week = days.slice(first, first + 7);
    paper.heading(`Semaine du ${day(0, week[0]).slice(0, 10)}`).table(
      ['Enfant', ...week.map(headingOf)],
      chosen.map(({ enfant, jours }) => [
        nomPrenom(enfant),
        ...semaineImprimee(
          jours,
          (date) => exceptions.get(`${enfant.id} ${date}`),
          week.map((date) => day(0, date)),
          (id) => groupes.get(id),
        ),
      ]),
    );
  }
  return paper;
}

export const rapportsHoraires: Readonly<Record<string, Rapport>> = {
  horaireEnfant: {
    name: 'Horaire des enfants',
    roles: [droit.administration, droit.enfants],
    write: horaireEnfant,
  },
};

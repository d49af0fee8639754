import { etat, planifieDans, typeCode, typePersonne } from '#domain/entities/codes';
import type { Row } from '#domain/entities/index';
import { dayNumber, daysBetween } from '#domain/rules/cycle';
import { prendSurtout } from '#domain/rules/durees';
import { codeFerie, quartDuModele } from '#domain/rules/modeles';
import { estAVenir } from '#domain/rules/arriveeDepart';
import { toColumns, type Db } from '../db.ts';
import { joursFermes } from '../ententes/ententes.ts';
import { typeNamed } from '../entity-service/model.ts';
import { fermetures } from '../personnes/departs.ts';
import { estPartie } from '../personnes/employes.ts';
import { sql } from '../sql.ts';
import { day } from '../time.ts';

/** A shift of an employee, or of nobody yet. */
export type Quart = Row<'horaire'> & {
  /** The model day that gives it, where no row stands in for it. */
  readonly modele?: Row<'horaire_base_modele'>;
  /** The house is closed that day: she has her hours, and nobody awaits her. */
  readonly ferme?: true;
};

/** Of rows with a code: those of somebody who comes. */
export const estAuTravail = sql`ifnull(horairecode_id, 0) NOT IN (SELECT id FROM horairecode WHERE type = ${typeCode.absence})`;

/**
 * Who works from one day to another, both included: the planned rows, and the shifts of the models on all other days.
 * When the house is closed, whoever would work then is paid for its holiday, also beside a training that she comes for;
 * but nobody is absent twice at the same hours. Nobody works after her last day, and a model counts from the first one on.
 */
export function quartsOf(
  db: Pick<Db, 'all' | 'prepare'>,
  start: string,
  end: string,
  personneId?: string | null,
): Quart[] {
  const inRange = sql`type = 0 AND start_time >= ${day(0, start)} AND start_time < ${day(1, end)}`;
  const who = employeOuTous(personneId);
  const comingOrGone = new Map(
    db
      .all(
        'personne',
        sql`id ${who} AND (date_depart IS NOT NULL OR statut <> ${etat.actif} OR date_embauche >= ${day(1, start)})`,
      )
      .map((personne) => [personne.id, personne]),
  );
  const fermeesLe = fermetures(db);
  const works = ({ personne_id, start_time, modele }: Quart) => {
    const personne = comingOrGone.get(personne_id);
    if (!personne) return true;
    if (modele && estAVenir(personne, start_time!)) return false;
    return !estPartie(personne, start_time!, fermeesLe.get(personne_id));
  };
  const rows: Quart[] = db.all('horaire', sql`${inRange} AND personne_id ${who}`);
  // A row keeps the place of its model's shift also when somebody else has taken it over.
  const replaced = new Set(
    db
      .all('horaire', sql`${inRange} AND horaire_base_id IS NOT NULL`)
      .map(({ horaire_base_id, start_time }) => `${horaire_base_id} ${day(0, start_time!)}`),
  );
  const closed = joursFermes(db);
  const codes = closed.size ? db.all('horairecode') : [];
  const ferie = codeFerie(codes);
  const absences = new Set(codes.filter(({ type }) => type === typeCode.absence).map(({ id }) => id));
  const away = Map.groupBy(
    rows.filter(({ horairecode_id }) => absences.has(horairecode_id)),
    ({ personne_id, start_time }) => `${personne_id} ${day(0, start_time!)}`,
  );
  for (const quart of quartsDesModeles(db, start, end, personneId)) {
    const { personne_id, start_time, horaire_base_id, horairecode_id } = quart;
    if (replaced.has(`${horaire_base_id} ${start_time}`)) continue;
    if (!closed.has(start_time)) rows.push(quart);
    else if (!away.get(`${personne_id} ${start_time}`)?.some((row) => prendSurtout(row, quart)))
      rows.push({
        ...quart,
        ...(ferie && !absences.has(horairecode_id) && { horairecode_id: ferie.id }),
        ferme: true,
      });
  }
  const moment = ({ start_time, debut }: Quart) => `${start_time} ${debut?.slice(11)}`;
  return rows.filter(works).sort((a, b) => moment(a).localeCompare(moment(b)));
}

const employeOuTous = (personneId: string | null | undefined) =>
  personneId
    ? sql`= ${personneId}`
    : sql`IN (SELECT id FROM personne WHERE personne_type_id = ${typePersonne.employe})`;

/**
 * What the models give, whatever else is written for these days. One that changes says nothing of a day that is over: a
 * timesheet that was copied by then has noted what they gave.
 */
export function quartsDesModeles(
  db: Pick<Db, 'all' | 'prepare'>,
  start: string,
  end: string,
  personneId?: string | null,
): Quart[] {
  const modeles = db.all('horaire_base', sql`personne_generate_id ${employeOuTous(personneId)}`);
  const jours = Map.groupBy(
    db.all('horaire_base_modele', { horaire_base_id: modeles.map(({ id }) => id) }),
    ({ horaire_base_id }) => horaire_base_id,
  );
  const periodes = db.all(
    'horaire_periode',
    sql`type = 0 AND date_debut < ${day(1, end)} AND date_fin_periode >= ${day(0, start)}`,
  );
  const passes = quartsPasses(db, start, end, personneId);
  const actuels = periodes.flatMap((periode) => {
    const debut = periode.date_debut!;
    const own = modeles.filter(({ horaire_periode_id }) => horaire_periode_id === periode.id);
    const dates = daysBetween(
      dayNumber(start) < dayNumber(debut) ? debut : day(0, start),
      dayNumber(end) > dayNumber(periode.date_fin_periode!) ? periode.date_fin_periode! : end,
    );
    return dates.flatMap((date) =>
      own.flatMap((modele) => {
        const jour = quartDuModele(modele, jours.get(modele.id) ?? [], { debut, date });
        return jour ? quartFrom(modele, jour, date) : [];
      }),
    );
  });
  return [
    ...[...passes.values()].flat(),
    ...actuels.filter(({ personne_id, start_time }) => !passes.has(`${personne_id} ${start_time}`)),
  ];
}

/** By employee and day. A day that was planned anew since, by a model that she has now, goes by what they give now. */
function quartsPasses(
  db: Pick<Db, 'prepare'>,
  start: string,
  end: string,
  personneId: string | null | undefined,
): ReadonlyMap<string, readonly Quart[]> {
  const found = db
    .prepare(
      `SELECT * FROM _jour_copie jour
        WHERE ${personneId ? 'personne_id = ?' : '? IS NULL'} AND source = 'horaire' AND date BETWEEN ? AND ?
          AND date < ? AND modeles IS NOT NULL AND NOT EXISTS (
            SELECT 1 FROM horaire JOIN horaire_base modele ON modele.id = horaire.horaire_base_id
            WHERE horaire.type = 0 AND start_time = date AND personne_generate_id = jour.personne_id
              AND modele.id NOT IN (SELECT value ->> 'horaire_base_id' FROM json_each(modeles)))`,
    )
    .all(personneId || null, day(0, start), day(0, end), day());
  return new Map(
    found.map(({ personne_id, date, modeles }) => [
      `${personne_id} ${date}`,
      JSON.parse(String(modeles)) as Quart[],
    ]),
  );
}

/** The models by which somebody works on a date, or is off. */
export function modelesLe(db: Pick<Db, 'all'>, personneId: string, date: string): Row<'horaire_base'>[] {
  const [start, end] = [day(0, date), day(1, date)];
  return db.all(
    'horaire_base',
    sql`personne_generate_id = ${personneId} AND id IN (SELECT horaire_base_id FROM horaire_base_modele)
      AND ifnull(date_debut_horaire, '') < ${end} AND ifnull(date_fin_horaire, ${end}) >= ${start}
      AND horaire_periode_id IN (
        SELECT id FROM horaire_periode WHERE type = 0 AND date_debut < ${end} AND date_fin_periode >= ${start})`,
  );
}

function quartFrom(modele: Row<'horaire_base'>, jour: Row<'horaire_base_modele'>, date: Date): Quart {
  const { debut, fin, horairecode_id, installation_id, mf_id, fonction_id } = jour;
  return {
    id: null,
    personne_id: modele.personne_generate_id,
    start_time: day(0, date),
    end_time: day(1, date),
    debut,
    fin,
    pause: jour.pause_non_remu,
    horairecode_id,
    installation_id,
    mf_id,
    fonction_id,
    type: 0,
    mod: planifieDans.horaireEmployes,
    description: null,
    note_employe: null,
    horaire_base_id: modele.id,
    horaire_periode_id: modele.horaire_periode_id,
    horaire_id: null,
    horaire_tache_id: null,
    service_id: null,
    bc_id: modele.bc_id,
    modele: jour,
  };
}

/** Far above the keys of the table. */
const firstKey = 1_000_000_000;

/** A shift that a model gives has the same key at every question. */
export function withKey(quart: Quart): Quart {
  if (!quart.modele) return quart;
  const numbered = (dayNumber(quart.start_time!) % 20_000) * 50_000 + (quart.modele.id! % 50_000);
  return { ...quart, id: firstKey + numbered };
}

/** The planned row of a key, or the shift of a model that goes by it. */
export function quartOfKey(db: Pick<Db, 'all' | 'one' | 'prepare'>, id: number | null): Quart | undefined {
  const stored = db.one('horaire', { id });
  if (stored || !id || id < firstKey) return stored;
  const date = new Date(2024, 9, 4 + Math.floor((id - firstKey) / 50_000)); // day 20,000
  return quartsOf(db, day(0, date), day(0, date))
    .map(withKey)
    .find((quart) => quart.id === id);
}

/** Makes a row of a model's shift once somebody changes it. It keeps its key, and new rows are numbered on as before. */
export function storeQuart(db: Db, id: number): void {
  const quart = id < firstKey ? undefined : quartOfKey(db, id);
  if (!quart?.modele) return;
  const next = db.nextKey('horaire');
  db.write('horaire', 'Added', toColumns(typeNamed('horaire'), quart));
  db.prepare("UPDATE sqlite_sequence SET seq = ? WHERE name = 'horaire'").run(next - 1);
}

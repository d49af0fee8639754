import { etat, planifieDans, typeCode, typePersonne } from '#domain/entities/codes';
import type { Row } from '#domain/entities/index';
import { dayNumber, daysBetween } from '#domain/rules/cycle';
import { couper, seTouchent } from '#domain/rules/durees';
import { codeFerie, quartDuModele } from '#domain/rules/modeles';
import { prenomNom } from '#domain/rules/noms';
import { remplacementsDe } from '#domain/rules/remplacements';
import { estAVenir } from '#domain/rules/arriveeDepart';
import { toColumns, type Change, type Db } from '../db.ts';
import { joursFermes } from '../ententes/ententes.ts';
import { typeNamed } from '../entity-service/model.ts';
import { fermetures } from '../personnes/departs.ts';
import { estPartie } from '../personnes/employes.ts';
import { sql } from '../sql.ts';
import { day, timeIn } from '../time.ts';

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
  parModeles: readonly Quart[] = quartsDesModeles(db, start, end, personneId),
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
  for (const quart of parModeles) {
    const { personne_id, start_time, horaire_base_id, horairecode_id } = quart;
    if (replaced.has(`${horaire_base_id} ${start_time}`)) continue;
    if (!closed.has(start_time)) rows.push(quart);
    else if (!away.get(`${personne_id} ${start_time}`)?.some((row) => seTouchent(row, quart)))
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

/** What the models give as they stand now, whatever else is written for these days. */
export function quartsDesModeles(
  db: Pick<Db, 'all'>,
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
  return periodes.flatMap((periode) => {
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

/** What somebody who is away leaves to others: the same hours and place, at work. */
export function quartLibre(db: Pick<Db, 'one'>, absence: Row<'horaire'>): Row<'horaire'> {
  return {
    ...absence,
    id: null,
    personne_id: null,
    horaire_id: absence.id,
    horaire_base_id: null,
    horairecode_id: db.one('liste_rappel_param', {})?.horairecode_default_id ?? null,
    description: null,
    note_employe: null,
  };
}

const isAway = (db: Pick<Db, 'one'>, { horairecode_id }: Row<'horaire'>): boolean =>
  !!db.one('horairecode', { id: horairecode_id, type: typeCode.absence });

/** Who comes in the place of somebody, and the shifts that still wait for that. */
export const remplacementsOf = (db: Db, id: number | null): Row<'horaire'>[] =>
  remplacementsDe(
    id,
    (horaire_id) => db.all('horaire', { horaire_id }),
    (row) => isAway(db, row),
  );

/** What somebody who takes a shift works: of an absence whose hours others share, the part that still waits. */
export const aCombler = (db: Db, horaire: Row<'horaire'>): Row<'horaire'> =>
  remplacementsOf(db, horaire.id).find(({ personne_id }) => !personne_id) ?? horaire;

/** Nobody works twice at the same hours: whoever takes a shift leaves those that she has then. */
export const quittesPour = (
  db: Db,
  pris: Row<'horaire'>,
  quarts: readonly Quart[],
): ReadonlySet<Row<'horaire'>> =>
  new Set(
    quarts.filter(
      (quart) =>
        day(0, quart.start_time!) === day(0, pris.start_time!) &&
        !quart.ferme &&
        !quart.horaire_tache_id &&
        seTouchent(quart, pris) &&
        !isAway(db, quart),
    ),
  );

/** What somebody is planned for on the day of a shift that she takes, this one aside. */
export const autresQuarts = (db: Db, { id, start_time }: Row<'horaire'>, personneId: string): Quart[] =>
  quartsOf(db, start_time!, start_time!, personneId)
    .map(withKey)
    .filter((quart) => quart.id !== id);

/** Shifts that somebody leaves wait for another one. */
export function liberer(db: Db, quarts: Iterable<Row<'horaire'>>): void {
  for (const { id } of quarts) {
    storeQuart(db, id!);
    db.save('horaire', { id, personne_id: null });
  }
}

/**
 * Who is away leaves a shift that waits for somebody, where the code asks for it: one, however many devices tell of the
 * absence. Who comes after all needs nobody in her place; whoever was found for it already keeps her shift.
 */
export function suivreAbsence(db: Db, { state, row, old }: Omit<Change<'horaire'>, 'type'>): void {
  const codeOf = (one: Row<'horaire'> | null) =>
    one?.type === 0 && one.personne_id && one.horairecode_id
      ? db.one('horairecode', { id: one.horairecode_id, type: typeCode.absence })
      : undefined;
  const [before, now] = [codeOf(old), state === 'Deleted' ? undefined : codeOf(row)];
  const replacing = () => db.all('horaire', { horaire_id: row.id });
  if (before && !now) {
    // Whom she replaced may still be away.
    const suite = state === 'Deleted' && row.horaire_id ? absenceAComblerOf(db, row.horaire_id) : undefined;
    const libres = suite ? remplacementsOf(db, suite.id).filter(({ personne_id }) => !personne_id) : [];
    for (const quart of remplacementsOf(db, row.id)) {
      const { id, personne_id } = quart;
      const isSought = suite && !libres.some((libre) => couvre(libre, quart));
      if (personne_id || isSought) db.save('horaire', { id, horaire_id: suite?.id ?? null });
      else db.remove('horaire', { id });
    }
    if (state === 'Deleted' && row.horaire_base_id) reunir(db, row);
  } else if (now?.remplace && !before?.remplace && !replacing().length) {
    db.save('horaire', quartLibre(db, row));
  } else if (state === 'Added' && row.horaire_id && !row.personne_id) {
    // For whoever replaces somebody and is away too, another one may stand in for the first absence, but for no part of it.
    const others = remplacementsOf(db, premiereAbsence(db, row.horaire_id)).filter(({ id }) => id !== row.id);
    const isFilledBy = (other: Row<'horaire'>) =>
      other.horaire_id === row.horaire_id ? seTouchent(other, row) : couvre(other, row);
    if (others.some(isFilledBy)) db.remove('horaire', { id: row.id });
  }
}

/** Whether somebody has all the hours of a shift. */
const couvre = (autre: Row<'horaire'>, quart: Row<'horaire'>): boolean => !couper(quart, autre).restes.length;

function premiereAbsence(db: Db, id: number): number {
  const replaced = db.one('horaire', { id })?.horaire_id;
  return replaced ? premiereAbsence(db, replaced) : id;
}

/** Without her absence of some hours, she has the whole shift of her model again; while she is away at others, these hours. */
function reunir(db: Db, absence: Row<'horaire'>): void {
  const { personne_id, start_time, horaire_base_id } = absence;
  const parts = db.all('horaire', { type: 0, personne_id, start_time, horaire_base_id });
  const travail = parts.find((part) => !isAway(db, part)) ?? quartLibre(db, absence);
  if (!parts.some((part) => isAway(db, part))) db.remove('horaire', { id: parts.map(({ id }) => id) });
  else db.save('horaire', { ...absence, id: null, horairecode_id: travail.horairecode_id });
}

/**
 * Whoever replaces somebody takes the shift that waited for that; what she leaves of its hours waits further. Without her
 * it waits again, unless the absent one comes after all: then whoever plans learns that both do.
 */
export function suivreRemplacement(
  db: Db,
  { state, row, old }: Omit<Change<'horaire'>, 'type'>,
  refuse: (message: string) => never,
): void {
  const filled = (one: Row<'horaire'> | null) =>
    one?.horaire_id && one.type === 0 && one.personne_id && !isAway(db, one) ? one.horaire_id : null;
  const [before, now] = [filled(old), state === 'Deleted' ? null : filled(row)];
  if (now && now !== before) {
    const laisserReste = (libre: Row<'horaire'>) => {
      for (const heures of couper(libre, row).restes)
        db.save('horaire', { ...libre, ...heures, id: null, pause: null });
    };
    for (const autre of remplacementsOf(db, now)) {
      if (autre.id === row.id || !seTouchent(autre, row)) continue;
      if (autre.personne_id) refuse('Cette absence est déjà remplacée à ces heures. Actualisez la page.');
      db.remove('horaire', { id: autre.id });
      laisserReste(autre);
    }
    // She may have got the very shift that waited, for fewer hours.
    if (old?.horaire_id === now && !old.personne_id && seTouchent(old, row)) laisserReste(old);
  }
  if (now && (now !== before || row.personne_id !== old!.personne_id)) quitterDoubles(db, row);
  if (old && (state === 'Deleted' || row.personne_id !== old.personne_id)) reprendre(db, old);
  const left = state === 'Deleted' && old?.type === 0 && old.personne_id ? old.horaire_id : before;
  if (!left || (state !== 'Deleted' && row.horaire_id === left)) return;
  const absence = absenceAComblerOf(db, left);
  if (absence) {
    const others = remplacementsOf(db, left);
    // Where others have the rest, her hours alone wait again.
    const libre = {
      ...quartLibre(db, absence),
      ...(others.length && { ...couper(absence, old!).commun, pause: null }),
    };
    const isSought =
      !!db.one('horairecode', { id: absence.horairecode_id, remplace: 1 }) &&
      // The absence may have been made shorter since: nobody misses her then.
      (!others.length || seTouchent(absence, old!));
    if (isSought && !others.some((other) => seTouchent(other, libre))) db.save('horaire', libre);
  } else if (state !== 'Deleted' && !now) {
    db.notices.add(
      "Ces personnes gardent leur quart de remplacement. Retirez-le de l'horaire s'il n'est plus nécessaire :",
    );
    db.notices.add(nomDuQuart(db, row, row.personne_id));
  }
}

/** Who replaces somebody can't be at her own place too. A shift that goes on before or after stays hers. */
function quitterDoubles(db: Db, pris: Row<'horaire'>): void {
  const quarts = autresQuarts(db, pris, pris.personne_id!);
  const doubles = [...quittesPour(db, pris, quarts)].filter((quart) => !couper(quart, pris).restes.length);
  if (!doubles.length) return;
  liberer(db, doubles);
  db.notices.add('Ces quarts sont maintenant à affecter :');
  for (const quart of doubles) db.notices.add(nomDuQuart(db, quart, pris.personne_id));
}

/** A shift was hers by mistake, or is not needed any more: what her model gives her at these hours is hers again, unless somebody has it. */
function reprendre(db: Db, quitte: Row<'horaire'>): void {
  const { personne_id, start_time } = quitte;
  if (quitte.type !== 0 || !personne_id || isAway(db, quitte)) return;
  const personne = db.one('personne', { id: personne_id });
  if (!personne || estPartie(personne, start_time!)) return;
  const modeles = new Set(db.all('horaire_base', { personne_generate_id: personne_id }).map(({ id }) => id));
  for (const libre of db.all('horaire', { type: 0, start_time, personne_id: null })) {
    if (libre.id !== quitte.id && modeles.has(libre.horaire_base_id) && seTouchent(libre, quitte))
      db.save('horaire', { id: libre.id, personne_id });
  }
}

/** Whose shift it is, and when. */
function nomDuQuart(db: Db, { debut, fin, start_time }: Row<'horaire'>, personneId: string | null): string {
  const heures = debut && fin ? `, ${timeIn(debut)} à ${timeIn(fin)}` : '';
  return `${prenomNom(db.one('personne', { id: personneId }))}, ${start_time!.slice(0, 10)}${heures}`;
}

/** An absence; none where she replaced somebody who comes after all, since nobody misses her then. */
function absenceAComblerOf(db: Db, id: number): Row<'horaire'> | undefined {
  const row = db.one('horaire', { id });
  if (!row || !isAway(db, row)) return undefined;
  return !row.horaire_id || absenceAComblerOf(db, row.horaire_id) ? row : undefined;
}

/** Who has left the house replaces nobody any more. Of a file that is closed today, the day's work stays. */
export function libererRemplacements(db: Db, personne: Row<'personne'>): void {
  const isOver = !!personne.date_depart && day(0, personne.date_depart) < day();
  const rows = db.all(
    'horaire',
    sql`type = 0 AND personne_id = ${personne.id} AND horaire_id IS NOT NULL
      AND start_time >= ${isOver ? day() : day(1)}`,
  );
  for (const row of rows) {
    if (estPartie(personne, row.start_time!) && !isAway(db, row))
      db.save('horaire', { id: row.id, personne_id: null });
  }
}

/** Who is away from a shift that somebody else can take. */
export function absenteDe(db: Pick<Db, 'one'>, { personne_id, horaire_id, horairecode_id }: Row<'horaire'>) {
  if (horaire_id) return db.one('horaire', { id: horaire_id })?.personne_id ?? null;
  return db.one('horairecode', { id: horairecode_id, type: typeCode.absence }) ? personne_id : null;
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

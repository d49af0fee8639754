import { typeCode } from '#domain/entities/codes';
import type { Row } from '#domain/entities/index';
import { couper, prendSurtout, seTouchent } from '#domain/rules/durees';
import { prenomNom } from '#domain/rules/noms';
import { remplacementsDe } from '#domain/rules/remplacements';
import type { Change, Db } from '../db.ts';
import { estPartie } from '../personnes/employes.ts';
import { sql } from '../sql.ts';
import { day, timeIn } from '../time.ts';
import { type Quart, quartsOf, storeQuart, withKey } from './quarts.ts';

type Horaire = Row<'horaire'>;
type Heures = Pick<Horaire, 'debut' | 'fin'>;

/** What somebody who is away leaves to others: the same hours and place, at work. */
export function quartLibre(db: Pick<Db, 'one'>, absence: Horaire): Horaire {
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

const isAway = (db: Pick<Db, 'one'>, { horairecode_id }: Horaire): boolean =>
  !!db.one('horairecode', { id: horairecode_id, type: typeCode.absence });

/** Who comes in the place of somebody, and the shifts that still wait for that. */
export const remplacementsOf = (db: Db, id: number | null): Horaire[] =>
  remplacementsDe(
    id,
    (horaire_id) => db.all('horaire', { horaire_id }),
    (row) => isAway(db, row),
  );

/** What somebody who takes a shift works: of an absence whose hours others share, the part that still waits. */
export const aCombler = (db: Db, horaire: Horaire): Horaire =>
  remplacementsOf(db, horaire.id).find(({ personne_id }) => !personne_id) ?? horaire;

/** Who is away from a shift that somebody else can take. */
export function absenteDe(db: Pick<Db, 'one'>, horaire: Horaire): string | null {
  if (horaire.horaire_id) return db.one('horaire', { id: horaire.horaire_id })?.personne_id ?? null;
  return isAway(db, horaire) ? horaire.personne_id : null;
}

/** Nobody works twice at the same hours: whoever takes a shift leaves those of which it takes the better part. */
export const quittesPour = (db: Db, pris: Horaire, quarts: readonly Quart[]): ReadonlySet<Horaire> =>
  new Set(
    quarts.filter(
      (quart) =>
        !quart.ferme &&
        !quart.horaire_tache_id &&
        day(0, quart.start_time!) === day(0, pris.start_time!) &&
        prendSurtout(pris, quart) &&
        !isAway(db, quart),
    ),
  );

/** Who has taken a shift can't be at her own place too. */
export function quitterDoubles(db: Db, pris: Horaire): void {
  const quarts = quartsOf(db, pris.start_time!, pris.start_time!, pris.personne_id).map(withKey);
  liberer(
    db,
    [...quittesPour(db, pris, quarts)].filter(({ id }) => id !== pris.id),
  );
}

/**
 * Who has left the house leaves what was written for her to others. Of a file that is closed today, the day's work stays.
 * If that was a slip, what still waits is hers again.
 */
export function libererQuarts(db: Db, personne: Row<'personne'>): void {
  const isGone = ({ start_time }: Horaire) => estPartie(personne, start_time!);
  const isOver = !!personne.date_depart && day(0, personne.date_depart) < day();
  const rows = db.all(
    'horaire',
    sql`type = 0 AND personne_id = ${personne.id} AND start_time >= ${isOver ? day() : day(1)}
      AND horaire_tache_id IS NULL AND (horaire_id IS NOT NULL OR ifnull(horaire_base_id, 0) NOT IN (
        SELECT id FROM horaire_base WHERE personne_generate_id = ${personne.id}))`,
  );
  const quittes = rows.filter((row) => isGone(row) && !isAway(db, row));
  liberer(db, quittes);
  for (const { id } of quittes)
    db.prepare('INSERT OR REPLACE INTO _quitte VALUES (?, ?, ?)').run(id, personne.id, day());
  const rendus = db
    .all(
      'horaire',
      sql`personne_id IS NULL AND id IN (SELECT horaire FROM _quitte WHERE personne_id = ${personne.id})`,
    )
    .filter((row) => !isGone(row));
  if (rendus.length) db.notices.add('Ces quarts sont de nouveau à son horaire :');
  for (const { id } of rendus)
    db.notices.add(nomDuQuart(db, db.save('horaire', { id, personne_id: personne.id })));
}

/** Shifts that somebody leaves wait for another one, and whoever plans learns which. */
function liberer(db: Db, quarts: readonly Horaire[]): void {
  if (quarts.length) db.notices.add('Ces quarts sont maintenant à affecter :');
  for (const quart of quarts) {
    storeQuart(db, quart.id!);
    db.save('horaire', { id: quart.id, personne_id: null });
    db.notices.add(nomDuQuart(db, quart));
  }
}

/** Whose shift it is, and when. */
function nomDuQuart(db: Db, { debut, fin, start_time, personne_id }: Horaire): string {
  const heures = debut && fin ? `, ${timeIn(debut)} à ${timeIn(fin)}` : '';
  return `${prenomNom(db.one('personne', { id: personne_id }))}, ${start_time!.slice(0, 10)}${heures}`;
}

/** What a change means for those who are linked with this shift. The hours themselves follow in `suivreHeures`. */
export function suivreAbsence(
  db: Db,
  { state, row, old }: Omit<Change<'horaire'>, 'type'>,
  refuse: (message: string) => never,
): void {
  const now = state === 'Deleted' ? null : row;
  const isAbsence = (one: Horaire | null | undefined) => !!one?.personne_id && isAway(db, one);
  const remplacee = (one: Horaire | null) =>
    one?.horaire_id && one.personne_id && !isAway(db, one) ? one.horaire_id : null;
  const absenceOf = (id: number | null) => {
    const found = id ? db.one('horaire', { id }) : undefined;
    return isAbsence(found) ? found : undefined;
  };

  if (isAbsence(old) && !isAbsence(now)) {
    // Whom she replaced may still be away: whoever was found for her keeps the shift.
    const suite = now ? undefined : absenceOf(old!.horaire_id);
    for (const { id, personne_id } of remplacementsOf(db, old!.id)) {
      if (personne_id || suite) db.save('horaire', { id, horaire_id: suite?.id ?? null });
      else db.remove('horaire', { id });
    }
    if (!now && old!.horaire_base_id) reunir(db, old!);
  }
  const [before, after] = [remplacee(old), remplacee(now)];
  if (after && after !== before) {
    const others = remplacementsOf(db, after).filter(({ id, personne_id }) => personne_id && id !== row.id);
    if (others.some((other) => seTouchent(other, row)))
      refuse('Cette absence est déjà remplacée à ces heures. Actualisez la page.');
  }
  if (after && (after !== before || row.personne_id !== old!.personne_id)) quitterDoubles(db, row);
  if (before && now?.personne_id && !now.horaire_id && !absenceOf(before)) {
    db.notices.add(
      "Ces personnes gardent leur quart de remplacement. Retirez-le de l'horaire s'il n'est plus nécessaire :",
    );
    db.notices.add(nomDuQuart(db, now));
  }
}

/** Without her absence of some hours, she has the whole shift of her model again; while she is away at others, these hours. */
function reunir(db: Db, absence: Horaire): void {
  const { personne_id, start_time, horaire_base_id } = absence;
  const parts = db.all('horaire', { type: 0, personne_id, start_time, horaire_base_id });
  const travail = parts.find((part) => !isAway(db, part)) ?? quartLibre(db, absence);
  if (!parts.some((part) => isAway(db, part))) db.remove('horaire', { id: parts.map(({ id }) => id) });
  else db.save('horaire', { ...absence, id: null, horairecode_id: travail.horairecode_id });
}

/** The planned rows as they stand, or stood before the save. */
interface Plan {
  readonly one: (id: number) => Horaire | undefined;
  readonly linkedTo: (horaire_id: number) => readonly Horaire[];
}

/**
 * The hours of an absence pass from hand to hand: what somebody takes of them waits no longer, what she gives up waits for
 * somebody again. What a planner has deleted of them stays so. Compares the plan with that before the save, whatever was
 * saved together: asked once more, it changes nothing.
 */
export function suivreHeures(db: Db): void {
  const now: Plan = {
    one: (id) => db.one('horaire', { id }),
    linkedTo: (horaire_id) => db.all('horaire', { horaire_id }),
  };
  const former = new Map<number, Horaire | undefined>();
  for (const { type, row, old } of db.changes as readonly Change<'horaire'>[])
    if (type === 'horaire' && !former.has(row.id!)) former.set(row.id!, old ?? undefined);
  const before: Plan = {
    one: (id) => (former.has(id) ? former.get(id) : now.one(id)),
    linkedTo: (horaire_id) => [
      ...now.linkedTo(horaire_id).filter(({ id }) => !former.has(id!)),
      ...[...former.values()].flatMap((row) => (row?.horaire_id === horaire_id ? row : [])),
    ],
  };
  const codes = new Map(db.all('horairecode', { type: typeCode.absence }).map((code) => [code.id, code]));
  const premieres = [...former.keys()].flatMap((id) => [
    premiereDe(now, premiereDe(before, id)),
    premiereDe(now, id),
  ]);
  for (const id of new Set(premieres))
    suivreDepuis(db, codes, partsDe(before, id, codes), partsDe(now, id, codes));
}

type Codes = ReadonlyMap<number | null, Row<'horairecode'>>;

function suivreDepuis(db: Db, codes: Codes, avant: Parts, apres: Parts): void {
  const pris: Heures[] = [
    ...apres.presents,
    ...sans(sans(avant.absences, avant.presents), sans(apres.absences, apres.presents)),
  ];
  const attendre = (libre: Horaire, restes: readonly Heures[]) => {
    for (const { debut, fin } of restes) {
      const isWhole = debut === libre.debut && fin === libre.fin;
      db.save('horaire', { ...libre, id: null, debut, fin, pause: isWhole ? libre.pause : null });
    }
    pris.push(...restes);
  };
  for (const libre of apres.libres) {
    const restes = sans([libre], pris);
    if (restes[0] === libre) pris.push(libre);
    else {
      db.remove('horaire', { id: libre.id });
      attendre(libre, restes);
    }
  }
  // Somebody may have got the very shift that waited, for fewer hours.
  for (const libre of avant.libres)
    if (libre.horaire_id && apres.presents.some((row) => row.id === libre.id))
      attendre(libre, sans([libre], pris));
  const cherchees = ({ absences }: Parts) =>
    absences.filter((row) => codes.get(row.horairecode_id)!.remplace === 1);
  const connues = sans(cherchees(avant), avant.presents);
  for (const absence of cherchees(apres).reverse())
    attendre(quartLibre(db, absence), sans([absence], [...pris, ...connues]));
}

interface Parts {
  readonly libres: readonly Horaire[];
  readonly presents: readonly Horaire[];
  readonly absences: readonly Horaire[];
}

/** Of the shifts that hang on one: who comes, who is missed, and what waits for somebody. */
function partsDe(plan: Plan, premiere: number, codes: Codes): Parts {
  const rows: Horaire[] = [];
  for (let next: readonly number[] = [premiere]; next.length;) {
    const found = next.flatMap(plan.linkedTo).filter((row) => !rows.some(({ id }) => id === row.id));
    rows.push(...found);
    next = found.map(({ id }) => id!);
  }
  const isAbsence = (row: Horaire) => !!row.personne_id && codes.has(row.horairecode_id);
  const tete = [plan.one(premiere) ?? []].flat();
  return {
    libres: [...tete, ...rows].filter(({ personne_id }) => !personne_id),
    presents: rows.filter((row) => row.personne_id && !isAbsence(row)),
    // Nobody misses those who stood in for somebody who comes after all.
    absences: tete.some(isAbsence) ? [...tete, ...rows].filter(isAbsence) : [],
  };
}

/** The shift that others fill, and others again for these. */
function premiereDe(plan: Plan, id: number): number {
  const known = new Set([id]);
  for (let next = plan.one(id)?.horaire_id; next && !known.has(next); next = plan.one(next)?.horaire_id)
    known.add(next);
  return [...known].at(-1)!;
}

/** What is left of hours without those of others. */
const sans = (heures: readonly Heures[], autres: readonly Heures[]): readonly Heures[] =>
  autres.reduce((left, autre) => left.flatMap((one) => sansCelles(one, autre)), heures);

function sansCelles(heures: Heures, autre: Heures): readonly Heures[] {
  // By the clock alone, a night touches nothing.
  if (timeIn(heures.debut) === timeIn(autre.debut) && timeIn(heures.fin) === timeIn(autre.fin)) return [];
  return seTouchent(heures, autre) ? couper(heures, autre).restes : [heures];
}

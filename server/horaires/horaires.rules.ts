import { typePersonne } from '#domain/entities/codes';
import type { Row } from '#domain/entities/index';
import { weekdays, plusMonths } from '#domain/rules/cycle';
import { erreurHeures } from '#domain/rules/dispos';
import { isPauseTropLongue, seTouchent } from '#domain/rules/durees';
import { messagePause } from '#domain/rules/feuilleTemps';
import { codeFerie } from '#domain/rules/modeles';
import { type Quart, quartOfKey, quartsOf, storeQuart, withKey } from './quarts.ts';
import { libererQuarts, suivreAbsence, suivreHeures } from './remplacements.ts';
import type { Db } from '../db.ts';
import { enfantsOf } from '../ententes/enfantsPrevus.ts';
import { joursFermes } from '../ententes/ententes.ts';
import { bounded, check, day, having, ordered, rules, type Saved, sql, within } from '../rules.ts';

/** Which schedules and availabilities a query's period and persons select. */
export default rules((on) => {
  on.changing('horaire', storeQuart);

  on.asked('horaire', ({ parameters, db }) => {
    const given = check(parameters, {
      type: 'text?',
      personneId: 'text?',
      mfId: 'text?',
      paramDate: 'date?',
      paramDateDebut: 'date?',
      paramDateFin: 'date?',
      aujourdhui: 'boolean?',
      horaireId: 'integer?',
    });
    if (given.horaireId) return [quartOfKey(db, given.horaireId) ?? []].flat();
    if (given.aujourdhui) return within('start_time', day(), day());
    const start = given.paramDate ?? given.paramDateDebut;
    if (given.type === 'ft' && given.personneId && start) {
      return quartsOf(db, start, given.paramDateFin ?? start, given.personneId).map(withKey);
    }
    // An employee's own calendar: what the models give is there too, with those who replace.
    const isEmploye =
      !!given.personneId &&
      !!db.one('personne', { id: given.personneId, personne_type_id: typePersonne.employe });
    if (isEmploye && !start) {
      const [first, last] = [-1, 12].map((months) => day(0, plusMonths(day(), months)));
      return withLinked(db, quartsOf(db, first!, last!, given.personneId).map(withKey));
    }
    const days = within('start_time', start, given.paramDateFin ?? start);
    if (given.personneId && given.personneId !== 'enfants')
      return sql`personne_id = ${given.personneId} AND ${days}`;
    const children = sql`SELECT id FROM personne WHERE personne_type_id = ${typePersonne.enfant}`;
    if (given.personneId !== 'enfants') {
      if (!start) return days;
      const atWork = sql`ifnull(personne_id, '') NOT IN (${children}) AND ${days}`;
      if (!given.paramDate || given.paramDateFin) return atWork;
      const modeles = quartsOf(db, start, start).filter(({ modele, ferme }) => modele && !ferme);
      return [...db.all('horaire', atWork), ...modeles.map(withKey)];
    }
    // Whoever changes class is planned in the new group before her file names it.
    const { mfId, paramDateFin } = given;
    const group =
      mfId && start
        ? enfantsOf(db, { mfId, paramDateDebut: start, paramDateFin }).map(({ enfant }) => enfant.id)
        : null;
    return sql`personne_id IN ${group ?? sql`(${children})`} AND ${days}`;
  });
  // Two managers may plan the same day: a second row in the place of a model's shift would have her work twice.
  on.saved('horaire', ({ db, row, state, refuse }) => {
    if (state !== 'Added' || !row.horaire_base_id) return;
    const { horaire_base_id, start_time } = row;
    const twins = db.all('horaire', { type: 0, horaire_base_id, start_time });
    if (twins.some((twin) => twin.id !== row.id && seTouchent(twin, row)))
      refuse("Quelqu'un d'autre vient de modifier cette journée. Actualisez l'horaire, puis recommencez.");
  });
  // Wherever an absence is entered, or taken back, the shift that it leaves to others follows.
  on.saved('horaire', ({ db, user, refuse, ...change }) => {
    if (!user) return;
    suivreAbsence(db, change, refuse);
    // Once for all that is saved together.
    if (db.changes.findLast(({ type }) => type === 'horaire')?.row === change.row) suivreHeures(db);
  });
  on.saved('personne', ({ db, row, old }) => {
    if (old && (row.date_depart !== old.date_depart || row.statut !== old.statut)) libererQuarts(db, row);
  });
  on.saved('horaire', ({ db, row, state, user, refuse }) => {
    if (!user || state === 'Deleted' || !row.horaire_id || !row.personne_id) return;
    if (db.one('horaire', { id: row.horaire_id })?.personne_id === row.personne_id)
      refuse('Une personne absente ne peut pas se remplacer elle-même.');
  });
  // Holidays come from their list. Other hours that somebody has written for one go with it to its new day; in the place of
  // a model's shift, only where the model gives one.
  on.saved('ferie', ({ db, row, old, state }) => {
    const before = old?.date_ferie;
    if (!before || before < day() || joursFermes(db).has(before)) return;
    const now = state === 'Deleted' ? null : row.date_ferie;
    const quarts = now ? quartsOf(db, now, now).filter(({ modele }) => modele) : [];
    const code = codeFerie(db.all('horairecode'));
    const written = code ? db.all('horaire', { type: 0, start_time: before, horairecode_id: code.id }) : [];
    for (const { id, horaire_base_id } of written)
      if (now && (!horaire_base_id || quarts.some((quart) => quart.horaire_base_id === horaire_base_id)))
        db.save('horaire', { id, start_time: now, end_time: day(1, now) });
      else db.remove('horaire', { id });
  });
  on.saved('horaire', bounded('pause', 0, 99));
  on.saved('horaire_base_modele', bounded('pause_non_remu', 0, 99));
  on.saved('horaire', shorterThanShift('pause'));
  on.saved('horaire_base_modele', shorterThanShift('pause_non_remu'));
  on.asked('horaire_base_modele', ({ parameters }) => {
    const { horairePeriodeId } = check(parameters, { horairePeriodeId: 'integer?' });
    if (horairePeriodeId === null) return undefined;
    return sql`horaire_base_id IN (SELECT id FROM horaire_base WHERE horaire_periode_id = ${horairePeriodeId})`;
  });
  on.asked(
    'horaire_sondage_reponse',
    having({ horaireSondageId: 'horaire_sondage_id', personneId: 'personne_id' }),
  );

  // The recall list would offer whoever ends before she begins.
  on.saved('educatrice', ({ row, old, state, user, refuse }) => {
    if (!user || state === 'Deleted') return;
    for (const day of weekdays) {
      const [debut, fin] = [`${day}_debut`, `${day}_fin`] as const;
      const isChanged = row[day] !== old?.[day] || row[debut] !== old?.[debut] || row[fin] !== old?.[fin];
      const erreur = row[day] === 1 && isChanged ? erreurHeures(row[debut], row[fin]) : null;
      if (erreur) refuse(erreur, fin);
    }
  });
  on.saved('dispo', ({ row, state, user, refuse }) => {
    const erreur = user && state !== 'Deleted' ? erreurHeures(row.debut, row.fin) : null;
    if (erreur) refuse(erreur, 'fin');
  });
  on.asked('dispo', ({ parameters }) => {
    const { debut, fin } = check(parameters, { debut: 'date?', fin: 'date?' });
    return within('start_time', debut, fin);
  });
  on.saved('dispo_long_terme', ordered('debut', 'fin', 'La fin précède le début.'));
  on.asked('dispo_long_terme', ({ parameters }) => {
    const { debut, fin } = check(parameters, { debut: 'date?', fin: 'date?' });
    return sql`(debut IS NULL OR ${within('debut', null, fin)}) AND (fin IS NULL OR ${within('fin', debut, null)})`;
  });
});

/** For `saved`: a pause has room in its shift. One that stood there before may stay. */
const shorterThanShift =
  <T extends 'horaire' | 'horaire_base_modele'>(field: keyof Row<T> & string) =>
  ({ row, old, state, user, refuse }: Saved<T>): void => {
    const isTooLong = (one: Row<T>) => isPauseTropLongue(one.debut, one.fin, one[field] as number | null);
    if (user && state !== 'Deleted' && isTooLong(row) && !(old && isTooLong(old)))
      refuse(messagePause, field);
  };

/** With the rows that these replace, and those that replace them. */
function withLinked(db: Db, quarts: readonly Quart[]): Quart[] {
  const known = new Set(quarts.map(({ id }) => id));
  const linked = db
    .all('horaire', { id: quarts.map(({ horaire_id }) => horaire_id).filter(Boolean) })
    .filter(({ id }) => !known.has(id));
  // Whoever replaces her may be replaced too.
  for (let next = [...known]; next.length;) {
    const rows = db.all('horaire', { horaire_id: next }).filter(({ id }) => !known.has(id));
    for (const { id } of rows) known.add(id);
    next = rows.map(({ id }) => id);
    linked.push(...rows);
  }
  return [...quarts, ...linked];
}

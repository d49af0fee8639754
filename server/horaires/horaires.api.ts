/*
 * Serves schedules over GET routes: the days of an employee, the days of a child, the codes for
 * children's days, and the change or deletion of a batch of planned rows. The schedule routes
 * check the query and the user's right to see that person, gather the shifts, and pass each
 * through writer, which adds names and colours to the ids. With a period, the first route also
 * offers model shifts that are not stored yet; the batch route therefore calls storeQuart on its
 * ids before it selects rows.
 */
import { codeJour, typeCode, typePersonne } from '#domain/entities/codes';
import type { Row, TypeName } from '#domain/entities/index';
import { isPauseTropLongue } from '#domain/rules/durees';
import { nomPrenom } from '#domain/rules/noms';
import { api, check, day, droit, notFound, refuse, sql } from '../api.ts';
import type { Db } from '../db.ts';
import { joursEntente } from '../ententes/ententes.ts';
import { mayMeetChild } from '../entity-service/sight.ts';
import { quartsOf, storeQuart, withKey } from './quarts.ts';
import { within } from '../rules.ts';
import { employe, ownFileOrAll } from '../personnes/employes.ts';
import { at, daysBetween } from '../time.ts';

/** Schedules as people read them, and changes of many planned days at once. */
export default api((app) => {
  const families = app.forFamilies(droit.enfants);

  /** An employee's days; with a period, the planned rows that one change may take along. */
  app.for(droit.listeRappel, droit.employes).get('/api/horaires/horaires', ({ db, query, user }) => {
    const { personneId, dateDebut, dateFin, horairePeriodeId, horaireId } = check(query, {
      personneId: 'text?',
      dateDebut: 'date',
      dateFin: 'date',
      horairePeriodeId: 'integer?',
      horaireId: 'integer?',
    });
    // Whoever is no planner has to pass ownFileOrAll for the person asked about, and the query
    // below gives him a row by its id only if it belongs to that same person.
    const isPlanner = user.roles.has(droit.listeRappel);
    if (!isPlanner) ownFileOrAll(user, personneId);
    // A child's days are no shifts, and say what her parents have written.
    if (personneId && !employe(db, personneId)) notFound('Employé inconnu.');
    const written = writer(db);
    if (horairePeriodeId !== null) {
      const rows = db.all(
        'horaire',
        sql`(id IS ${horaireId} AND (${isPlanner} OR personne_id IS ${personneId}))
          OR (type = 0 AND horaire_periode_id = ${horairePeriodeId} AND personne_id IS ${personneId || null}
            AND ${within('start_time', dateDebut, dateFin)})`,
      );
      // Where the row itself is gone, the others are to be deleted: a model's shift would only come back.
      const isDeleting = horaireId !== null && !db.one('horaire', { id: horaireId });
      // The query above finds stored rows only, so model shifts of the same period are added here,
      // for a named person alone.
      const modeles =
        personneId && !isDeleting
          ? quartsOf(db, dateDebut, dateFin, personneId).filter(
              ({ modele, ferme, horaire_periode_id }) =>
                // Made a row, a change of other days would have her work on a holiday.
                modele && !ferme && horaire_periode_id === horairePeriodeId,
            )
          : [];
      return [...rows, ...modeles.map(withKey)]
        .sort((a, b) => a.start_time!.localeCompare(b.start_time!))
        .map(written);
    }
    // Without a person no shifts are looked up, yet the days of the range are still answered, with
    // empty lists.
    const quarts = personneId ? quartsOf(db, dateDebut, dateFin, personneId) : [];
    const days = Map.groupBy(quarts, ({ start_time }) => day(0, start_time!));
    return daysBetween(day(0, dateDebut), dateFin).map((date) => ({
      date: day(0, date),
      horaires: (days.get(day(0, date)) ?? []).map(written),
    }));
  });

  /** A child's days: what the agreements say, and what is planned otherwise. Holidays of the house close every day. */
  families.get('/api/horaires/enfants', ({ db, query, user }) => {
    const { personneId, dateDebut, dateFin } = check(query, {
      personneId: 'text',
      dateDebut: 'date',
      dateFin: 'date',
    });
    // A child whom the user may not meet is answered as unknown, so the refusal does not tell that
    // she exists.
    if (!mayMeetChild(db, user, personneId)) notFound('Enfant inconnu.');
    const written = writer(db);
    const rows = Map.groupBy(
      db.all(
        'horaire',
        sql`personne_id = ${personneId} AND type = 0 AND ${within('start_time', dateDebut, dateFin)}`,
      ),
      ({ start_time }) => day(0, start_time!),
    );
    // A description may be null, so a closed day is told by has() and not by the value.
    const closed = new Map(
      db
        .all('ferie', within('date_ferie', dateDebut, dateFin))
        .map(({ date_ferie, description }) => [day(0, date_ferie!), description]),
    );
    const expected = new Set(
      joursEntente(db, dateDebut, dateFin, personneId)
        .filter(({ code }) => code)
        .map(({ date }) => date),
    );
    return daysBetween(day(0, dateDebut), dateFin).map((moment) => {
      const date = day(0, moment);
      const ferie = closed.has(date);
      // A holiday comes first as an entry made up here: it has no row, so writer gives it a null
      // id. What is planned for that day still follows it, and has_entente keeps telling what the
      // agreement says.
      return {
        date,
        entente: { has_entente: expected.has(date) },
        horaires: [
          ...(ferie ? [{ horairecode_id: codeJour.ferie, description: closed.get(date) ?? null }] : []),
          ...(rows.get(date) ?? []),
        ].map(written),
      };
    });
  });

  families.get('/api/horaires/horairecode_enfant', ({ db }) =>
    db
      .all(
        'horairecode',
        sql`type IN ${[typeCode.enfant, typeCode.autreEnfant]} ORDER BY sortable(description)`,
      )
      .map(({ id, code, description, color, font_color }) => ({ id, code, description, color, font_color })),
  );

  /** Copies the given values to the rows of a batch, or deletes them. The same call again changes nothing more. */
  app.for(droit.listeRappel).get('/api/horaires/update_batch', ({ db, query }) => {
    // Null means that a value was not given and the field stays as it is. To empty a field, its
    // name goes into vider; to take the person off, updatePersonne comes with an empty personneId.
    const given = check(query, {
      batchId: 'integer',
      delete: 'boolean?',
      horaireCodeId: 'integer?',
      debut: 'date?',
      fin: 'date?',
      installationId: 'integer?',
      mfId: 'text?',
      fonctionId: 'integer?',
      description: 'text?',
      personneId: 'text?',
      updatePersonne: 'boolean?',
      vider: ['text'],
    });
    const personne_id = given.personneId || null;
    if (personne_id && !employe(db, personne_id)) notFound('Employé inconnu.');
    const details = db.all('batch_detail', { batch_id: given.batchId });
    if (!details.length) refuse('Ce lot de modifications est inconnu.');
    for (const { int_value } of details) storeQuart(db, int_value!);
    // Rows of children are left out. Without ifnull, unstaffed shifts would be lost too: in SQL,
    // NULL NOT IN a list that holds anything is not true.
    const rows = db.all(
      'horaire',
      sql`id IN ${details.map(({ int_value }) => int_value)}
        AND ifnull(personne_id, '') NOT IN (SELECT id FROM personne WHERE personne_type_id = ${typePersonne.enfant})`,
    );
    if (given.delete) {
      return db.remove('horaire', { id: rows.map(({ id }) => id) });
    }
    for (const row of rows) {
      // Later spreads win: a field both given and named in vider ends up null. With debut given as
      // 09:30, a row that begins on 5 May at 08:00 begins on 5 May at 09:30; without hours of its
      // own, start_time lends the day.
      const values = {
        id: row.id,
        ...present({
          horairecode_id: given.horaireCodeId,
          // A row keeps its own day: only the times are copied.
          debut: given.debut && at(row.debut ?? row.start_time!, given.debut),
          fin: given.fin && at(row.fin ?? row.start_time!, given.fin),
          installation_id: given.installationId,
          mf_id: given.mfId,
          fonction_id: given.fonctionId,
          description: given.description,
        }),
        ...Object.fromEntries(given.vider.map((name) => [champs[name as keyof typeof champs], null])),
        ...(given.updatePersonne && { personne_id }),
      };
      // The break is judged by the hours after the change: a row of 08:00 to 16:00 cut to end at
      // 12:00 has to fit its break into four hours, or loses it.
      const { debut, fin, pause } = { ...row, ...values };
      // Each day keeps its own break, as long as there is room for it.
      db.save('horaire', { ...values, pause: isPauseTropLongue(debut, fin, pause) ? null : pause });
    }
    return rows.length;
  });
});

/** By the names of the call. */
const champs = {
  horaireCodeId: 'horairecode_id',
  debut: 'debut',
  fin: 'fin',
  installationId: 'installation_id',
  mfId: 'mf_id',
  fonctionId: 'fonction_id',
  description: 'description',
} as const;

/**
 * Drops only null, so a 0 is still copied.
 */
const present = <T extends object>(values: T) =>
  Object.fromEntries(Object.entries(values).filter(([, value]) => value !== null)) as {
    [N in keyof T]?: NonNullable<T[N]>;
  };

/** Rows with the names of what they point to. */
function writer(db: Db) {
  const named = <T extends TypeName>(type: T) => {
    const rows = new Map(db.all(type).map((row) => [(row as { id: unknown }).id, row]));
    return (id: unknown): Row<T> | undefined => rows.get(id);
  };
  // Loaded once for each writer, so a long schedule does not read these tables again for every
  // row.
  const [code, installation, groupe, fonction] = [
    named('horairecode'),
    named('installation'),
    named('milieu_familial'),
    named('fonction'),
  ];
  return (row: Partial<Row<'horaire'>>) => {
    const { id = null, start_time, personne_id = null, horairecode_id = null, mf_id = null } = row;
    const { debut = null, fin = null, installation_id = null, fonction_id = null } = row;
    const personne = personne_id && db.one('personne', { id: personne_id });
    // Without a known code these four stay undefined, while the other names fall back to null.
    const {
      code: horairecode_code,
      description: horairecode_desc,
      color,
      font_color,
    } = code(horairecode_id) ?? {};
    return {
      id,
      start_time,
      personne_id,
      personne_nom: personne ? nomPrenom(personne) : null,
      horairecode_id,
      horairecode_code,
      horairecode_desc,
      horairecode_color: color,
      horairecode_font_color: font_color,
      debut,
      fin,
      installation_id,
      installation_nom: installation(installation_id)?.nom ?? null,
      mf_id,
      groupe_nom: groupe(mf_id)?.nom ?? null,
      fonction_id,
      fonction_desc: fonction(fonction_id)?.description ?? null,
      description: row.description ?? null,
      note_employe: row.note_employe ?? null,
    };
  };
}

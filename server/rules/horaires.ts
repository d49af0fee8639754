import { typePersonne } from '../../domain/entities/codes.ts';
import { dayNumber } from '../../domain/rules/cycle.ts';
import { type Quart, quartsOf } from '../quarts.ts';
import { check, day, having, rules, sql, within } from '../rules.ts';

/** Which schedules and availabilities a query's period and persons select. */
export default rules((on) => {
  on.asked('horaire', ({ parameters, db }) => {
    const given = check(parameters, {
      type: 'text?',
      personneId: 'text?',
      mfId: 'text?',
      paramDate: 'date?',
      paramDateDebut: 'date?',
      paramDateFin: 'date?',
      aujourdhui: 'boolean?',
    });
    if (given.aujourdhui) return within('start_time', day(), day());
    const start = given.paramDate ?? given.paramDateDebut;
    if (given.type === 'ft' && given.personneId && start) {
      return quartsOf(db, start, given.paramDateFin ?? start, given.personneId).map(withKey);
    }
    const days = within('start_time', start, given.paramDateFin ?? start);
    if (given.personneId && given.personneId !== 'enfants')
      return sql`personne_id = ${given.personneId} AND ${days}`;
    const children = sql`SELECT id FROM personne WHERE personne_type_id = ${typePersonne.enfant}`;
    if (given.personneId !== 'enfants')
      return start ? sql`ifnull(personne_id, '') NOT IN (${children}) AND ${days}` : days;
    const group = given.mfId ? sql` AND mf_id = ${given.mfId}` : sql``;
    return sql`personne_id IN (${children}${group}) AND ${days}`;
  });
  on.asked('horaire_base_modele', ({ parameters }) => {
    const { horairePeriodeId } = check(parameters, { horairePeriodeId: 'integer?' });
    if (horairePeriodeId === null) return undefined;
    return sql`horaire_base_id IN (SELECT id FROM horaire_base WHERE horaire_periode_id = ${horairePeriodeId})`;
  });
  on.asked(
    'horaire_sondage_reponse',
    having({ horaireSondageId: 'horaire_sondage_id', personneId: 'personne_id' }),
  );

  on.asked('dispo', ({ parameters }) => {
    const { debut, fin } = check(parameters, { debut: 'date?', fin: 'date?' });
    return within('start_time', debut, fin);
  });
  on.asked('dispo_long_terme', ({ parameters }) => {
    const { debut, fin } = check(parameters, { debut: 'date?', fin: 'date?' });
    return sql`(debut IS NULL OR ${within('debut', null, fin)}) AND (fin IS NULL OR ${within('fin', debut, null)})`;
  });
});

/** Timesheets compare with what is planned, also by models alone. Such a shift has the same key at every question. */
function withKey(quart: Quart): Quart {
  if (!quart.modele) return quart;
  const numbered = (dayNumber(quart.start_time!) % 20_000) * 50_000 + (quart.modele.id! % 50_000);
  return { ...quart, id: 1_000_000_000 + numbered };
}

import { getDebutSemaine } from '#domain/rules/periodePaie';
import { api, check, day, droit, refuse, sql } from '../api.ts';
import { parsed } from '../check.ts';
import type { Db } from '../db.ts';
import { approve, enDouble } from './approbation.ts';
import { copy } from './copie.ts';
import { employesDe, type Periode, rowsOf, submission } from './feuillesTemps.ts';
import { feuillesTempsPdf } from './feuillesTemps.report.ts';
import { sendFile } from '../files/sendFile.ts';
import { quartsOf } from '../horaires/quarts.ts';
import { dueForPayroll, isExported } from './paie.ts';
import { complete, reopen, submit } from './remise.ts';
import { summaryOf, weeksOf } from './sommaire.ts';
import { forManagers, isManager } from './feuillesTemps.rules.ts';
import type { Session } from '../session.ts';
import { at } from '../time.ts';
import { cancelExport, request, requestRemovals, takeBack } from '../partenaires/transfertsComptables.ts';

/** Timesheets as wholes: an employee fills and submits her own, managers approve all and hand them to payroll. */
export default api((all) => {
  const app = all.for(droit.feuillesTemps, droit.bureau);

  app.get('/api/horaires/summary_ft', ({ db, query, user }) => {
    const given = check(query, { personneId: 'text?', paramDateDebut: 'date', paramDateFin: 'date' });
    const one = isManager(db, user) ? given.personneId || null : user.personneId;
    const periode = { start: given.paramDateDebut, end: given.paramDateFin };
    return employesDe(db, periode, sql`id = ifnull(${one}, id)`).map(({ id }) =>
      summaryOf(db, { ...periode, personneId: id! }),
    );
  });

  app.post('/api/horaires/lock_ft', ({ db, body, user }) => {
    for (const periode of periodesOf(body)) {
      ownOrManager(db, user, periode);
      submit(db, periode);
    }
    return true;
  });
  app.post('/api/horaires/unlock_ft', ({ db, body, user }) => {
    managersOnly(db, user);
    for (const periode of periodesOf(body)) reopen(db, periode);
    return true;
  });

  /**
   * Who is still working on a timesheet keeps it: only submitted ones, and those that a manager made, are approved. The
   * answer names those that have to be looked at first.
   */
  app.post('/api/horaires/approve_all_ft', ({ db, body, user }) => {
    managersOnly(db, user);
    const answers = periodesOf(body).map((periode) => ({
      personneId: periode.personneId,
      raison: approve(db, periode),
      jours: enDouble(db, periode),
    }));
    return {
      refus: answers.flatMap(({ personneId, raison }) => (raison ? { personneId, raison } : [])),
      enDouble: answers.flatMap(({ personneId, raison, jours }) =>
        !raison && jours.length ? { personneId, jours } : [],
      ),
    };
  });

  /** Asks for the export to payroll; `cancel…` takes it back, also when it was done. */
  app.post('/api/horaires/transfert_all_ft', ({ db, body, user }) => {
    managersOnly(db, user);
    const periodes = periodesOf(body);
    const due = periodes.flatMap((periode) => dueForPayroll(db, periode));
    const removals = periodes[0] ? requestRemovals(db, periodes[0].start, periodes[0].end) : 0;
    // Asked for again, timesheets that have left leave once more: the software knows each row by its key.
    const again = () => periodes.flatMap((periode) => rowsOf(db, periode)).filter(isExported);
    request(db, 'presence_ft', due.length || removals ? due : again());
    return true;
  });
  app.post('/api/horaires/cancel_transfert_ft', ({ db, body, user }) => {
    managersOnly(db, user);
    cancelExport(
      db,
      periodesOf(body).flatMap((periode) => rowsOf(db, periode)),
    );
    return true;
  });
  app.post('/api/horaires/cancel_all_transfert_ft', ({ db, user }) => {
    managersOnly(db, user);
    takeBack(db, 'presence_ft');
    return true;
  });

  app.post('/api/horaires/copy_presence', ({ db, body, user }) => {
    const { fonctionId, horaireCodeId } = check(body, { fonctionId: 'integer?', horaireCodeId: 'integer?' });
    const periode = copyPeriode(db, body, user);
    copy(db, periode, 'presence', { again: true, fonction_id: fonctionId, horairecode_id: horaireCodeId });
    return true;
  });
  app.post('/api/horaires/copy_horaire', ({ db, body, user }) => {
    copy(db, copyPeriode(db, body, user), 'horaire', { again: true });
    return true;
  });

  all.for(droit.gererFeuillesTemps).get('/api/horaires/getRapportFt', async ({ db, query, reply, user }) => {
    managersOnly(db, user);
    const { reportParams } = check(query, { reportParams: 'text' });
    const given = check(parsed(reportParams, 'Les options du rapport sont illisibles.'), {
      TypeAffichage: 'text',
      DateDebut: 'date',
      DateFin: 'date',
      EmployeId: ['text'],
      IsAfficherFtApprouve: 'boolean?',
      IsAfficherSignature: 'boolean?',
    });
    const periode = { start: given.DateDebut, end: given.DateFin };
    const chosen = given.EmployeId[0] === 'all' ? sql`TRUE` : sql`id IN ${given.EmployeId}`;
    const content = await feuillesTempsPdf(db, {
      periode,
      employes: employesDe(db, periode, chosen),
      asOverview: given.TypeAffichage === 'Horizontale',
      approvedOnly: !!given.IsAfficherFtApprouve,
      withSignature: !!given.IsAfficherSignature,
    });
    return sendFile(reply, 'Feuilles de temps.pdf', 'pdf', content);
  });

  /** Everybody's period is computed when it is shown: here there is nothing to prepare. */
  app.post('/api/horaires/load_default_data_fts', () => true);
  /** Where the house wants it, an employee's timesheet begins with her schedule. */
  app.post('/api/horaires/load_default_data_ft', ({ db, body, user }) => {
    const { autoComplete } = check(body, { autoComplete: 'boolean?' });
    const periode = periodeOf(body);
    ownOrManager(db, user, periode);
    const isOpen = !submission(db, periode.personneId, periode.start, periode.end);
    if (autoComplete && isOpen && db.one('liste_rappel_param', {})?.ft_import_horaire) {
      copy(db, periode, 'horaire');
    }
    return true;
  });
  /** A manager ends what an employee has not: the empty days are filled, and the timesheet is submitted. */
  app.post('/api/horaires/load_default_data_ft_auto', ({ db, body, user }) => {
    managersOnly(db, user);
    const { horaire, presence } = check(body, { horaire: 'boolean?', presence: 'boolean?' });
    complete(db, periodeOf(body), [
      ...(horaire ? ['horaire' as const] : []),
      ...(presence ? ['presence' as const] : []),
    ]);
    return true;
  });

  /** The different shifts that are planned for the user in these two weeks. */
  app.get('/api/horaires/ft_default_time', ({ db, user }) => {
    const times = quartsOf(db, day(), day(13), user.personneId)
      .filter(({ debut, fin }) => debut && fin)
      .map(({ debut, fin, pause }) => ({
        start: at(day(), debut!),
        end: at(day(), fin!),
        pause: pause ?? 0,
      }));
    return [...new Map(times.map((time) => [JSON.stringify(time), time])).values()];
  });

  /** The user's weeks: those of the pay period that begins on a date, else all that she has noted something in. */
  app.get('/api/horaires/status', ({ db, query, user }) => {
    const { date } = check(query, { date: 'date?' });
    const { personneId } = user;
    const param = db.one('liste_rappel_param', {});
    const days = param?.pay_week === 1 ? 7 : 14;
    if (date) return weeksOf(db, { personneId, start: date, end: day(days - 1, date) });
    const rows = db.all('presence_ft', sql`personne_id = ${personneId} ORDER BY start_time`);
    const [first, last] = [rows[0]?.start_time, rows.at(-1)?.start_time];
    if (!first || !last) return [];
    const start = day(0, getDebutSemaine(param, first));
    return weeksOf(db, { personneId, start, end: last }).filter(({ status }) => status);
  });
});

function periodesOf(body: unknown): Periode[] {
  const { employes, paramDateDebut, paramDateFin } = check(body, {
    employes: ['text'],
    paramDateDebut: 'date',
    paramDateFin: 'date',
  });
  return employes.map((personneId) => ({ personneId, start: paramDateDebut, end: paramDateFin }));
}

function periodeOf(body: unknown): Periode {
  const { personneId, dateDebut, dateFin } = check(body, {
    personneId: 'text',
    dateDebut: 'date',
    dateFin: 'date',
  });
  return { personneId, start: dateDebut, end: dateFin };
}

function copyPeriode(db: Db, body: unknown, user: Session): Periode {
  const { personneId, startPeriod, endPeriod } = check(body, {
    personneId: 'text',
    startPeriod: 'date',
    endPeriod: 'date',
  });
  const periode = { personneId, start: startPeriod, end: endPeriod };
  ownOrManager(db, user, periode);
  return periode;
}

function managersOnly(db: Db, user: Session): void {
  if (!isManager(db, user)) refuse(forManagers);
}

function ownOrManager(db: Db, user: Session, { personneId }: Periode): void {
  if (personneId !== user.personneId) managersOnly(db, user);
}

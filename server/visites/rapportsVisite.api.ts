/*
 * Answers two queries about reports of visits and inspections. One hands a signed report, or those
 * of a home daycare that still lack a PDF, to `file`; the other lists one owner's archived reports
 * for one template and one financial year. In both, `check` parses the query before the database
 * is asked.
 */
import { droit } from '#domain/entities/codes';
import { nomPrenom } from '#domain/rules/noms';
import { exercice } from '#domain/rules/rapports';
import { api, check, notFound, refuse, sql } from '../api.ts';
import { file } from './classement.ts';

/** Reports of visits and inspections: their PDF, and the archives. */
export default api((app) => {
  /** Files the PDF of one report, or those that a home daycare's signed reports lack. */
  app.for(droit.visites, droit.inspections).get('/api/inspection/send', (call) => {
    const { rapportVisiteResultatId, send, mfId } = check(call.query, {
      rapportVisiteResultatId: 'text?',
      send: 'boolean',
      mfId: 'text?',
    });
    // The run over a whole home daycare answers null, as there is no single document to name.
    if (!rapportVisiteResultatId) {
      // `IS NOT 1` also takes rows whose `archived` is null, which `<> 1` would leave out.
      const missing = sql`mf_id = ${mfId} AND ifnull(signature, '') <> '' AND document_id IS NULL AND archived IS NOT 1`;
      for (const rapport of call.db.all('rapport_visite_resultat', missing)) file(call, rapport, send);
      return null;
    }
    const rapport = call.db.one('rapport_visite_resultat', { id: rapportVisiteResultatId });
    if (!rapport) return notFound("Ce rapport n'est pas encore enregistré.");
    // A report completed without signature passes, because its marker is a text that isn't empty.
    if (!rapport.signature) return refuse("Ce rapport n'est pas encore complété.");
    return file(call, rapport, send);
  });

  /** A report is in the archives once it has its PDF, or when somebody has archived it. */
  app.for(droit.administration).get('/api/inspection/getArchivedReports', ({ db, query }) => {
    const { installationId, mfId, isInspection, year, reportId } = check(query, {
      installationId: 'text?',
      mfId: 'text?',
      isInspection: 'boolean',
      year: 'integer',
      reportId: 'integer',
    });
    const owner = isInspection ? sql`installation_id = ${Number(installationId)}` : sql`mf_id = ${mfId}`;
    // The end is exclusive: 2026-03-31T23:59 still counts for 2025, while 2026-04-01T00:00 opens
    // 2026.
    const { debut, fin } = exercice(year);
    return db
      .all(
        'rapport_visite_resultat',
        sql`${owner} AND rapport_visite_id = ${reportId} AND date_rapport >= ${debut} AND date_rapport < ${fin}
          AND (archived = 1 OR document_id IS NOT NULL) ORDER BY date_rapport DESC`,
      )
      .map(({ document_id, date_rapport, rapport_description, personne_id }) => ({
        documentId: document_id,
        dateReport: date_rapport,
        completedBy: nomPrenom(db.one('personne', { id: personne_id })),
        reportName: rapport_description,
      }));
  });
});

import { droit, etat, typePersonne } from '#domain/entities/codes';
import type { Row } from '#domain/entities/index';
import { exercice } from '#domain/rules/rapports';
import { api, check, notFound, now, refuse, sql, type Call } from '../api.ts';
import { rapportVisitePdf } from './rapportVisite.ts';

type Resultat = Row<'rapport_visite_resultat'>;

/** Reports of visits and inspections: their PDF, and the archives. */
export default api((app) => {
  /** Files the PDF of one report, or those that a home daycare's signed reports lack. */
  app.for(droit.visites, droit.inspections).get('/api/inspection/send', (call) => {
    const { rapportVisiteResultatId, send, mfId } = check(call.query, {
      rapportVisiteResultatId: 'text?',
      send: 'boolean',
      mfId: 'text?',
    });
    if (!rapportVisiteResultatId) {
      const missing = sql`mf_id = ${mfId} AND ifnull(signature, '') <> '' AND document_id IS NULL AND archived IS NOT 1`;
      for (const rapport of call.db.all('rapport_visite_resultat', missing)) file(call, rapport, send);
      return null;
    }
    const rapport = call.db.one('rapport_visite_resultat', { id: rapportVisiteResultatId });
    if (!rapport) return notFound("Ce rapport n'est pas encore enregistré.");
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
    const { debut, fin } = exercice(year);
    return db
      .all(
        'rapport_visite_resultat',
        sql`${owner} AND rapport_visite_id = ${reportId} AND date_rapport >= ${debut} AND date_rapport < ${fin}
          AND (archived = 1 OR document_id IS NOT NULL) ORDER BY date_rapport DESC`,
      )
      .map(({ document_id, date_rapport, rapport_description, personne_id }) => {
        const author = db.one('personne', { id: personne_id });
        return {
          documentId: document_id,
          dateReport: date_rapport,
          completedBy: author ? `${author.nom} ${author.prenom}` : '',
          reportName: rapport_description,
        };
      });
  });
});

/** Draws the report anew, under the key that it had before; `send`: the provider receives it too. */
function file({ db, user, outbox }: Call, rapport: Resultat, send: boolean): string {
  const { mf_id, rapport_description, date_rapport } = rapport;
  // Who has ended her activity still receives the report of the last visit.
  const provider = mf_id
    ? [etat.actif, etat.inactif]
        .map((statut) => db.one('personne', { mf_id, personne_type_id: typePersonne.employe, statut }))
        .find((one) => !!one)
    : undefined;
  const content = rapportVisitePdf(db, rapport.id!).toString('base64');
  const name = `${rapport_description} ${(date_rapport ?? '').slice(0, 10)}`;
  const { id } = db.save('documents', {
    ...(rapport.document_id && { id: rapport.document_id }),
    personne_id: provider?.id ?? rapport.personne_id,
    categorie_id: 2,
    type: 'PDF',
    file_name: name,
    description: rapport_description,
    date: now(),
    usager_id: user.personneId,
    mf_id: mf_id ?? '-1',
    file: content,
  });
  db.save('rapport_visite_resultat', { id: rapport.id, document_id: id });
  if (send) {
    if (!provider?.usager)
      return refuse("Cette RSG n'a pas d'adresse courriel. Enregistrez le rapport sans l'envoyer.");
    outbox.send('email', provider.usager, {
      subject: rapport_description,
      text: 'Bonjour, voici le rapport de la visite de votre service de garde.',
      attachments: [{ name: `${name}.pdf`, content }],
    });
  }
  return id!;
}

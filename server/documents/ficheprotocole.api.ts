/*
 * Registers the office's routes for children's documents and exports incidentIn, which turns a
 * submitted incident report into database columns. The batch routes pass the request through
 * asked, which checks the ids and looks the documents up, and then hand that one list to a helper
 * that removes, signs, prints or mails. Checks that refuse a batch run over the whole list before
 * that helper starts, so one unfit document stops the batch untouched. The summary and the month
 * list are worked out from the rows on each request and store nothing.
 */
import { typeDocument } from '#domain/entities/codes';
import type { Row } from '#domain/entities/index';
import { finAuPlusTard } from '#domain/rules/periodeFiches';
import { alike } from '#kit/values/same';
import { formerOf, keepWords } from '../entity-service/former.ts';
import { api, check, droit, notFound, refuse, type Call } from '../api.ts';
import type { Db } from '../db.ts';
import { etatOf, named, remove, sign, type Signable, surPapier } from './documentsEnfant.ts';
import { publish } from '../paper/rapports.ts';
import { documentsPaper } from './documents.report.ts';
import { estTerminee, fillPeriod, periodesOf } from './fichesAssiduite.ts';
import { listed } from './listesDocuments.ts';
import { sentIncidents, sendReminders, sendToInsurer } from './rappelsDocuments.ts';
import type { Session } from '../session.ts';
import { day } from '../time.ts';

const signedByParent = "Le parent a signé ce rapport : supprimez d'abord sa signature.";

/** What two writers of a report are not asked about: its names in a request, and the fields that keep it. */
const unasked = {
  installationId: 'installation_id',
  date: 'date',
  blessure_image: 'image_emplacement',
} as const;

/** What a request is about: the documents of one type that it names. */
function asked({ body, db }: Call): { readonly things: Signable[]; readonly type: number } {
  // The rest pattern leaves the three id lists together under the very names that named takes,
  // with the type passed beside them.
  const { enfantDocumentTypeId: type, ...ids } = check(body, {
    enfantDocumentTypeId: 'integer',
    enfantDocumentIds: ['integer'],
    enfantDocumentFicheIds: ['integer'],
    enfantDocumentIncidentIds: ['integer'],
  });
  return { type, things: named(db, type, ids) };
}

/** Nobody signs for days to come. */
function onceOver(things: readonly Signable[]): void {
  // Documents without a sheet pass, and so does a sheet without an end date, which is why the
  // message may rely on date_fin. A sheet ending on 15 March is still open that day; the message
  // names 16 March.
  const open = things.find(({ fiche }) => fiche && !estTerminee(fiche));
  if (open)
    refuse(
      `Les parents signent une fois la période terminée, à partir du ${day(1, open.fiche!.date_fin!).slice(0, 10)}.`,
    );
}

/** The office's side of children's documents: counts, periods, reminders, printing, deletions. */
export default api((app) => {
  const readers = app.for(droit.signatures);
  const managers = app.for(droit.gererDocuments);

  readers.get('/api/ficheprotocole/summary', ({ db, query }) => summaryOf(db, query as Parameters));

  readers.get('/api/ficheprotocole/getFaDates', ({ db, query }) => {
    const { installationId } = check(query, { installationId: 'integer' });
    return periodesOf(db, installationId);
  });

  readers.get('/api/ficheprotocole/getIncidentDates', ({ db, query }) => {
    const { installationId } = check(query, { installationId: 'integer' });
    const incidents = listed(db, 'enfant_document_incident', { installationId: String(installationId) });
    // The current month is put in first, so a house without incidents still gets one entry.
    // Incidents of the same month fall together in the set.
    const months = new Set([day().slice(0, 7), ...incidents.map(({ date }) => date!.slice(0, 7))]);
    // Months written as year-month sort as text in the order of time; reversing puts the newest
    // first.
    return [...months]
      .sort()
      .reverse()
      .map((month) => {
        const [year, number] = month.split('-').map(Number) as [number, number];
        // For 2024-03 the id is 202403. JavaScript counts months from zero, so new Date(2024, 3,
        // 0) is the day before 1 April, which gives 31 March as the end.
        return {
          id: year * 100 + number,
          date_debut: day(0, `${month}-01`),
          date_fin: day(0, new Date(year, number, 0)),
        };
      });
  });

  readers.get('/api/ficheprotocole/incidentSentStatus', ({ db, outbox, query, user }) => {
    // The status filter is dropped here so that it does not narrow the incidents listed.
    const { statut: _, ...parameters } = query as Parameters;
    const sentTo = sentIncidents(outbox, user.client);
    return listed(db, 'enfant_document_incident', parameters).map((incident) => {
      const { parents, insurer } = sentTo(incident);
      return { id: incident.id, parent: parents ? 2 : 0, insurance: insurer ? 2 : 0 };
    });
  });

  // Both routes share one handler. Only the creation checks length and overlap; an update goes
  // straight to fillPeriod, which signs the open sheets again and adds the missing ones.
  for (const name of ['createFaDatesSignature', 'updateFaDates']) {
    managers.post(`/api/ficheprotocole/${name}`, ({ body, db, user }) => {
      const {
        installationId,
        debut: start,
        fin: end,
        signature,
      } = check(body, { installationId: 'integer', debut: 'date', fin: 'date', signature: 'drawing' });
      if (!signature.startsWith('data:image/png;base64,')) refuse('Une signature est obligatoire.');
      // Equal dates pass, so a period may last a single day.
      if (end < start) refuse('La date de début doit être plus petite que la date de fin.');
      if (name === 'createFaDatesSignature') {
        if (new Date(end) > finAuPlusTard(new Date(start)))
          refuse('La période ne doit pas dépasser 6 semaines au total.');
        // Both ends count as taken. With a period from 1 to 14 March, a new one starting on the
        // 14th is refused and one starting on the 15th is accepted.
        const isTaken = periodesOf(db, installationId).some(
          ({ date_debut, date_fin }) => date_debut! <= end && date_fin! >= start,
        );
        if (isTaken) refuse('Une autre période couvre déjà une partie de ces dates.');
      }
      // The result is the number of children under agreement in the period, not the number of
      // sheets written; zero becomes a refusal.
      if (!fillPeriod(db, user, { installationId, start, end }, signature))
        refuse("Aucun enfant n'a d'entente de services pour cette période.");
      return true;
    });
  }

  app.for(droit.incidents).post('/api/ficheprotocole/edit', ({ body, db, user }) => {
    const { id, fields } = incidentIn(user, body);
    const before = db.one('enfant_document_incident', { id }) ?? notFound("Ce rapport n'existe plus.");
    if (before.signature) refuse(signedByParent);
    // The injury's description is renamed to the editor's word for it, so that the stored texts
    // and those of the request go by the same names.
    const { lieu, description_blessure: blessure, comment, temoins, soins } = before;
    const { incident } = body as { incident: object };
    keepWords(incident, { lieu, blessure, comment, temoins, soins });
    // These are the values the editor started from. Without them, neither the check on the
    // colleague's signature nor the comparison of the unasked fields applies.
    const found = formerOf(incident) as Readonly<Record<string, unknown>> | undefined;
    if (found?.['estSigne'] === false && before.signature_employe && !fields.signature_employe)
      refuse("Quelqu'un a signé ce rapport depuis que vous l'avez ouvert. Signez aussi vos changements.");
    // Nobody chooses between two drawings: what she has left as she found it stays as it is by now.
    for (const [name, field] of Object.entries(unasked))
      if (found && name in found && alike(found[name], (incident as Record<string, unknown>)[name]))
        delete fields[field];
    // A column deleted from fields is not written. If a colleague has replaced the drawing
    // meanwhile and this request sends back the one it began with, the newer drawing stays.
    db.save('enfant_document_incident', { id, ...fields });
    return true;
  });

  // The two names do the same: the type in the body, not the route, decides which documents go.
  for (const name of ['deleteallfiche', 'deletealldoc']) {
    managers.post(`/api/ficheprotocole/${name}`, (call) => {
      remove(call.db, asked(call).things);
      return true;
    });
  }

  app.for(droit.incidents, droit.gererDocuments).post('/api/ficheprotocole/deleteallincident', (call) => {
    const { things, type } = asked(call);
    // Who writes incident reports deletes no other documents.
    if (type !== typeDocument.incident) refuse("Ce document n'est pas un rapport d'incident.");
    // One signed report refuses the whole batch, and this must stand before remove, so that no
    // part of the batch is gone by then.
    if (things.some(({ incident }) => incident?.signature)) refuse(signedByParent);
    remove(call.db, things);
    return true;
  });

  for (const name of ['sendallfiche', 'sendallincident', 'sendalldoc']) {
    managers.post(`/api/ficheprotocole/${name}`, (call) => {
      const { things } = asked(call);
      // The whole list is checked before it is filtered, so a sheet of a running period refuses
      // the request whatever its state.
      onceOver(things);
      return sendReminders(
        call,
        things.filter((thing) => etatOf(call.db, thing) === 'not_signed'),
      );
    });
  }

  managers.post('/api/ficheprotocole/sendallincidentinsurance', (call) =>
    sendToInsurer(call, asked(call).things),
  );

  for (const name of ['printallfiche', 'printallincident', 'printalldoc']) {
    managers.post(`/api/ficheprotocole/${name}`, async (call) => {
      const { things, type } = asked(call);
      // From here on this hides the route's name: the paper goes by the description of the type,
      // or by a general word when there is none.
      const name = call.db.one('enfant_document_type', { id: type })?.description ?? 'Documents';
      // An empty selection answers with an empty text and makes no paper.
      return things.length ? publish(call, name, await documentsPaper(call.db, things).printed()) : '';
    });
  }

  managers.post('/api/ficheprotocole/deleteSignature', (call) => {
    for (const thing of asked(call).things) sign(call.db, thing, null);
    return true;
  });

  managers.post('/api/ficheprotocole/signPaper', (call) => {
    const { things, type } = asked(call);
    if (type === typeDocument.medicament) refuse('Une autorisation de médicament se signe en ligne.');
    onceOver(things);
    // Filtering by state keeps a signature already given from being overwritten by the mark for
    // paper.
    for (const thing of things.filter((thing) => etatOf(call.db, thing) === 'not_signed'))
      sign(call.db, thing, surPapier);
    return true;
  });

  managers.post('/api/ficheprotocole/deleteInitiales', ({ body, db }) => {
    for (const id of check(body, { ids: ['integer'] }).ids) {
      // Saving a row with an unknown id would write a new one, so an id that no longer exists is
      // passed over.
      if (db.one('enfant_document_poids', { id })) db.save('enfant_document_poids', { id, signature: null });
    }
    return true;
  });
});

type Parameters = Readonly<Record<string, string>>;

/**
 * Counts documents by type and start date: sheets by the start of their period, incidents by
 * month, the others by type alone.
 */
function summaryOf(db: Db, parameters: Parameters) {
  const counts = new Map<string, Record<'signed' | 'not_signed' | 'not_required', number>>();
  const count = (type: number, debut: string | null, state: 'signed' | 'not_signed' | 'not_required') => {
    // A map compares objects by identity, so type and date are joined into one text. Without a
    // date the key ends in a space, and splitting it below gives an empty second part, which
    // becomes null.
    const key = `${type} ${debut ?? ''}`;
    const sums = counts.get(key) ?? { signed: 0, not_signed: 0, not_required: 0 };
    counts.set(key, { ...sums, [state]: sums[state] + 1 });
  };
  const stateOf = (signature: string | null) => (signature ? 'signed' : 'not_signed');
  for (const { date_debut, signature } of listed(db, 'enfant_document_fiche', parameters))
    count(typeDocument.assiduite, date_debut, stateOf(signature));
  // An incident of 17 March counts under 1 March, the same start that getIncidentDates gives for
  // that month.
  for (const { date, signature } of listed(db, 'enfant_document_incident', parameters))
    count(typeDocument.incident, day(0, `${date!.slice(0, 7)}-01`), stateOf(signature));
  const details = listed(db, 'enfant_document_detail', parameters);
  const documents = db.all('enfant_document', { id: details.map((row) => row.enfant_document_id) });
  for (const document of documents) {
    const { enfant_document_type_id: type, signature } = document;
    // Only this branch for medication can yield not_required; stateOf knows just signed and
    // not_signed.
    const state = type === typeDocument.medicament ? etatOf(db, { document }) : stateOf(signature);
    count(type!, null, state);
  }
  return [...counts].map(([key, sums]) => {
    const [type, debut] = key.split(' ');
    return { enfant_document_type_id: Number(type), debut: debut || null, ...sums };
  });
}

/** A report as the editor sends it; only those who may write reports send one. */
export function incidentIn(user: Session, body: unknown) {
  if (!user.roles.has(droit.incidents)) refuse("Le rôle 'Création de rapport d'incident' est nécessaire.");
  const { incident } = check(body, {
    incident: {
      id: 'integer?',
      personneId: 'text',
      installationId: 'integer',
      date: 'date',
      lieu: 'text?',
      blessure: 'text',
      blessure_image: 'drawing?',
      comment: 'text?',
      temoins: 'text?',
      soins: 'text?',
      signature: 'drawing?',
    },
  });
  // Request names become column names here. The employee comes from the session, not from the
  // body, so nobody can file a report under a colleague's id.
  const fields: Partial<Row<'enfant_document_incident'>> = {
    installation_id: incident.installationId,
    date: incident.date,
    lieu: incident.lieu,
    description_blessure: incident.blessure,
    image_emplacement: incident.blessure_image || null,
    comment: incident.comment,
    temoins: incident.temoins,
    soins: incident.soins,
    signature_employe: incident.signature,
    employe_id: user.personneId,
  };
  // The child's id stays outside the fields, so the edit route, which saves only those, cannot
  // move a report to another child.
  return { id: incident.id, personneId: incident.personneId, fields };
}

import { statutPresence, typeDocument } from '#domain/entities/codes';
import type { Row } from '#domain/entities/index';
import type { Change, Db } from '../db.ts';
import { careOf, type Period } from '../personnes/priseEnCharge.ts';
import type { Session } from '../session.ts';
import { within } from '../rules.ts';
import { sql } from '../sql.ts';
import { day } from '../time.ts';
import { isTypeActive, named, newDocument, remove, sign, type Signable } from './documentsEnfant.ts';
import { listed } from './listesDocuments.ts';

type Fiche = Row<'enfant_document_fiche'>;
type Histo = Row<'presence_histo'>;

/** Parents sign what has happened: nothing is added above their signature. */
export const estTerminee = ({ date_fin }: Fiche): boolean => !date_fin || date_fin < day();

/** The periods for which an installation has attendance sheets, the newest first. */
export function periodesOf(db: Db, installationId: number) {
  const fiches = listed(db, 'enfant_document_fiche', { installationId: String(installationId) });
  const periodes = new Map(fiches.map((fiche) => [`${fiche.date_debut} ${fiche.date_fin}`, fiche]));
  return [...periodes.values()]
    .map(({ id, date_debut, date_fin }) => ({ id, date_debut, date_fin }))
    .sort((a, b) => b.date_debut!.localeCompare(a.date_debut!));
}

/** The sheets that an installation has made for a period, wherever their children come today. */
function fichesOf(db: Db, { installationId, start, end }: Required<Period>): Signable[] {
  const period = { date_debut: day(0, start), date_fin: day(0, end!) };
  const ids = listed(db, 'enfant_document_fiche', { installationId: String(installationId) })
    .filter(({ date_debut, date_fin }) => date_debut === period.date_debut && date_fin === period.date_fin)
    .map(({ id }) => id!);
  return named(db, typeDocument.assiduite, { enfantDocumentFicheIds: ids });
}

/**
 * The attendance sheets of a period, for every child with an agreement, under the director's signature. Sheets of others
 * go, but what a parent has signed stays as she has read it.
 */
export function fillPeriod(db: Db, user: Session, period: Required<Period>, signature: string): number {
  const enfants = new Set(careOf(db, user, period).map(({ enfant }) => enfant.id!));
  const sheets = fichesOf(db, period);
  const open = sheets.filter(({ fiche }) => !fiche?.signature);
  const isExpected = ({ document }: Signable) => enfants.has(document.personne_id!);
  remove(
    db,
    open.filter((thing) => !isExpected(thing)),
  );
  for (const { document } of open.filter(isExpected))
    db.save('enfant_document', { id: document.id, signature });
  const known = new Set(sheets.map(({ document }) => document.personne_id));
  for (const id of enfants) if (!known.has(id)) addFiche(db, id, period, signature);
  return enfants.size;
}

function addFiche(db: Db, enfantId: string, period: Required<Period>, signature: string | null): void {
  const { id } = newDocument(db, enfantId, typeDocument.assiduite);
  db.save('enfant_document', { id, signature });
  db.save('enfant_document_fiche', {
    enfant_document_id: id,
    installation_id: period.installationId,
    date_debut: day(0, period.start),
    date_fin: day(0, period.end!),
  });
}

/** Who begins in the midst of a period has a sheet as well: the director has signed for all of them. */
export function ficheDesPeriodes(
  db: Db,
  { personne_id, installation_id, date_debut, date_fin }: Row<'contrat'>,
) {
  if (!personne_id || !installation_id || !date_debut) return;
  for (const periode of periodesOf(db, installation_id)) {
    const [start, end] = [periode.date_debut!, periode.date_fin!];
    if (end < day() || end < date_debut || (date_fin && date_fin < start)) continue;
    const period = { installationId: installation_id, start, end };
    const sheets = fichesOf(db, period);
    if (sheets.some(({ document }) => document.personne_id === personne_id)) continue;
    addFiche(db, personne_id, period, sheets[0]?.document.signature ?? null);
  }
}

/** Of a sheet, what tells which days stand on it. Its drawing is read where it is drawn: each child has dozens. */
type Etendue = Omit<Fiche, 'enfant_document_id' | 'signature'>;

const covers = ({ date_debut, date_fin }: Etendue, date: string): boolean =>
  !!date_debut && !!date_fin && date_debut <= date && date < day(1, date_fin);

/** With the moment at which each was made. */
interface Datee extends Etendue {
  readonly faite: string | null;
  /** How long its signature is, if it has one. */
  readonly signee: number | null;
}

/**
 * A day at another installation belongs to the sheet of that one; where there is none, to this one. What a parent has
 * signed keeps the days that she has read, whichever sheet is made for them afterwards.
 */
const tells = (fiche: Etendue, all: readonly Datee[], { start_time, installation_id }: Histo): boolean =>
  !!start_time &&
  covers(fiche, start_time) &&
  (fiche.installation_id === installation_id ||
    !all.some(
      (other) =>
        other.installation_id === installation_id &&
        covers(other, start_time) &&
        !(fiche.date_signature && other.faite && other.faite > fiche.date_signature),
    ));

const fichesDe = (db: Db, personne_id: string | null) =>
  db
    .prepare(
      `SELECT f.id, installation_id, date_debut, date_fin, date_signature, d.date faite, octet_length(f.signature) signee
      FROM enfant_document_fiche f JOIN enfant_document d ON d.id = enfant_document_id
      WHERE personne_id = ? AND enfant_document_type_id = ?`,
    )
    .all(personne_id, typeDocument.assiduite) as unknown as readonly Datee[];

/** The attendance that a sheet tells of. */
export function joursDe(db: Db, { personne_id }: Row<'enfant_document'>, fiche: Fiche): Histo[] {
  const during = within('start_time', fiche.date_debut, fiche.date_fin);
  const jours = db.all('presence_histo', sql`personne_id = ${personne_id} AND ${during} ORDER BY start_time`);
  const isElsewhere = ({ installation_id }: Histo) => installation_id !== fiche.installation_id;
  const fiches = jours.some(isElsewhere) ? fichesDe(db, personne_id) : [];
  return jours.filter((jour) => tells(fiche, fiches, jour));
}

/** What a sheet says of a day: seconds, places and exports do not show on it. */
export const motsDe = ({ start_time, end_time, statut, horairecode_id }: Histo): string =>
  statut === statutPresence.sejour
    ? `${start_time?.slice(0, 16)} ${end_time?.slice(0, 16)}`
    : `${start_time?.slice(0, 10)} ${horairecode_id}`;

/**
 * A signature stands for what was read. When one of its days has changed since, it goes; gives the sheets to sign again.
 */
export function retirerSignatures(db: Db, { row, old, state }: Change<'presence_histo'>): Signable[] {
  // A house that has parents sign on paper again has nothing to ask them here.
  if (!isTypeActive(db, typeDocument.assiduite)) return [];
  const versions = [state === 'Added' ? null : old, state === 'Deleted' ? null : row].filter((one) => !!one);
  const [first, second] = versions;
  if (first && second && first.personne_id === second.personne_id && motsDe(first) === motsDe(second))
    return [];
  return [...new Set(versions.map(({ personne_id }) => personne_id))].flatMap((personne_id) => {
    const fiches = fichesDe(db, personne_id);
    const signed = fiches.filter(
      (fiche) =>
        fiche.signee &&
        versions.some((jour) => jour.personne_id === personne_id && tells(fiche, fiches, jour)) &&
        hasChanged(db, personne_id, fiche),
    );
    const things = named(db, typeDocument.assiduite, { enfantDocumentFicheIds: signed.map(({ id }) => id!) });
    for (const thing of things) sign(db, thing, null);
    return things;
  });
}

/** Corrections may take a day away and write it anew as it was. */
function hasChanged(db: Db, personneId: string | null, fiche: Etendue): boolean {
  const told = (rows: readonly (Histo | null)[]) =>
    rows
      .filter((row) => row?.personne_id === personneId && row?.start_time && covers(fiche, row.start_time))
      .map((row) => motsDe(row!))
      .sort();
  const changes = db.changes.filter(
    (change): change is Change<'presence_histo'> => change.type === 'presence_histo',
  );
  const before = told(changes.map(({ old, state }) => (state === 'Added' ? null : old)));
  const after = told(changes.map(({ row, state }) => (state === 'Deleted' ? null : row)));
  return before.join() !== after.join();
}

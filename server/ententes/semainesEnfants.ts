import {
  codeJour,
  exportation,
  isAbsence,
  statutPresence,
  typeCode,
  typePersonne,
} from '#domain/entities/codes';
import type { Row } from '#domain/entities/index';
import { estApresFermeture, type Fermetures } from '#domain/rules/heuresOuverture';
import { minutesPresence } from '#domain/rules/sejours';
import { errorCode, longueJournee, type JourSemaine, type SemaineEnfant } from '#domain/rules/semaineEnfant';
import type { Db } from '../db.ts';
import { joursEntente, joursFermes, type JourEntente, type JourPrevu } from './ententes.ts';
import { sql } from '../sql.ts';
import { day, daysBetween, timeIn } from '../time.ts';

type Histo = Row<'presence_histo'>;

export const isSejour = ({ statut, horairecode_id }: Histo): boolean =>
  statut !== statutPresence.codeJour && !isAbsence(horairecode_id);

/** Where and in which group an agreement expects the child. */
export const lieuPrevu = ({ semaine, contrat }: JourPrevu, enfant: Row<'personne'>) => ({
  installation_id: semaine.installation_id ?? contrat.installation_id ?? enfant.installation_id,
  mf_id: semaine.mf_id ?? contrat.mf_id ?? enfant.mf_id,
});

interface Demande {
  /** None: every one. */
  readonly installationId: number | null;
  /** None: every child of the installation. */
  readonly personneIds: readonly string[];
  readonly debut: string;
  readonly fin: string;
}

/** What was recorded in these days beside what the agreements planned, child by child. */
export function semainesEnfants(
  db: Db,
  { installationId, personneIds, debut, fin }: Demande,
): SemaineEnfant[] {
  const only = personneIds.length === 1 ? personneIds[0]! : null;
  const whose = personneIds.length ? sql`id IN ${[...personneIds]}` : sql`TRUE`;
  const enfants = db.all(
    'personne',
    sql`personne_type_id = ${typePersonne.enfant} AND ${whose} ORDER BY sortable(nom), sortable(prenom)`,
  );
  const inPeriod = sql`start_time >= ${day(0, debut)} AND start_time < ${day(1, fin)}`;
  const records = Map.groupBy(
    db.all('presence_histo', only ? sql`personne_id = ${only} AND ${inPeriod}` : inPeriod),
    ({ personne_id }) => personne_id,
  );
  const ententes = Map.groupBy(joursEntente(db, debut, fin, only), ({ contrat }) => contrat.personne_id);
  const dates = daysBetween(day(0, debut), fin).map((date) => day(0, date));
  const fermes = joursFermes(db);
  const codes = new Map(
    db.all('horairecode', { type: typeCode.enfant }).map(({ id, code }) => [id, code ?? '']),
  );
  const installations = new Map(
    db.all('installation').map((installation) => [installation.id, installation]),
  );

  return enfants.flatMap((enfant) => {
    const own = records.get(enfant.id) ?? [];
    const prevus = (ententes.get(enfant.id) ?? []).filter(({ code }) => code);
    const isHere =
      own.some((row) => row.installation_id === installationId) ||
      prevus.some((jour) => lieuPrevu(jour, enfant).installation_id === installationId);
    // One who is asked for by name is told of wherever she was.
    if (!personneIds.length && (installationId ? !isHere : !own.length && !prevus.length)) return [];
    const prevusLe = Map.groupBy(prevus, ({ date }) => date);
    const rowsLe = Map.groupBy(own, ({ start_time }) => day(0, start_time!));
    const jours = dates.map((date) => {
      const prevu = prevusLe.get(date)?.[0];
      const rows = rowsLe.get(date) ?? [];
      const lieu = prevu && lieuPrevu(prevu, enfant);
      return jourDe({ date, prevu, isFerme: fermes.has(date), lieu, rows, codes, installations });
    });
    const total = (test: (jour: (typeof jours)[number]) => boolean) => jours.filter(test).length;
    const { id, nom, prenom, couleur_photo, mf_id } = enfant;
    const groupes = new Set([mf_id, ...prevus.map((jour) => lieuPrevu(jour, enfant).mf_id)]);
    return {
      id: id!,
      personneId: id!,
      nom,
      prenom,
      couleur_photo,
      groupes: [...groupes].filter((groupe) => groupe !== null),
      ententes: jours.map(({ jour }) => jour),
      total10h: total(({ jour }) => jour.errors.includes(errorCode.plus10h)),
      totalApresFermeture: total(({ jour }) => jour.errors.includes(errorCode.apresFermeture)),
      totalNotGroup: total(({ elsewhere }) => elsewhere.group),
      totalNotInstallation: total(({ elsewhere }) => elsewhere.installation),
      totalNotPlanned: total(({ elsewhere }) => elsewhere.unplanned),
      transfert: !!own.length && own.every(({ imported }) => imported === exportation.faite),
      transfertInProgress: own.some(({ imported }) => imported === exportation.demandee),
    };
  });
}

interface Journee {
  readonly date: string;
  readonly prevu: JourEntente | undefined;
  /** A holiday of the house. */
  readonly isFerme: boolean;
  readonly lieu: ReturnType<typeof lieuPrevu> | undefined;
  readonly rows: readonly Histo[];
  readonly codes: ReadonlyMap<number | null, string>;
  readonly installations: ReadonlyMap<number | null, Fermetures>;
}

function jourDe({ date, prevu, isFerme, lieu, rows, codes, installations }: Journee) {
  const sejours = rows.filter(isSejour).sort((a, b) => a.start_time!.localeCompare(b.start_time!));
  const recorded = sejours[0] ?? rows[0];
  const elsewhere = {
    unplanned: !!sejours.length && (!prevu || isFerme),
    group: !!lieu && sejours.some(({ mf_id }) => mf_id !== lieu.mf_id),
    installation: !!lieu && sejours.some(({ installation_id }) => installation_id !== lieu.installation_id),
  };
  const isLate = sejours.some(
    ({ end_time, installation_id }) =>
      end_time && estApresFermeture(installations.get(installation_id), end_time),
  );
  const errors = [
    ...(recorded && !sejours.length ? [errorCode.absence] : []),
    ...(minutesPresence(sejours) > longueJournee ? [errorCode.plus10h] : []),
    ...(isLate ? [errorCode.apresFermeture] : []),
    ...(Object.values(elsewhere).some(Boolean) ? [errorCode.nonPrevu] : []),
  ];
  // Who came first may be the last to leave, where two people have recorded one child.
  const departs = sejours.map(({ end_time }) => end_time ?? '').sort();
  const last = departs.includes('') ? null : departs.at(-1);
  const jour: JourSemaine = {
    date,
    code: prevu ? (isFerme ? (codes.get(codeJour.ferie) ?? 'F') : prevu.code) : '',
    code_histo: recorded ? letterOf(recorded, codes) : '',
    installation_id: lieu?.installation_id ?? null,
    mf_id: lieu?.mf_id ?? null,
    errors,
    heures: sejours.length ? `${timeIn(sejours[0]!.start_time)} - ${timeIn(last) || '?'}` : '',
    count: rows.length,
  };
  return { jour, elsewhere };
}

const letterOf = (row: Histo, codes: Journee['codes']): string =>
  codes.get(row.horairecode_id ?? (isSejour(row) ? codeJour.presence : codeJour.absence)) || 'A';

export const secondsOfDay = (time: string): number =>
  Number(time.slice(11, 13)) * 3600 + Number(time.slice(14, 16)) * 60 + Number(time.slice(17, 19));

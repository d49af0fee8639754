import type { Analyse, Comptage, JourAnalyse, Tranche } from '#domain/rules/analysePresences';
import { analyser, dayRow } from './analysePresences.ts';
import type { Db } from '../db.ts';
import { joursFermes } from '../ententes/ententes.ts';
import { day, daysBetween, monday, now } from '../time.ts';

/** How far an archive is, by `statut`. Here it is compiled at once. */
const [none, failed, ready] = [-2, -1, 3];
const weeks = 4;
const weeksOffered = 16;

export interface Reglages {
  readonly statut: number;
  readonly dateStatut: string;
  /** The Monday of the first week, and the one after the last. */
  readonly dateDebut: string;
  readonly dateFin: string;
  readonly cibleSemaine: number;
  /** Educators as the office declares them (0), or as they were there (1). */
  readonly modeEducatrice: number;
  readonly dossierPuce: number;
  readonly groupeAge: number;
  readonly minute: number;
  readonly debutRounding: number;
  readonly finRounding: number;
}
interface Archive {
  readonly reglages: Reglages;
  readonly analyse: Analyse | null;
}

const plain = (date: string) => date.slice(0, 10);

/** The last weeks that are whole. */
const proposes = (): Reglages => ({
  statut: none,
  dateStatut: now(),
  dateDebut: plain(day(-7 * weeks, monday())),
  dateFin: plain(monday()),
  cibleSemaine: 3,
  modeEducatrice: 0,
  dossierPuce: 0,
  groupeAge: 0,
  minute: 15,
  debutRounding: 0,
  finRounding: 0,
});

export const comptageDe = (reglages: Reglages): Comptage => ({
  modeInstallation: reglages.dossierPuce,
  modeGroupeAge: reglages.groupeAge,
  intervalMinute: reglages.minute,
  debutRounding: reglages.debutRounding,
  finRounding: reglages.finRounding,
});

/** Until somebody deletes it, a house that has declared its educators finds its last weeks compiled. */
export function archiveOf(db: Db, installationId: number): Archive {
  const row = db.prepare('SELECT content FROM _analyse WHERE installation_id = ?').get(installationId);
  if (row) return JSON.parse(String(row['content'])) as Archive;
  if (db.one('presence_educatrice_requise', { installation_id: installationId }))
    return compiler(db, installationId, proposes());
  return { reglages: proposes(), analyse: null };
}

export function settingsOf(db: Db, installationId: number) {
  const { reglages, analyse } = archiveOf(db, installationId);
  return {
    ...reglages,
    dateFin: plain(day(-1, reglages.dateFin)),
    nombreSemaine: weeks,
    semaines: Array.from({ length: weeksOffered }, (_, i) => ({
      debut: plain(day(-7 * i, monday())),
      fin: plain(day(-7 * i + 6, monday())),
    })),
    cibles: Array.from({ length: weeks }, (_, i) => weeks - i).map((nombre) => ({
      nombre,
      description: `${nombre} semaine${nombre > 1 ? 's' : ''} sur ${weeks}`,
    })),
    presenceMinute: reglages.minute,
    startMinutes: analyse?.startMinutes ?? 420,
    endMinutes: analyse?.endMinutes ?? 1080,
  };
}

const keep = (db: Db, installationId: number, archive: Archive): Archive => {
  db.prepare('INSERT OR REPLACE INTO _analyse (installation_id, content) VALUES (?, ?)').run(
    installationId,
    JSON.stringify(archive),
  );
  return archive;
};

export const supprimer = (db: Db, installationId: number): unknown =>
  keep(db, installationId, { reglages: proposes(), analyse: null });

/** The weeks that end with that of a date, weekday by weekday. */
export function activer(
  db: Db,
  installationId: number,
  {
    dateCompilation,
    ...reglages
  }: Omit<Reglages, 'statut' | 'dateStatut' | 'dateDebut' | 'dateFin'> & {
    readonly dateCompilation: string;
  },
): Archive {
  const dateFin = plain(day(7, monday(dateCompilation)));
  const dateDebut = plain(day(-7 * weeks, dateFin));
  return compiler(db, installationId, { ...proposes(), ...reglages, dateDebut, dateFin });
}

function compiler(db: Db, installationId: number, reglages: Reglages): Archive {
  const done = (statut: number, analyse: Analyse | null) =>
    keep(db, installationId, { reglages: { ...reglages, statut, dateStatut: now() }, analyse });
  const { Regroupements, ...limits } = joursDe(db, installationId, reglages);
  // The office may have declared no educators for Saturday and Sunday: then nothing can be compared there.
  const isDeclared = !!db.one('presence_educatrice_requise', { installation_id: installationId })?.weekend;
  const last = reglages.modeEducatrice === 1 || isDeclared ? 7 : 5;
  const jours = Regroupements[0]!.Days.filter(({ Day }) => Day <= last);
  const ouverts = jours.filter(({ Times }) => Times.some(({ Presence }) => Presence));
  if (!ouverts.length) return done(failed, null);
  const closed = joursFermes(db);
  const slots = jours[0]!.Times.map(({ Time }) => Time);
  const Days = [...Map.groupBy(ouverts, ({ Day }) => Day)]
    .sort(([a], [b]) => a - b)
    .map(([weekday, same]) => {
      // Nobody is missing on a holiday: the weekday can reach the target as any other.
      const fermes = jours.filter(
        (jour) => jour.Day === weekday && closed.has(jour.Date) && !same.includes(jour),
      );
      return dayRow(day(weekday - 1, reglages.dateDebut), slots, (i) => {
        const resume = resumer(same, i, reglages.modeEducatrice);
        return { ...resume, NombreOk: resume.NombreOk + fermes.length };
      });
    });
  const enfants = { Id: 'S', Description: 'Enfants', Order: 0, Days };
  return done(ready, { Regroupements: [enfants], ...limits });
}

const joursDe = (db: Db, installationId: number, reglages: Reglages): Analyse =>
  analyser(
    db,
    {
      installationId,
      debut: reglages.dateDebut,
      fin: day(-1, reglages.dateFin),
      comptage: comptageDe(reglages),
    },
    'sommaire',
  );

export const educatricesDe = (tranche: Tranche, modeEducatrice: number): number =>
  modeEducatrice === 1 ? tranche.EducatricePresence : tranche.EducatricePresenceBase;

/** One slot of a weekday over all weeks. */
function resumer(jours: readonly JourAnalyse[], slot: number, modeEducatrice: number) {
  const tranches = jours.map(({ Times }) => Times[slot]!);
  const average = (value: (tranche: Tranche) => number) =>
    Math.round(tranches.reduce((sum, tranche) => sum + value(tranche), 0) / tranches.length);
  const surplus = tranches.map((tranche) => educatricesDe(tranche, modeEducatrice) - tranche.Requise);
  return {
    Presence: average(({ Presence }) => Presence),
    Requise: average(({ Requise }) => Requise),
    EducatricePresence: average(({ EducatricePresence }) => EducatricePresence),
    EducatricePresenceBase: average(({ EducatricePresenceBase }) => EducatricePresenceBase),
    NombreOk: surplus.filter((count) => count === 0).length,
    TropEducatrice: surplus.filter((count) => count > 0).length,
    ManqueEducatrice: surplus.filter((count) => count < 0).length,
  };
}

/** One slot on every date of its weekday. */
export function detailArchive(db: Db, installationId: number, date: string, minute: number) {
  const { reglages } = archiveOf(db, installationId);
  const weekday = new Date(day(0, date)).getDay();
  const dates = daysBetween(day(0, reglages.dateDebut), day(-1, reglages.dateFin))
    .filter((one) => one.getDay() === weekday)
    .map((one) => day(0, one));
  const jours = joursDe(db, installationId, reglages).Regroupements[0]!.Days;
  return jours.flatMap(({ Date: one, Times }) => {
    const tranche = Times.find(({ Time }) => Time === minute);
    if (!dates.includes(one) || !tranche || !Times.some(({ Presence }) => Presence)) return [];
    const { Presence, Requise } = tranche;
    // The one column shows the educators by which the archive was compiled.
    const EducatricePresenceBase = educatricesDe(tranche, reglages.modeEducatrice);
    return { Date: one, Presence, Requise, EducatricePresenceBase };
  });
}

import { etat } from '#domain/entities/codes';
import type { Row } from '#domain/entities/index';
import { disponibilite } from '#domain/rules/dispos';
import { minutesQuart, toHH_MM } from '#domain/rules/durees';
import { getDebutSemaine } from '#domain/rules/periodePaie';
import { estAVenir } from '#domain/rules/arriveeDepart';
import type { Db } from '../db.ts';
import { estPartie } from '../personnes/employes.ts';
import { estAuTravail, modelesLe, type Quart, quartOfKey, quartsOf } from './quarts.ts';
import { absenteDe, aCombler, quittesPour } from './remplacements.ts';
import { check, day, rules, sql } from '../rules.ts';

/** Hours of a full week; beyond it, time is paid extra. */
const longestWeek = 40;
/** Hours of a year, and so of a week, that count as full time. */
const hoursPerYear = 1664;
const fullWeek = hoursPerYear / 52;

/** What speaks against a candidate, by the switch that lets her onto the list all the same. */
type Contraintes = Partial<
  Record<
    'non_dispo' | 'contrainte_horaire' | 'autre_installation' | 'travaille_deja' | 'heure_semaine_max',
    string
  >
>;

/** Who may be called for a shift: the employees of the recall list who can take it, the most senior first in each status. */
export default rules((on) => {
  on.asked('liste_rappel', ({ db, parameters }) => {
    const { horaireId, ...included } = check(parameters, {
      horaireId: 'integer?',
      non_dispo: 'boolean?',
      contrainte_horaire: 'boolean?',
      autre_installation: 'boolean?',
      travaille_deja: 'boolean?',
      heure_semaine_max: 'boolean?',
    });
    const horaire = quartOfKey(db, horaireId);
    if (!horaire) return sql`FALSE`;
    const fitting = candidats(db, horaire).filter(({ contraintes }) =>
      (Object.keys(contraintes) as (keyof Contraintes)[]).every((name) => included[name]),
    );
    // The list is made anew at each question; its remarks are rows of their own.
    const ids = db.atomic(() => {
      db.remove('liste_rappel_detail', {});
      db.remove('liste_rappel', {});
      return fitting.map(({ contraintes, ...candidat }) => {
        const { id } = db.save('liste_rappel', candidat);
        const remarks = Object.values(contraintes);
        for (const description of remarks.length ? remarks : ['Disponible pour ce remplacement']) {
          const remplacement_possible = !remarks.length;
          db.save('liste_rappel_detail', { liste_rappel_id: id, description, remplacement_possible });
        }
        return id;
      });
    });
    return sql`id IN ${ids}`;
  });
});

function candidats(db: Db, horaire: Row<'horaire'>) {
  const quart = aCombler(db, horaire);
  const first = day(0, getDebutSemaine(db.one('liste_rappel_param', {}), horaire.start_time!));
  const worked = quartsOf(db, first, day(6, first)).filter(({ ferme }) => !ferme);
  const week = Map.groupBy(worked, ({ personne_id }) => personne_id);
  const statuts = db.all('statut_emploi', sql`TRUE ORDER BY id`);
  const ordre = ({ statut_emploi_id }: { statut_emploi_id: number | null }) =>
    statuts.find(({ id }) => id === statut_emploi_id)?.ordre_liste_rappel ?? 0;
  return db
    .all(
      'personne',
      sql`statut = ${etat.actif} AND id IS NOT ${horaire.personne_id} AND id IS NOT ${absenteDe(db, horaire)}
        AND id IN (SELECT personne_id FROM educatrice WHERE liste_rappel = 1)`,
    )
    .filter(
      (personne) => !estPartie(personne, horaire.start_time!) && !estAVenir(personne, horaire.start_time!),
    )
    .map((personne) => {
      const { cumul } = db.one('educatrice_anciennete', { personne_id: personne.id }) ?? { cumul: 0 };
      return {
        personne_id: personne.id,
        cumul_heure: cumul,
        anciennete: Math.round((cumul! / hoursPerYear) * 10) / 10,
        qualifie: [personne.aec, personne.dec, personne.cer, personne.bac].includes(1),
        statut_emploi_id: statuts[statutOf(db, personne.id!, horaire.start_time!)]?.id ?? null,
        contraintes: contraintesOf(db, personne.id!, quart, week.get(personne.id) ?? []),
      };
    })
    .sort((a, b) => ordre(a) - ordre(b) || b.cumul_heure! - a.cumul_heure!);
}

/** The statuses stand in this order: full time, part time, on call. The week that her models plan then tells which is hers. */
function statutOf(db: Db, personneId: string, date: string): 0 | 1 | 2 {
  const minutes = modelesLe(db, personneId, date).reduce((sum, { id, cycle_horaire }) => {
    const jours = db.all(
      'horaire_base_modele',
      sql`horaire_base_id = ${id} AND horaire_base_modele_id IS NULL
        AND ${estAuTravail}`,
    );
    const cycle = jours.reduce((all, jour) => all + minutesQuart({ ...jour, pause: jour.pause_non_remu }), 0);
    return sum + (cycle_horaire ? (cycle * 7) / cycle_horaire : 0);
  }, 0);
  return minutes >= fullWeek * 60 ? 0 : minutes ? 1 : 2;
}

type Time = Date | string | null | undefined;
interface Hours {
  readonly debut?: Time;
  readonly fin?: Time;
}

const clock = (time: Time) => (time ? new Date(time).toTimeString().slice(0, 5) : '');

/** As a French sentence goes on; an open end is not named. */
function written({ debut, fin }: Hours): string {
  if (debut && fin) return `de ${clock(debut)} à ${clock(fin)}`;
  if (debut) return `à partir de ${clock(debut)}`;
  return fin ? `jusqu'à ${clock(fin)}` : '';
}

/** Minutes from the midnight before: an end that is not after the start, such as 00:00, is one of the next day. */
function spanOf({ debut, fin }: Hours): readonly [number, number] {
  const minutes = (time: Time) => (time ? new Date(time).getHours() * 60 + new Date(time).getMinutes() : 0);
  const [start, end] = [minutes(debut), minutes(fin)];
  return [start, end > start ? end : end + 24 * 60];
}

function contraintesOf(
  db: Db,
  personne_id: string,
  horaire: Row<'horaire'>,
  week: readonly Quart[],
): Contraintes {
  const found: Contraintes = {};
  const date = new Date(horaire.start_time!);
  const dispo = disponibilite(
    {
      semaine: db.one('educatrice', { personne_id }),
      exceptions: db.all('dispo', { personne_id }),
      longTerme: db.all('dispo_long_terme', { personne_id }),
    },
    date,
  );
  const [[from, until], [start, end]] = [spanOf(dispo), spanOf(horaire)];
  if (!dispo.dispo) {
    const notes = dispo.lts?.map(({ note }) => note).filter(Boolean) ?? [];
    found.non_dispo = ['Non disponible ce jour-là', ...notes].join(' : ');
  } else if (!dispo.noTime && (start < from || end > until)) {
    found.contrainte_horaire = `Disponible ${written(dispo)} seulement`;
  }

  // Some absences leave a person free to replace others.
  const codes = new Map(db.all('horairecode').map((code) => [code.id, code]));
  const busy = week.filter(
    ({ horairecode_id, horaire_tache_id }) => !horaire_tache_id && !codes.get(horairecode_id)?.dispo,
  );
  const sameDay = busy.find((quart) => day(0, quart.start_time!) === day(0, date));
  if (sameDay) found.travaille_deja = `Déjà à l'horaire ${written(sameDay)}`.trim();
  const left = quittesPour(db, horaire, busy);
  const minutes = busy
    .filter((quart) => !left.has(quart))
    .reduce((sum, quart) => sum + minutesQuart(quart), minutesQuart(horaire));
  if (minutes > longestWeek * 60) found.heure_semaine_max = `Ferait ${toHH_MM(minutes)} cette semaine`;

  const { installation_id } = horaire;
  const places = db.all('educatrice_installation', { personne_id });
  if (installation_id && !places.some((place) => place.installation_id === installation_id)) {
    found.autre_installation = 'Ne travaille pas à cette installation';
  }
  return found;
}

import type { Row } from '../../domain/entities/index.ts';
import { disponibilite } from '../../domain/rules/dispos.ts';
import { getDuree, toHH_MM } from '../../domain/rules/durees.ts';
import type { Db } from '../db.ts';
import { quartsOf, type Quart } from '../quarts.ts';
import { check, day, rules, sql } from '../rules.ts';

const active = 208;
/** Hours of a full week; beyond it, time is paid extra. */
const longestWeek = 40;
const hoursPerYear = 1664;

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
    const horaire = db.one('horaire', { id: horaireId });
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
  const sunday = day(-new Date(horaire.start_time!).getDay(), horaire.start_time!);
  const week = Map.groupBy(quartsOf(db, sunday, day(6, sunday)), ({ personne_id }) => personne_id);
  const statuts = db.all('statut_emploi', sql`TRUE ORDER BY id`);
  const ordre = ({ statut_emploi_id }: { statut_emploi_id: number | null }) =>
    statuts.find(({ id }) => id === statut_emploi_id)?.ordre_liste_rappel ?? 0;
  return db
    .all(
      'personne',
      sql`statut = ${active} AND id IS NOT ${horaire.personne_id}
        AND id IN (SELECT personne_id FROM educatrice WHERE liste_rappel = 1)`,
    )
    .map((personne) => {
      const { cumul } = db.one('educatrice_anciennete', { personne_id: personne.id }) ?? { cumul: 0 };
      return {
        personne_id: personne.id,
        cumul_heure: cumul,
        anciennete: Math.round((cumul! / hoursPerYear) * 10) / 10,
        qualifie: [personne.aec, personne.dec, personne.cer, personne.bac].includes(1),
        statut_emploi_id: statuts[statutOf(db, personne.id!)]?.id ?? null,
        contraintes: contraintesOf(db, personne.id!, horaire, week.get(personne.id) ?? []),
      };
    })
    .sort((a, b) => ordre(a) - ordre(b) || b.cumul_heure! - a.cumul_heure!);
}

/** The statuses stand in this order: full time, part time, on call. The week that the models plan tells which is hers. */
function statutOf(db: Db, personneId: string): 0 | 1 | 2 {
  const days = db
    .all('horaire_base', { personne_generate_id: personneId })
    .reduce((sum, { id, cycle_horaire }) => {
      const jours = db.all('horaire_base_modele', { horaire_base_id: id, horaire_base_modele_id: null });
      return sum + (cycle_horaire ? (jours.length * 7) / cycle_horaire : 0);
    }, 0);
  return days >= 5 ? 0 : days ? 1 : 2;
}

function contraintesOf(
  db: Db,
  personne_id: string,
  { start_time, debut, fin, pause, installation_id }: Row<'horaire'>,
  week: readonly Quart[],
): Contraintes {
  const found: Contraintes = {};
  const date = new Date(start_time!);
  const dispo = disponibilite(
    {
      semaine: db.one('educatrice', { personne_id }),
      exceptions: db.all('dispo', { personne_id }),
      longTerme: db.all('dispo_long_terme', { personne_id }),
    },
    date,
  );
  const clock = (time: Date | string | null | undefined) =>
    time ? new Date(time).toTimeString().slice(0, 5) : '';
  const span = (from: Date | string | null | undefined, to: Date | string | null | undefined) =>
    `de ${clock(from)} à ${clock(to)}`;
  if (!dispo.dispo) {
    const notes = dispo.lts?.map(({ note }) => note).filter(Boolean) ?? [];
    found.non_dispo = ['Non disponible ce jour-là', ...notes].join(' : ');
  } else if (
    !dispo.noTime &&
    (clock(dispo.debut) > clock(debut) || (dispo.fin && clock(dispo.fin) < clock(fin)))
  ) {
    found.contrainte_horaire = `Disponible ${span(dispo.debut, dispo.fin)} seulement`;
  }

  // Some absences leave a person free to replace others.
  const codes = new Map(db.all('horairecode').map((code) => [code.id, code]));
  const busy = week.filter(({ horairecode_id }) => !codes.get(horairecode_id)?.dispo);
  const sameDay = busy.find((quart) => day(0, quart.start_time!) === day(0, date));
  if (sameDay) found.travaille_deja = `Déjà à l'horaire ${span(sameDay.debut, sameDay.fin)}`;
  const minutes = busy.reduce(
    (sum, quart) => sum + getDuree(quart.debut, quart.fin, quart.pause),
    getDuree(debut, fin, pause),
  );
  if (minutes > longestWeek * 60) found.heure_semaine_max = `Ferait ${toHH_MM(minutes)} cette semaine`;

  const places = db.all('educatrice_installation', { personne_id });
  if (installation_id && !places.some((place) => place.installation_id === installation_id)) {
    found.autre_installation = 'Ne travaille pas à cette installation';
  }
  return found;
}

import { droit, statutFt, typeFt } from '#domain/entities/codes';
import { getDuree, toHH_MM } from '#domain/rules/durees';
import { nomPrenom } from '#domain/rules/noms';
import { estAuTravail } from '../horaires/quarts.ts';
import { check, sql } from '../api.ts';
import type { Db } from '../db.ts';
import { employesDe, employesParNom, rowsOf } from './feuillesTemps.ts';
import { Paper } from '../paper/paper.ts';
import { estPartie } from '../personnes/employes.ts';
import type { Asked, Rapport } from '../paper/rapports.ts';
import { within } from '../rules.ts';
import { isManager } from './feuillesTemps.rules.ts';
import { timeIn } from '../time.ts';

const hours = (n: number) => n.toLocaleString('fr-CA', { maximumFractionDigits: 2 });

/** "all" stands for every employee of the period. */
function asked({ db, body }: Asked) {
  const given = check(body, { personneIds: ['text'], dateDebut: 'date', dateFin: 'date' });
  const who = given.personneIds.includes('all') ? sql`TRUE` : sql`id IN ${given.personneIds}`;
  const period = { start: given.dateDebut, end: given.dateFin };
  return { ...given, employes: employesDe(db, period, who) };
}
const period = ({ dateDebut, dateFin }: { dateDebut: string; dateFin: string }) =>
  `Du ${dateDebut.slice(0, 10)} au ${dateFin.slice(0, 10)}`;

function anciennete(db: Db): Paper {
  const cumuls = new Map(db.all('educatrice_anciennete').map((row) => [row.personne_id, row.cumul ?? 0]));
  const rows = employesParNom(db)
    .filter((employe) => !estPartie(employe))
    .map((employe) => ({ employe, cumul: cumuls.get(employe.id) ?? 0 }))
    .sort((a, b) => b.cumul - a.cumul)
    .map(({ employe, cumul }, i) => [
      i + 1,
      nomPrenom(employe),
      employe.date_embauche?.slice(0, 10),
      hours(cumul),
    ]);
  return new Paper()
    .title("Liste d'ancienneté")
    .table(['Rang', 'Employé', "Date d'embauche", 'Heures cumulées'], rows);
}

/** Hours of the official timesheets, code by code. */
function cumulatif(request: Asked): Paper {
  const { employes: chosen, dateDebut: start, dateFin: end } = asked(request);
  const { db, user } = request;
  // An employee reads her own hours alone.
  const readsAll =
    user.roles.has(droit.administration) || user.roles.has(droit.bureau) || isManager(db, user);
  const employes = chosen.filter(({ id }) => readsAll || id === user.personneId);
  const codes = new Map(db.all('horairecode').map(({ id, description }) => [id, description]));
  const rows = employes.flatMap((employe) => {
    const own = rowsOf(db, { personneId: employe.id!, start, end }).filter(
      ({ type_ft, statut }) => type_ft === typeFt.officielle && statut === statutFt.comptee,
    );
    const minutes = Map.groupBy(own, ({ horairecode_id }) => horairecode_id);
    return [...minutes].map(([code, days]) => {
      const sum = days.reduce((before, row) => before + getDuree(row.debut, row.fin, row.pause_non_remu), 0);
      return [nomPrenom(employe), codes.get(code), days.length, toHH_MM(sum)];
    });
  });
  return new Paper()
    .title('Cumul des heures', period({ dateDebut: start, dateFin: end }))
    .table(['Employé', 'Code', 'Quarts', 'Heures'], rows);
}

/** Who stood in for whom. */
function remplacements(request: Asked): Paper {
  const { employes, ...dates } = asked(request);
  const { db } = request;
  const names = new Map(employes.map((employe) => [employe.id, nomPrenom(employe)]));
  const rows = db
    .all(
      'horaire',
      sql`horaire_id IS NOT NULL AND ${within('start_time', dates.dateDebut, dates.dateFin)}
        AND ${estAuTravail} ORDER BY start_time`,
    )
    .filter(({ personne_id }) => names.has(personne_id))
    .map((row) => {
      const absent = db.one('personne', {
        id: db.one('horaire', { id: row.horaire_id })?.personne_id ?? null,
      });
      return [
        row.start_time!.slice(0, 10),
        names.get(row.personne_id),
        absent && nomPrenom(absent),
        timeIn(row.debut),
        timeIn(row.fin),
      ];
    });
  return new Paper()
    .title('Liste des remplacements', period(dates))
    .table(['Date', 'Remplaçante', 'Remplace', 'Début', 'Fin'], rows);
}

export const rapportsEmployes: Readonly<Record<string, Rapport>> = {
  Anciennete: {
    name: "Liste d'ancienneté",
    roles: [droit.administration, droit.bureau],
    write: ({ db }) => anciennete(db),
  },
  'CumulatifPourEmploye.trdx': {
    name: 'Cumul des heures',
    roles: [droit.administration, droit.bureau, droit.feuillesTemps],
    write: cumulatif,
  },
  'RemplacementEmploye.trdx': {
    name: 'Liste des remplacements',
    roles: [droit.administration, droit.bureau, droit.listeRappel],
    write: remplacements,
  },
};

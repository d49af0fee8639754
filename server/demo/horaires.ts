import { planifieDans, typeCode } from '#domain/entities/codes';
import type { Row } from '#domain/entities/index';
import { codeFerie } from '#domain/rules/modeles';
import { clients } from '../accounts/clients.ts';
import type { Db } from '../db.ts';
import { at, day, demo, monday, type Demo } from '../demo.ts';
import { endOfPlanning } from '../horaires/prepareSchedules.ts';
import { sql } from '../sql.ts';
import { beginsOnWeekend, isWorkday } from './figures/jours.ts';

const codes = [
  ['TR', 'Travail', typeCode.travail, '#FF3F8F5B', '#FFFFFFFF'],
  ['FO', 'Formation', typeCode.travail, '#FF2F7DB8', '#FFFFFFFF'],
  ['PL', 'Planification', typeCode.travail, '#FF7A5C99', '#FFFFFFFF'],
  ['VA', 'Vacances', typeCode.absence, '#FFE3C341', '#FF1F1F1F'],
  ['MA', 'Maladie', typeCode.absence, '#FFE08A2E', '#FF1F1F1F'],
  ['CP', 'Congé personnel', typeCode.absence, '#FFB0476B', '#FFFFFFFF'],
  ['FE', 'Férié', typeCode.absence, '#FF5B6F8F', '#FFFFFFFF'],
] as const;

/** Opening, middle and closing shifts: somebody is there from seven to six. */
const shifts = [
  ['07:00', '15:30'],
  ['07:30', '16:00'],
  ['08:00', '16:30'],
  ['08:30', '17:00'],
  ['09:30', '18:00'],
] as const;

interface Shift {
  personne_id: string;
  installation_id: number | null;
  mf_id: string | null;
  fonction_id: number | null;
  debut: string;
  fin: string;
}

/** Weekly schedules of the employees, with the absences and replacements of these weeks. */
export default demo(30_000, fill, goOn);

/** Holidays come from their list: earlier versions wrote them down for everybody, also for whoever has that day off. */
function goOn(d: Demo, db: Db) {
  const ferie = codeFerie(d.all('horairecode'));
  if (ferie)
    db.remove(
      'horaire',
      sql`id BETWEEN 30000 AND 39999 AND horairecode_id = ${ferie.id} AND horaire_base_id IS NOT NULL
        AND start_time IN (SELECT date_ferie FROM ferie)`,
    );
}

function fill(d: Demo) {
  const bc_id = clients[d.client].id;
  const [work, , , vacation, sick] = codes.map(([code, description, type, color, font_color]) =>
    d.add('horairecode', {
      code,
      description,
      type,
      color,
      font_color,
      bc_id,
      // Nobody works on a holiday, and who is ill replaces nobody.
      remplace: code === 'FE' ? 0 : type,
      dispo: code === 'VA' ? 1 : 0,
      defaut_presence: code === 'TR' ? 1 : 0,
      transfert_ft: true,
      tache_presence: code === 'PL' ? 1 : 0,
    }),
  ) as [Code, Code, Code, Code, Code];
  const thisWeek = monday();
  const weeks = d.size === 'large' ? 156 : 12;
  const bounds = { date_debut: day(-7 * weeks, thisWeek), date_fin_periode: endOfPlanning() };
  const periode = d.add('horaire_periode', {
    ...bounds,
    type: 0,
    description: 'Horaire du personnel',
    bc_id,
  });
  d.add('horaire_periode', { ...bounds, type: 1, description: 'Horaire des enfants', bc_id });
  d.add('liste_rappel_param', {
    horairecode_default_id: work.id,
    pay_week: 2,
    date_debut_cycle_paie: day(-15, thisWeek),
    type_ft_employe: 0,
    ft_import_horaire: 1,
    presence_delai: at(day(), '00:15'),
    bc_id,
  });

  const employees = d.all('personne', { personne_type_id: 2, statut: 208 });
  const onRecall = new Set(d.all('educatrice', { liste_rappel: 1 }).map(({ personne_id }) => personne_id));
  for (const [i, { id, installation_id, mf_id }] of employees.entries()) {
    const held = d.one('educatrice_fonction', { personne_id: id });
    if (!held || onRecall.has(id)) continue;
    const [debut, fin] = shifts[(i * 2) % shifts.length]!;
    const shift = { personne_id: id!, installation_id, mf_id, fonction_id: held.fonction_id, debut, fin };
    const isOpen = d.one('installation', { id: installation_id })!.weekend || beginsOnWeekend();
    const works = isOpen && i % 4 === 3 ? wednesdayToSunday : mondayToFriday;
    const model = addModel(d, periode, work, shift, works);
    addAbsences(d, model, work, [vacation, sick], shift, [...onRecall]);
  }
}

type Code = Row<'horairecode'>;

export const mondayToFriday = [1, 2, 3, 4, 5];
const wednesdayToSunday = [0, 3, 4, 5, 6];

/** The same shift on some days of the week. */
export function addModel(
  d: Demo,
  periode: Row<'horaire_periode'>,
  { id: horairecode_id }: Code,
  shift: Shift,
  days: readonly number[],
) {
  const { debut, fin, ...place } = shift;
  const model = d.add('horaire_base', {
    horaire_periode_id: periode.id,
    bc_id: periode.bc_id,
    personne_generate_id: shift.personne_id,
    horaire_base_description: 'Horaire de base',
    cycle_horaire: 7,
    jour_semaine_trav: 5,
    debut_rotation: 1,
    type: 0,
    lundi: false,
    mardi: false,
    mercredi: false,
    jeudi: false,
    vendredi: false,
    samedi: false,
    dimanche: false,
  });
  for (const jour of days) {
    d.add('horaire_base_modele', {
      horaire_base_id: model.id,
      semaine: 1,
      jour,
      horairecode_id,
      ...place,
      debut: at('2000-01-01', debut),
      fin: at('2000-01-01', fin),
      pause_non_remu: 0.5,
    });
  }
  return model;
}

/** A planned row of her shift on a date. */
const rowOn = (date: string, model: Row<'horaire_base'>, { debut, fin, ...place }: Shift) => ({
  ...place,
  start_time: date,
  end_time: day(1, date),
  debut: at(date, debut),
  fin: at(date, fin),
  pause: 0.5,
  type: 0,
  mod: planifieDans.horaireEmployes,
  horaire_periode_id: model.horaire_periode_id,
  bc_id: model.bc_id,
});

/** Now and then somebody is away; another takes the shift, or it still waits for one. */
function addAbsences(
  d: Demo,
  model: Row<'horaire_base'>,
  work: Code,
  [vacation, sick]: [Code, Code],
  shift: Shift,
  substitutes: (string | null)[],
) {
  for (let offset = -28; offset < 28; offset++) {
    const date = day(offset);
    if (!isWorkday(d, date) || offset === 0 || d.random() > 0.045) continue;
    const row = rowOn(date, model, shift);
    const reason = offset > 3 || d.random() < 0.4 ? vacation : sick;
    const absence = d.add('horaire', { ...row, horaire_base_id: model.id, horairecode_id: reason.id });
    // Nobody replaces two colleagues on one day.
    const free = substitutes.filter((id) => !d.one('horaire', { personne_id: id, start_time: date }));
    const personne_id = offset < 7 && free.length ? d.pick(free) : null;
    d.add('horaire', { ...row, personne_id, horaire_id: absence.id, horairecode_id: work.id });
  }
}

import { clients } from '../accounts/clients.ts';
import { day, demo, type Demo } from '../demo.ts';

const codes = [
  ['TR', 'Travail', 0, '#FF3F8F5B', '#FFFFFFFF'],
  ['FO', 'Formation', 0, '#FF2F7DB8', '#FFFFFFFF'],
  ['PL', 'Planification', 0, '#FF7A5C99', '#FFFFFFFF'],
  ['VA', 'Vacances', 1, '#FFE3C341', '#FF1F1F1F'],
  ['MA', 'Maladie', 1, '#FFE08A2E', '#FF1F1F1F'],
  ['CP', 'Congé personnel', 1, '#FFB0476B', '#FFFFFFFF'],
  ['FE', 'Férié', 1, '#FF5B6F8F', '#FFFFFFFF'],
] as const;

/** Opening, middle and closing shifts: somebody is there from seven to six. */
const shifts = [
  ['07:00', '15:30'],
  ['07:30', '16:00'],
  ['08:00', '16:30'],
  ['08:30', '17:00'],
  ['09:30', '18:00'],
] as const;

/** Weekly schedules of the employees, with the absences and replacements of these weeks. */
export default demo(30_000, (d) => {
  const bc_id = clients[d.client].id;
  const [work, , , holiday, sick] = codes.map(([code, description, type, color, font_color]) =>
    d.add('horairecode', {
      ...{ code, description, type, color, font_color, bc_id },
      remplace: type,
      dispo: type,
      defaut_presence: code === 'TR' ? 1 : 0,
      transfert_ft: true,
      tache_presence: code === 'PL' ? 1 : 0,
    }),
  );
  const monday = day(-((new Date().getDay() + 6) % 7));
  const weeks = d.size === 'large' ? 156 : 12;
  const bounds = { date_debut: day(-7 * weeks, monday), date_fin_periode: day(7 * 13 - 1, monday) };
  const periode = d.add('horaire_periode', {
    ...bounds,
    type: 0,
    description: 'Horaire du personnel',
    bc_id,
  });
  d.add('horaire_periode', { ...bounds, type: 1, description: 'Horaire des enfants', bc_id });
  d.add('liste_rappel_param', {
    horairecode_default_id: work!.id,
    pay_week: 2,
    date_debut_cycle_paie: day(-15, monday),
    type_ft_employe: 0,
    ft_import_horaire: 1,
    presence_delai: `${day().slice(0, 10)}T00:15:00`,
    bc_id,
  });

  const employees = d.all('personne', { personne_type_id: 2, statut: 208 });
  const recall = employees.filter(({ id }) => d.one('educatrice', { personne_id: id })?.liste_rappel);
  for (const [i, employee] of employees.entries()) {
    if (recall.includes(employee)) continue;
    const fonction_id = d.one('educatrice_fonction', { personne_id: employee.id })!.fonction_id;
    const [debut, fin] = shifts[(i * 2) % shifts.length]!;
    const place = { installation_id: employee.installation_id, mf_id: employee.mf_id, fonction_id };
    const model = addModel(d, {
      personne_id: employee.id!,
      periode: periode.id!,
      code: work!.id!,
      debut,
      fin,
      ...place,
    });

    for (let offset = -28; offset < 28; offset++) {
      const date = day(offset);
      const weekday = new Date(date).getDay();
      if (weekday === 0 || weekday === 6 || offset === 0 || d.random() > 0.045) continue;
      const row = {
        ...{
          start_time: date,
          end_time: day(1, date),
          debut: at(date, debut),
          fin: at(date, fin),
          pause: 0.5,
        },
        ...{ type: 0, mod: 2, horaire_periode_id: periode.id, bc_id, ...place },
      };
      const absence = d.add('horaire', {
        ...row,
        personne_id: employee.id,
        horaire_base_id: model,
        horairecode_id: (offset > 3 || d.random() < 0.4 ? holiday! : sick!).id,
      });
      // Far ahead nobody has been found yet: the shift waits in the list of recalls.
      const substitute = offset < 7 && recall.length ? d.pick(recall).id : null;
      d.add('horaire', { ...row, personne_id: substitute, horaire_id: absence.id, horairecode_id: work!.id });
    }
  }
});

const at = (date: string, time: string) => `${date.slice(0, 10)}T${time}:00`;

interface Shift {
  personne_id: string;
  periode: number;
  code: number;
  debut: string;
  fin: string;
  installation_id: number | null;
  mf_id: string | null;
  fonction_id: number | null;
}

/** The same shift from Monday to Friday. */
function addModel(d: Demo, { personne_id, periode, code, debut, fin, ...place }: Shift): number {
  const model = d.add('horaire_base', {
    horaire_periode_id: periode,
    bc_id: clients[d.client].id,
    personne_generate_id: personne_id,
    horaire_base_description: 'Horaire de base',
    cycle_horaire: 7,
    jour_semaine_trav: 5,
    debut_rotation: 1,
    type: 0,
    ...Object.fromEntries(
      ['lundi', 'mardi', 'mercredi', 'jeudi', 'vendredi', 'samedi', 'dimanche'].map((name) => [name, false]),
    ),
  });
  for (let jour = 1; jour <= 5; jour++) {
    d.add('horaire_base_modele', {
      ...{ horaire_base_id: model.id, semaine: 1, jour, horairecode_id: code, personne_id, ...place },
      ...{ debut: at('2000-01-01', debut), fin: at('2000-01-01', fin), pause_non_remu: 0.5 },
    });
  }
  return model.id!;
}

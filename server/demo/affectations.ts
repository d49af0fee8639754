import { planifieDans } from '#domain/entities/codes';
import { clients } from '../accounts/clients.ts';
import { at, day, demo, monday, type Demo } from '../demo.ts';
import { availableOn, isWorkday, workdays } from './figures/jours.ts';
import { emails } from './figures/names.ts';
import { addSubstitute } from './remplacements.ts';

const heures = { debut: at('2000-01-01', '08:30'), fin: at('2000-01-01', '16:30') };

/** What still waits for somebody on the employees' schedule, and who works every other week only. */
export default demo(640_000, (d) => {
  if (d.client === 'bureau') return;
  if (d.client === 'ecole') addSubstitutes(d);
  const periode = d.one('horaire_periode', { type: 0 })!;
  const travail = d.one('horairecode', { code: 'TR', bc_id: clients[d.client].id })!.id;
  const { id: installation_id } = d.all('installation')[0]!;
  const groupe = d.all('milieu_familial', { statut: 208 })[0]!;
  const place = { installation_id, horairecode_id: travail };

  for (const [offset, description] of [
    [1, 'Sortie au parc'],
    [2, 'Aide au dîner'],
    [8, 'Journée pédagogique'],
    [10, 'Aide au dîner'],
  ] as const) {
    const date = day(offset, monday());
    if (!isWorkday(d, date)) continue;
    d.add('horaire', {
      ...place,
      ...heures,
      start_time: date,
      end_time: day(1, date),
      type: 0,
      mod: planifieDans.horaireEmployes,
      pause: 0.5,
      description,
      horaire_periode_id: periode.id,
      bc_id: periode.bc_id,
    });
  }

  const addModele = (
    modele: Pick<Parameters<typeof d.add<'horaire_base'>>[1], 'personne_generate_id'> & {
      readonly horaire_base_description: string;
      readonly date_debut_horaire?: string;
      readonly date_fin_horaire?: string;
    },
    semaines: readonly (readonly number[])[],
  ) => {
    const { id: horaire_base_id } = d.add('horaire_base', {
      horaire_periode_id: periode.id,
      bc_id: periode.bc_id,
      cycle_horaire: semaines.length * 7,
      jour_semaine_trav: 5,
      debut_rotation: 1,
      type: 0,
      ...modele,
    });
    for (const [i, jours] of semaines.entries()) {
      for (const jour of jours) {
        d.add('horaire_base_modele', {
          ...place,
          ...heures,
          horaire_base_id,
          semaine: i + 1,
          jour,
          mf_id: groupe.id,
          pause_non_remu: 0.5,
          personne_id: modele.personne_generate_id ?? null,
        });
      }
    }
  };
  addModele(
    {
      horaire_base_description: `Congé de maternité, ${groupe.nom}`,
      date_debut_horaire: monday(),
      date_fin_horaire: day(7 * 10 - 3, monday()),
    },
    [[1, 2, 3, 4, 5]],
  );
  const [partTime] = d.all('educatrice', { liste_rappel: 1 });
  if (partTime) {
    const personne_generate_id = partTime.personne_id;
    addModele({ personne_generate_id, horaire_base_description: 'Une semaine sur deux' }, [[1, 2], [4]]);
  }
});

/** Schools call for replacements too. */
function addSubstitutes(d: Demo): void {
  const emailOf = emails('remplacement.example');
  const fonction = d.one('fonction', { description: 'Remplaçante occasionnelle' }) ?? d.all('fonction')[0]!;
  for (const [semaine, hours] of [
    [availableOn(workdays), 2100],
    [availableOn(['lundi', 'mardi', 'mercredi']), 640],
  ] as const) {
    addSubstitute(d, { semaine, hours, sites: 1, dec: 0 }, emailOf, fonction.id);
  }
}

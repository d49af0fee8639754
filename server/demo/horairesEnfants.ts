import { codeJour, planifieDans } from '#domain/entities/codes';
import { day, demo } from '../demo.ts';
import { isWorkday } from './figures/jours.ts';

const notes: Readonly<Record<number, readonly (string | null)[]>> = {
  [codeJour.absence]: ['Rendez-vous chez le dentiste', null],
  [codeJour.vacances]: ['En voyage avec ses grands-parents', null, null],
  [codeJour.confirme]: [null],
};

/** What families have said of the coming weeks: holidays, a day away, a day on which the child comes for sure. */
export default demo(620_000, (d) => {
  if (d.client === 'bureau') return;
  // The first families are those whose days people try out.
  for (const contrat of d.all('contrat').slice(14)) {
    const enfant = d.one('personne', { id: contrat.personne_id })!;
    const services = d.all('contrat_detail', { contrat_id: contrat.id }).map(({ service_id }) => service_id);
    if (d.random() > 0.3 || !services.length) continue;
    const horairecode_id = d.pick([
      codeJour.absence,
      codeJour.vacances,
      codeJour.vacances,
      codeJour.confirme,
    ]);
    const length = horairecode_id === codeJour.vacances ? 2 + Math.floor(d.random() * 4) : 1;
    const first = 2 + Math.floor(d.random() * 24);
    const note_employe = d.pick(notes[horairecode_id]!);
    for (let offset = first; offset < first + length; offset++) {
      if (!isWorkday(d, day(offset))) continue;
      for (const service_id of services)
        d.add('horaire', {
          personne_id: enfant.id,
          bc_id: enfant.bc_id,
          mf_id: enfant.mf_id,
          installation_id: enfant.installation_id,
          service_id,
          start_time: day(offset),
          end_time: day(offset + 1),
          type: 0,
          mod: planifieDans.horaireEnfants,
          horairecode_id,
          note_employe,
        });
    }
  }
});

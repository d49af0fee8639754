import assert from 'node:assert/strict';
import { test } from 'node:test';
import { etat, typePersonne } from '#domain/entities/codes';
import { Db } from '../db.ts';
import { quartsOf } from './quarts.ts';

test('a model gives its shifts between the first and the last day of its employee, on a closed day as a holiday', () => {
  const db = new Db(':memory:');
  const at = (date: string) => `${date}T00:00:00`;
  const [lundi, dimanche] = [at('2024-03-04'), at('2024-03-10')];
  const { id: horaire_periode_id } = db.save('horaire_periode', {
    type: 0,
    date_debut: lundi,
    date_fin_periode: dimanche,
  });
  const heures = (debut: number, fin: number) => ({
    debut: `2000-01-01T${String(debut).padStart(2, '0')}:00:00`,
    fin: `2000-01-01T${fin}:00:00`,
  });
  const hire = (more: { date_embauche?: string; date_depart?: string; statut?: number }) => {
    const row = { personne_type_id: typePersonne.employe, statut: etat.actif, ...more };
    const { id: personne_generate_id } = db.save('personne', row);
    const model = { horaire_periode_id, personne_generate_id, cycle_horaire: 7 };
    const { id: horaire_base_id } = db.save('horaire_base', model);
    for (let jour = 1; jour <= 5; jour++)
      db.save('horaire_base_modele', { horaire_base_id, semaine: 1, jour, ...heures(8, 16) });
    const written = { personne_id: personne_generate_id, type: 0 };
    db.save('horaire', { ...written, start_time: at('2024-03-09') });
    db.save('horaire', { ...written, start_time: at('2024-03-08'), ...heures(9, 12) });
    return quartsOf(db, lundi, dimanche, personne_generate_id).map(
      ({ start_time, ferme, horairecode_id }) =>
        start_time!.slice(8, 10) + (ferme ? ` ${horairecode_id}` : ''),
    );
  };
  // On Friday the staff has a training.
  for (const date_ferie of [at('2024-03-05'), at('2024-03-08')]) db.save('ferie', { date_ferie });
  assert.deepEqual(hire({}), ['04', '05 null', '06', '07', '08', '09']);
  db.save('horairecode', { id: 242, type: 2, description: 'Férié' });
  db.save('horairecode', { id: 7, type: 1, description: 'Férié' });
  assert.deepEqual(hire({ date_depart: at('2024-03-07') }), ['04', '05 7', '06', '07']);
  assert.deepEqual(hire({ date_embauche: at('2024-03-07') }), ['07', '08', '09']);
  // What was planned for her by hand stays: she may come for a day before.
  assert.deepEqual(hire({ date_embauche: at('2024-03-11') }), ['08', '09']);
  // Whose file was closed later has worked on these days.
  assert.deepEqual(hire({ statut: etat.archive }), ['04', '05 7', '06', '07', '08', '09']);
  db.close();
});

import assert from 'node:assert/strict';
import { test } from 'node:test';
import { etat, typePersonne } from '#domain/entities/codes';
import { Db } from '../db.ts';
import { quartsOf } from './quarts.ts';

test('a model gives no shift on a closed day, nor outside the days between the first and the last one of its employee', () => {
  const db = new Db(':memory:');
  const at = (date: string) => `${date}T00:00:00`;
  const [lundi, dimanche] = [at('2024-03-04'), at('2024-03-10')];
  const { id: horaire_periode_id } = db.save('horaire_periode', {
    type: 0,
    date_debut: lundi,
    date_fin_periode: dimanche,
  });
  const hire = (more: { date_embauche?: string; date_depart?: string; statut?: number }) => {
    const row = { personne_type_id: typePersonne.employe, statut: etat.actif, ...more };
    const { id: personne_generate_id } = db.save('personne', row);
    const model = { horaire_periode_id, personne_generate_id, cycle_horaire: 7 };
    const { id: horaire_base_id } = db.save('horaire_base', model);
    for (let jour = 1; jour <= 5; jour++)
      db.save('horaire_base_modele', { horaire_base_id, semaine: 1, jour });
    db.save('horaire', { personne_id: personne_generate_id, type: 0, start_time: at('2024-03-09') });
    return quartsOf(db, lundi, dimanche, personne_generate_id).map(({ start_time }) =>
      start_time!.slice(8, 10),
    );
  };
  db.save('ferie', { date_ferie: at('2024-03-05') });
  assert.deepEqual(hire({}), ['04', '06', '07', '08', '09']);
  assert.deepEqual(hire({ date_depart: at('2024-03-07') }), ['04', '06', '07']);
  assert.deepEqual(hire({ date_embauche: at('2024-03-07') }), ['07', '08', '09']);
  // What was planned for her by hand stays: she may come for a day before.
  assert.deepEqual(hire({ date_embauche: at('2024-03-11') }), ['09']);
  // Whose file was closed later has worked on these days.
  assert.deepEqual(hire({ statut: etat.archive }), ['04', '06', '07', '08', '09']);
  db.close();
});

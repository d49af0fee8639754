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
  assert.deepEqual(hire({}), ['04', '05 null', '06', '07', '08 null', '08', '09']);
  db.save('horairecode', { id: 242, type: 2, description: 'Férié' });
  db.save('horairecode', { id: 7, type: 1, description: 'Férié' });
  assert.deepEqual(hire({ date_depart: at('2024-03-07') }), ['04', '05 7', '06', '07']);
  assert.deepEqual(hire({ date_embauche: at('2024-03-07') }), ['07', '08 7', '08', '09']);
  // What was planned for her by hand stays: she may come for a day before.
  assert.deepEqual(hire({ date_embauche: at('2024-03-11') }), ['08', '09']);
  // Whose file was closed later has worked on these days.
  assert.deepEqual(hire({ statut: etat.archive }), ['04', '05 7', '06', '07', '08 7', '08', '09']);
  db.close();
});

test('on a closed day only work becomes a holiday: a day off or a leave by her model stays one, and nobody is absent twice', () => {
  const db = new Db(':memory:');
  const lundi = '2024-03-04T00:00:00';
  db.save('ferie', { date_ferie: lundi });
  const [conge, ferie, travail] = [
    { type: 1, description: 'Maternité' },
    { type: 1, description: 'Férié' },
    { type: 0, description: 'Formation' },
  ].map((code) => db.save('horairecode', code).id);
  const heures = { debut: '2000-01-01T08:00:00', fin: '2000-01-01T16:00:00' };
  const { id: horaire_periode_id } = db.save('horaire_periode', {
    type: 0,
    date_debut: lundi,
    date_fin_periode: lundi,
  });
  const codes = (
    parModele: number | null,
    ecrit?: { horairecode_id: number | null; dansSaPlace?: true; fin?: string },
  ) => {
    const { id } = db.save('personne', { personne_type_id: typePersonne.employe, statut: etat.actif });
    const modele = { horaire_periode_id, personne_generate_id: id, cycle_horaire: 7 };
    const { id: horaire_base_id } = db.save('horaire_base', modele);
    const jour = { horaire_base_id, semaine: 1, jour: 1, horairecode_id: parModele, ...heures };
    db.save('horaire_base_modele', jour);
    if (ecrit) {
      const { horairecode_id, dansSaPlace, fin = heures.fin } = ecrit;
      const row = { type: 0, personne_id: id, start_time: lundi, horairecode_id, ...heures, fin };
      db.save('horaire', { ...row, horaire_base_id: dansSaPlace ? horaire_base_id : null });
    }
    return quartsOf(db, lundi, lundi, id).map(({ horairecode_id }) => horairecode_id);
  };
  assert.deepEqual(codes(travail!), [ferie]);
  assert.deepEqual(codes(conge!), [conge]);
  assert.deepEqual(codes(travail!, { horairecode_id: travail! }), [travail, ferie]);
  assert.deepEqual(codes(travail!, { horairecode_id: travail!, dansSaPlace: true }), [travail]);
  assert.deepEqual(codes(travail!, { horairecode_id: conge! }), [conge]);
  const retard = { horairecode_id: conge!, fin: '2000-01-01T08:30:00' };
  assert.deepEqual(codes(travail!, retard), [conge, ferie], 'half an hour does not cost the whole day');
  db.close();
});

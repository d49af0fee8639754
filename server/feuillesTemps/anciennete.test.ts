import assert from 'node:assert/strict';
import { test } from 'node:test';
import { backend } from '../testing.ts';

const { cpe } = backend.databases;

test('seniority grows by the hours that are approved, and loses those that are taken back', () => {
  const { id: personne_id } = cpe.save('personne', { nom: 'Nouvelle', personne_type_id: 2, statut: 208 });
  const cumul = () => cpe.one('educatrice_anciennete', { personne_id })?.cumul?.toFixed(2);
  const hours = { debut: '2024-03-04T08:00:00', fin: '2024-03-04T16:00:00', pause_non_remu: 0.5 };
  const shared = { personne_id, start_time: '2024-03-04T00:00:00', statut: 1, ...hours };
  cpe.save('presence_ft', { ...shared, type_ft: 1 });
  const { id } = cpe.save('presence_ft', { ...shared, type_ft: 0 });
  assert.equal(cumul(), undefined);
  cpe.save('presence_ft', { id, approuve_cpe: true });
  assert.equal(cumul(), '7.50');
  cpe.save('presence_ft', { id, fin: '2024-03-04T17:20:00' });
  assert.equal(cumul(), '8.83');
  // 60 shifts of 7 h 50
  const shift = { ...shared, fin: '2024-03-04T16:20:00', type_ft: 0, approuve_cpe: true };
  for (let i = 0; i < 60; i++) cpe.save('presence_ft', shift);
  assert.equal(cumul(), '478.83');
  cpe.remove('presence_ft', { personne_id });
  assert.equal(cumul(), '0.00');
});

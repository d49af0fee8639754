import { avecCode } from './saisieHisto.ts';

test('a corrected code leaves anew for the accounting software', () => {
  const at = new Date(2026, 2, 5, 8);
  const place = { horairecode_id: 1, installation_id: 1, mf_id: null };
  const ligne = { start_time: at, end_time: at, statut: 0, ...place, imported: 2 };
  expect(avecCode(ligne, { id: 3, code: 'A' }).imported).toBe(5);
});

import { demo } from '../demo.ts';

/** A badge board that was just hung up, with badges of another client; the school asks for health declarations. */
export default demo(450_000, ({ client, add }) => {
  if (client === 'ecole') {
    for (const id of ['symptome', 'temperature', 'test_positif']) add('covid_questionnaire_question', { id });
  }
  if (client !== 'cpe') return;
  const computer = add('bc_remote_access', {
    id_serveur: 'ACCUEIL-3',
    ip_locale: '192.168.1.50',
    version: 7,
    error_margin_presence: 40,
  });
  const tableau = add('tableau', {
    type: 1,
    ip: '198.51.100.50',
    tableau_count: 1,
    bc_remote_access_id: computer.id,
  });
  for (let i = 0; i < 2; i++) add('tableau_temporary_association', { tableau_id: tableau.id });
});

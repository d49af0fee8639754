import { clients } from '../accounts/clients.ts';
import { demo } from '../demo.ts';

/** The boards at the doors, which read the children's badges. */
export default demo(200_000, (d) => {
  if (d.client !== 'cpe') return;
  const bc_id = clients[d.client].id;
  for (const [i, { id: installation_id }] of d.all('installation').entries()) {
    const computer = d.add('bc_remote_access', {
      id_serveur: `ACCUEIL-${i + 1}`,
      ip_locale: `192.168.1.${20 + i}`,
      version: 7,
      error_margin_presence: 40,
      bc_id,
    });
    d.add('tableau', {
      type: 1,
      ip: `198.51.100.${20 + i}`,
      description: 'Entrée principale',
      installation_id,
      bc_remote_access_id: computer.id,
      tableau_count: 1,
    });
  }
});

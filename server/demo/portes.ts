import { demo } from '../demo.ts';

/** The school's entrance reads badges too. */
export default demo(515_000, (d) => {
  if (d.client !== 'ecole') return;
  const [site] = d.all('installation');
  d.add('tableau', {
    type: 2,
    ip: '198.51.100.60',
    description: 'Entrée du service de garde',
    installation_id: site!.id,
  });
});

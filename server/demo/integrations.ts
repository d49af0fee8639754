import { demo, day, now } from '../demo.ts';
import { destinations, ficheOf, noter, photoOf } from '../partenaires/applicationsLiees.ts';
import { lier } from '../partenaires/liens.ts';
import { synchroniser } from '../partenaires/place05.ts';
import { listeAttente } from '../partenaires/listeAttente.ts';

/** Partner services that are linked already, so that their screens have something to show. */
export default demo(624_000, (d, db) => {
  const sites = d.all('installation');
  const linked = d.client === 'cpe' ? sites[1] : d.client === 'ecole' ? sites[0] : undefined;
  if (linked)
    lier(
      db,
      'hophop',
      { email: `${d.client === 'cpe' ? 'riviere' : 'trois-ruisseaux'}@hophop.example` },
      linked.id!,
    );
  if (d.client !== 'cpe') return;

  lier(db, 'place05', { login: 'ribambelle-des-erables', valid: true, syncs: [] });
  // Those who have registered since the last synchronisation are still to be fetched.
  synchroniser(db, listeAttente().slice(0, 7));

  const norvise = destinations.find(({ type }) => type === 'norvise')!;
  lier(db, norvise.type, {});
  for (const [i, enfant] of d.all('personne', { personne_type_id: -1 }).slice(0, 12).entries()) {
    const date = day(i - 13).replace('00:00:00', `1${i % 7}:2${i % 10}:07`);
    for (const envoi of [ficheOf(db, enfant), photoOf(db, enfant)])
      if (envoi) noter(db, norvise, envoi, date);
    if (i !== 4) continue;
    const erreur = "Le courriel d'un parent est refusé par son serveur.\nL'invitation n'est pas partie.";
    noter(db, norvise, { ...ficheOf(db, enfant)!, erreur }, now());
  }
});

import { courrielDe } from '../personnes/destinataires.ts';
import { rules, sql } from '../rules.ts';
import { statutDestinataire } from './courriels.ts';

/** Groups of contacts and e-mails keep the address that somebody had when she was chosen. */
export default rules((on) => {
  // Corrected in her file, it holds for what has not left yet.
  on.saved('personne', ({ db, row, old }) => {
    const [before, after] = [old && courrielDe(old).toLowerCase(), courrielDe(row)];
    if (!before || !after || before === after.toLowerCase()) return;
    const keys = [row.id!];
    const hers = sql`personne_id = ${row.id} AND lower(trim(email)) = ${before}`;
    for (const { id, groupe_contact_id } of db.all('groupe_contact_membre', hers)) {
      db.save('groupe_contact_membre', { id, email: after });
      keys.push(`gc-${groupe_contact_id}-${id}`);
    }
    const waiting = sql`personne_id IN ${keys} AND statut = ${statutDestinataire.enCours}
      AND lower(trim(courriel)) = ${before}`;
    for (const { id } of db.all('destinataire', waiting)) db.save('destinataire', { id, courriel: after });
  });
});

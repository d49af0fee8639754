import { droit, typeCode } from '#domain/entities/codes';
import type { Row } from '#domain/entities/index';
import { prenomNom } from '#domain/rules/noms';
import type { Db } from '../db.ts';
import { rules } from '../rules.ts';
import { type Quart, quartsOf } from './quarts.ts';

const supprimee = -1;
const acceptee = 2;

export default rules((on) => {
  on.saved('demande_employe_conversation', ({ row, state, db, user, refuse }) => {
    if (!user || state !== 'Added') return;
    // It is in nobody's list any more: the other side would look for it in vain.
    if (db.one('demande_employe', { id: row.demande_employe_id })?.etat === supprimee) {
      refuse('Cette demande a été supprimée entre-temps.');
    }
  });
  on.saved('demande_employe', ({ row, old, db, user }) => {
    if (user && row.statut === acceptee && old?.statut !== acceptee) tellWork(db, row);
  });
  on.saved('demande_employe_date', ({ row, state, db, user }) => {
    const demande = db.one('demande_employe', { id: row.demande_employe_id });
    if (user && state === 'Added' && demande?.statut === acceptee) tellWork(db, demande);
  });
  // A leave that is being answered, or is granted, gets no more days from the employee.
  on.saved('demande_employe_date', ({ row, db, user, refuse }) => {
    if (!user || user.roles.has(droit.gererConges) || user.roles.has(droit.administration)) return;
    if (db.one('demande_employe', { id: row.demande_employe_id })?.statut) {
      refuse('Cette demande est déjà traitée. Faites-en une nouvelle pour ces journées.');
    }
  });
});

/** The schedule stays as it is, since shifts may be given away first: whoever grants the leave learns what is left to do. */
function tellWork(db: Db, { id, personne_id }: Row<'demande_employe'>): void {
  const comes = ({ horairecode_id, horaire_tache_id, ferme }: Quart) =>
    !ferme && !horaire_tache_id && !db.one('horairecode', { id: horairecode_id, type: typeCode.absence });
  const days = db
    .all('demande_employe_date', { demande_employe_id: id })
    .map(({ date }) => date!)
    .filter((date) => quartsOf(db, date, date, personne_id).some(comes))
    .sort();
  if (!days.length) return;
  const nom = prenomNom(db.one('personne', { id: personne_id }));
  db.notices.add(`${nom} est encore au travail à l'horaire. Son congé reste à y inscrire :`);
  for (const date of days) db.notices.add(date.slice(0, 10));
}

import { etat, typePersonne } from '#domain/entities/codes';
import type { Row } from '#domain/entities/index';
import { nomPrenom } from '#domain/rules/noms';
import { statutMetFin } from '#domain/rules/arriveeDepart';
import { api, day, droit, sql } from '../api.ts';
import { accepte, courrielDe } from '../personnes/destinataires.ts';
import { careOf, groupsOf, situation } from '../personnes/priseEnCharge.ts';
import { estPartie } from '../personnes/employes.ts';
import { parentsOf } from '../personnes/parents.ts';

/** Everybody to whom staff can write. */
export default api((app) => {
  app.for(droit.bureau).get('/api/personne/v2/getAllContacts', ({ db, user }) => {
    const ofType = (personne_type_id: number) =>
      db
        .all('personne', sql`personne_type_id = ${personne_type_id} AND statut IS NOT ${etat.supprime}`)
        .filter(courrielDe);
    const sites = db.all('installation').map(({ id, nom }) => ({ id: id!, name: nom }));
    const workplaces = Map.groupBy(db.all('educatrice_installation'), ({ personne_id }) => personne_id);
    const sitesOf = ({ id, installation_id }: Row<'personne'>) => {
      const ids = [installation_id, ...(workplaces.get(id) ?? []).map((place) => place.installation_id)];
      return sites.filter((site) => ids.includes(site.id));
    };
    const groupContacts = new Map(db.all('groupe_contact').map(({ id, nom }) => [id, { id, name: nom }]));
    const lastYear = { start: day(-365) };
    // A child who has changed group is found in that of today.
    const today = new Map(
      careOf(db, user, { start: day(), end: day() }).map(({ enfant, groups }) => [enfant.id, groups]),
    );
    const persons = db.all('personne');
    const gone = new Set(persons.flatMap((one) => (estPartie(one) ? one.id : [])));
    const declining = new Set(persons.flatMap((one) => (accepte('email_actif')(one) ? [] : one.id)));

    return {
      employes: ofType(typePersonne.employe).map((one) => ({
        ...contactOf(one),
        statut: one.statut,
        installations: sitesOf(one),
      })),
      users: ofType(typePersonne.utilisateur)
        .filter(({ id }) => !gone.has(id))
        .map(contactOf),
      children: careOf(db, user, lastYear).map((care) => ({
        id: care.enfant.id,
        name: contactOf(care.enfant).name,
        status: statutMetFin(care.enfant) ? [situation.ended] : care.situations,
        groups: today.get(care.enfant.id) ?? care.groups,
        parents: parentsOf(db, [care.enfant.id!]).map(contactOf),
      })),
      groupContacts: db
        .all('groupe_contact_membre')
        .filter(({ personne_id }) => !gone.has(personne_id))
        .map(({ id, groupe_contact_id, nom, email, personne_id }) => ({
          id: `gc-${groupe_contact_id}-${id}`,
          name: nom,
          email,
          declines: declining.has(personne_id),
          groupContact: groupContacts.get(groupe_contact_id),
        })),
      installations: sites.map((site) => ({
        ...site,
        groups: groupsOf(db, { ...lastYear, installationId: site.id }).map(({ id, nom }) => ({
          id,
          name: nom,
        })),
      })),
    };
  });
});

const contactOf = (personne: Row<'personne'>) => ({
  id: personne.id,
  name: nomPrenom(personne),
  email: courrielDe(personne) || null,
  declines: !accepte('email_actif')(personne),
});

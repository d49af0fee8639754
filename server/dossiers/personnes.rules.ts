import { categorieDocument, etat, personnel, typePersonne } from '#domain/entities/codes';
import type { Row } from '#domain/entities/index';
import { isAdministrator } from '../session.ts';
import { check, day, having, rules, sql, within } from '../rules.ts';

const recorded = ['presence_debuts', 'presence_fins', 'presence_histo', 'presence_ft'] as const;

/** Persons, their ties and their documents. */
export default rules((on) => {
  // Hours without a name would be nobody's.
  on.saved('personne', ({ db, row, state, user, refuse }) => {
    if (user && state === 'Deleted' && recorded.some((type) => db.one(type, { personne_id: row.id })))
      refuse(
        'Cette personne a des présences ou des heures de travail : son dossier peut être archivé, mais pas supprimé.',
      );
  });

  // Whoever keeps the files of some children writes their contacts: a tie must not make contacts of other people.
  on.saved('personne_lien', ({ db, row, old, state, user, refuse }) => {
    if (!user || isAdministrator(user) || state === 'Deleted') return;
    const isStanding = row.personne_id === old?.personne_id && row.personne_liee_id === old?.personne_liee_id;
    const isNew = db.changes.some(
      (change) =>
        change.type === 'personne' &&
        change.state === 'Added' &&
        (change.row as Row<'personne'>).id === row.personne_liee_id,
    );
    if (!isStanding && !isNew)
      refuse("Cette personne est déjà connue : seule l'administration peut la lier à un enfant.");
  });

  on.asked('personne', ({ parameters }) => {
    const { startDate, endDate, horaireSondageId, personneLieA, allStatus } = check(parameters, {
      startDate: 'date?',
      endDate: 'date?',
      horaireSondageId: 'integer?',
      personneLieA: 'text?',
      allStatus: 'boolean?',
    });
    if (startDate && endDate) {
      return sql`id IN (SELECT personne_pickup_id FROM presence_depart_personne
        WHERE ${within('pickup_time', startDate, endDate)})`;
    }
    if (horaireSondageId !== null) {
      return sql`id IN (SELECT parent_id FROM horaire_sondage_reponse WHERE horaire_sondage_id = ${horaireSondageId})`;
    }
    if (personneLieA) return sql`id IN (${linkedTo(personneLieA)})`;
    if (allStatus) return sql`personne_type_id IN ${personnel}`;
    // Who has left the house is still named by her reports, her home daycare and her account; children are many, and
    // count until the end of their last day.
    return sql`ifnull(statut, 0) NOT IN ${[etat.supprime, etat.nouveau]}
      AND (statut IS NOT ${etat.archive} OR personne_type_id IN ${personnel} OR date_depart >= ${day()}
        OR id IN (SELECT personne_id FROM presence_debuts WHERE date = ${day()}))`;
  });
  on.asked('personne_archive', ({ parameters }) => {
    const { installationId } = check(parameters, { installationId: 'integer?' });
    const here = installationId ? sql`installation_id = ${installationId}` : sql`TRUE`;
    return sql`statut IS NOT ${etat.supprime} AND ${here}`;
  });
  on.asked('personne_utilisateur', ({ parameters }) => {
    const { statut } = check(parameters, { statut: 'integer?' });
    // Without a status somebody opens one file, which may be a new one or an employee's.
    return statut
      ? sql`personne_type_id = ${typePersonne.utilisateur} AND statut = ${statut}`
      : sql`personne_type_id IN ${personnel} AND statut IS NOT ${etat.supprime}`;
  });
  on.asked('personne_lien', ({ parameters }) => {
    const { personneId } = check(parameters, { personneId: 'text?' });
    return personneId ? sql`${personneId} IN (personne_id, personne_liee_id)` : undefined;
  });
  on.view(
    'v_personne_lien',
    `SELECT l.personne_id, p.id, p.nom, p.prenom, l.type,
       iif((SELECT max(old_contact_system) FROM bc_switch) = 1, p.autorisation_enfant = 1, l.aut_venir_chercher)
         AS aut_venir_chercher
     FROM personne_lien l JOIN personne p ON p.id = l.personne_liee_id`,
  );

  on.asked('documents', ({ parameters }) => {
    const given = check(parameters, {
      personneId: 'text?',
      includePersonneLien: 'boolean?',
      offline: 'boolean?',
      logo: 'boolean?',
    });
    if (given.logo) return sql`categorie_id = ${categorieDocument.logo}`;
    if (given.offline) return sql`categorie_id = ${categorieDocument.photo}`;
    if (!given.personneId) return sql`categorie_id <> ${categorieDocument.sauvegarde}`;
    const others = given.includePersonneLien
      ? sql` OR personne_id IN (${linkedTo(given.personneId)})`
      : sql``;
    return sql`categorie_id <> ${categorieDocument.sauvegarde} AND (personne_id = ${given.personneId}${others})`;
  });
  /** Everyone has settings of their own. */
  on.asked('user_option', ({ user }) => sql`id = ${user.personneId}`);
  on.asked('rappel_personne', having({ personneId: 'personne_id' }));
});

const linkedTo = (id: string) => sql`SELECT personne_liee_id FROM personne_lien WHERE personne_id = ${id}
  UNION SELECT personne_id FROM personne_lien WHERE personne_liee_id = ${id}`;

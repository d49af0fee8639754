import { etat, typePersonne } from '#domain/entities/codes';
import type { Row } from '#domain/entities/index';
import { prenomNom } from '#domain/rules/noms';
import { fold, matches } from '#kit/text/fold';
import { api, check, day, droit, sql } from '../api.ts';
import { careOf, groupsOf, type Period, periodesActuelles, situation } from '../personnes/priseEnCharge.ts';
import type { Db } from '../db.ts';
import { homeOf } from '../entity-service/home.ts';
import { acquaintance } from '../entity-service/sight.ts';
import type { Session } from '../session.ts';

const asked: Record<string, number> = {
  Past: situation.ended,
  Current: situation.current,
  Future: situation.upcoming,
};

/** What the filters of the lists of children offer and find. */
export default api((app) => {
  const families = app.forFamilies(droit.enfants, droit.bureau);

  /** Over a school year, or on one day. */
  families.get('/api/groupe/get', ({ db, query, user }) => {
    const given = check(query, { installationId: 'integer?', start: 'date?', end: 'date?', date: 'date?' });
    const start = given.start ?? given.date ?? day();
    const { installationId } = given;
    const period = { installationId, start, end: given.end ?? start };
    if (given.start || installationId || day(0, start) !== day()) return ownGroups(db, user, period);
    return periodesActuelles(db, user).flatMap((one) => ownGroups(db, user, one));
  });

  /** The children of a fiscal year, which begins on 1 April; those of the current one by where their care stands. */
  families.post('/api/enfant/get', ({ db, user, body }) => {
    const { installationId, primaryFilter, archiveYear, currentYear } = check(body, {
      installationId: 'integer?',
      primaryFilter: 'text?',
      archiveYear: 'integer',
      currentYear: 'boolean',
    });
    const period = {
      installationId,
      start: `${archiveYear}-04-01`,
      end: currentYear ? null : `${archiveYear + 1}-03-31`,
    };
    const wanted = asked[primaryFilter ?? ''] ?? situation.current;
    const ages = new Map(db.all('groupe_age').map(({ id, description }) => [id, description]));
    const ageOf = new Map(
      db.all('enfant').map(({ personne_id, groupe_age }) => [personne_id, ages.get(groupe_age)]),
    );
    const persons = careOf(db, user, period)
      .filter(({ situations }) => !currentYear || situations.includes(wanted))
      .map(({ enfant, groups, groupsIn }) => ({
        id: enfant.id,
        nom: enfant.nom,
        prenom: enfant.prenom,
        groups: currentYear ? groupsIn(wanted) : groups,
        importKey: enfant.import_key,
        statut: enfant.statut,
        dateNaissance: enfant.date_naissance,
        groupeAge: ageOf.get(enfant.id) ?? null,
      }));
    return { groups: ownGroups(db, user, period), persons };
  });

  /** By child, parent, contact, e-mail, file number or badge number; says what was found. */
  families.get('/api/enfant/search', ({ db, user, query }) => {
    const { term } = check(query, { term: 'text' });
    if (!fold(term).trim()) return [];
    const isKnown = acquaintance(db, user);
    const traces = tracesOf(db);
    return db
      .all(
        'personne',
        sql`personne_type_id = ${typePersonne.enfant} AND statut IS NOT ${etat.supprime} ORDER BY sortable(nom), sortable(prenom)`,
      )
      .filter(({ id }) => isKnown(id!))
      .flatMap((enfant) => {
        const found = traces(enfant).find(([, ...texts]) => matches(texts.join(' '), term));
        const { id, nom, prenom, mf_id } = enfant;
        return found ? [{ id, nom, prenom, groups: mf_id ? [mf_id] : [], description: found[0] }] : [];
      })
      .slice(0, 50);
  });
});

/** For the provider of a home daycare, her own alone. */
function ownGroups(db: Db, user: Session, period: Period) {
  const home = homeOf(db, user);
  return groupsOf(db, period).filter(({ id }) => !home || id === home.mfId);
}

/** All by which a child can be found: each with what it tells the reader, then the texts that are searched. */
function tracesOf(db: Db): (enfant: Row<'personne'>) => (string | null)[][] {
  const persons = new Map(db.all('personne').map((personne) => [personne.id, personne]));
  const links = Map.groupBy(db.all('personne_lien'), ({ personne_id }) => personne_id);
  const badges = new Map(db.all('puce').map(({ id, code }) => [id, code]));
  const groups = new Map(db.all('milieu_familial').map(({ id, nom }) => [id, nom]));
  return (enfant) => {
    const others = (links.get(enfant.id) ?? []).flatMap(
      ({ personne_liee_id }) => persons.get(personne_liee_id) ?? [],
    );
    const badge = badges.get(enfant.puce_id) ?? null;
    return [
      [groups.get(enfant.mf_id) ?? 'Sans groupe', enfant.prenom, enfant.nom],
      ...others.map((one) => [prenomNom(one), one.prenom, one.nom]),
      ...others.flatMap(({ usager, email_work, email_other }) =>
        [usager, email_work, email_other].flatMap((email) => (email ? [[email, email]] : [])),
      ),
      [`Dossier ${enfant.import_key}`, enfant.import_key],
      [`Puce ${badge}`, badge],
    ];
  };
}

import { droit } from '#domain/entities/codes';
import type { Row } from '#domain/entities/index';
import { nomPrenom } from '#domain/rules/noms';
import { matches } from '#kit/text/fold';
import { api, check, day, notFound, refuse, sql } from '../api.ts';
import type { Db } from '../db.ts';
import { formerOf, keepWords } from '../entity-service/former.ts';

const porte = 2;
const period = {
  doorId: 'integer?',
  startDate: 'date',
  endDate: 'date',
  installationId: 'integer',
} as const;
type Period = { doorId: number | null; startDate: string; endDate: string; installationId: number };

const modele = {
  horaireInstallationId: 'integer',
  description: 'text',
  debut: 'date',
  fin: 'date',
  isLundi: 'boolean?',
  isMardi: 'boolean?',
  isMercredi: 'boolean?',
  isJeudi: 'boolean?',
  isVendredi: 'boolean?',
  isSamedi: 'boolean?',
  isDimanche: 'boolean?',
  isDefautEmploye: 'boolean?',
  isDefautParent: 'boolean?',
} as const;

/** The doors that badges open: when they do, and who went through. */
export default api((all) => {
  const app = all.for(droit.administration);

  app.get('/api/doorAccess/isAvailable', ({ db }) => Number(!!db.one('tableau', { type: porte })));
  app.get('/api/doorAccess/isActive', ({ db }) => !!db.one('tableau', { type: porte }));

  app.get('/api/doorAccess/getAccessModels', ({ db }) =>
    db.all('tableau', sql`type = ${porte} ORDER BY installation_id, id`).map((door) => ({
      tableauId: door.id,
      installationId: door.installation_id,
      nomInstallation: db.one('installation', { id: door.installation_id })?.nom ?? '',
      porte: door.description,
      access: db.all('horaire_installation', { tableau_id: door.id }).map(written),
    })),
  );

  app.post('/api/doorAccess/addDoorAccessModel', ({ db, body }) => {
    const { tableauId, access } = check(body, { tableauId: 'integer', access: [modele] });
    if (!db.one('tableau', { id: tableauId, type: porte })) notFound("Cette porte n'existe plus.");
    for (const one of access) db.save('horaire_installation', { ...stored(one), tableau_id: tableauId });
  });

  app.post('/api/doorAccess/updateDoorAccessModel', ({ db, body }) => {
    const changed = check(body, modele);
    const id = changed.horaireInstallationId;
    const before = db.one('horaire_installation', { id }) ?? notFound("Ce modèle n'existe plus.");
    const timed = <T extends { debut: string | null; fin: string | null }>(one: T) => ({
      ...one,
      debut: timeOf(one.debut),
      fin: timeOf(one.fin),
    });
    keepWords({ ...timed(changed), former: formerOf(body) }, timed(written(before)));
    db.save('horaire_installation', { id, ...stored(changed) });
  });

  app.post('/api/doorAccess/validateDeleteDoorAccessModel', ({ db, body }) => {
    const { horaireInstallationId: id } = check(body, { horaireInstallationId: 'integer' });
    if (db.one('horaire_installation_puce', { horaire_installation_id: id })) return 'used';
    db.remove('horaire_installation', { id });
    return 'ok';
  });

  app.post('/api/doorAccess/getAccessHistory', ({ db, body }) => {
    const { personneId, puceId } = check(body, { personneId: 'text?', puceId: 'integer?' });
    return accesOf(db, check(body, period))
      .filter(({ acces }) =>
        !personneId ? true : acces.personne_id ? acces.personne_id === personneId : acces.puce_id === puceId,
      )
      .map(({ acces, door, personne, puce }) => ({
        id: acces.id,
        date: acces.date?.replace('T', ' ').slice(0, 16),
        installationNom: db.one('installation', { id: door.installation_id })?.nom ?? '',
        doorDescription: door.description,
        personneNom: personne ? nomPrenom(personne) : '',
        codePuce: puce?.code ?? '',
        action: acces.accepte ? 'Accès autorisé' : 'Accès refusé',
      }));
  });

  app.post('/api/doorAccess/getDoors', ({ db, body }) => {
    const found = accesOf(db, { ...check(body, period), doorId: null }).map(({ door }) => door);
    return [...new Map(found.map(({ id, description }) => [id, { id, description }])).values()];
  });

  app.post('/api/doorAccess/advSearch', ({ db, body }) => {
    const { text } = check(body, { text: 'text?' });
    const found = accesOf(db, check(body, period)).flatMap(({ personne, puce }) => {
      if (personne) {
        const { id, nom: lastName, prenom: firstName, personne_type_id: personneTypeId } = personne;
        return { id, lastName, firstName, personneTypeId, puceId: puce?.id ?? null, code: puce?.code };
      }
      if (!puce) return [];
      const { id, code } = puce;
      return { id: String(id), lastName: code, firstName: '', personneTypeId: 0, puceId: id, code };
    });
    // Whoever has changed badges is found by each of her numbers.
    const textOf = (own: typeof found) =>
      own.flatMap(({ lastName, firstName, code }) => [lastName, firstName, code]).join(' ');
    return [...Map.groupBy(found, ({ id }) => id).values()]
      .filter((own) => matches(textOf(own), text ?? ''))
      .map(([latest]) => latest!)
      .map(({ code: _, ...one }) => one)
      .sort((a, b) => (a.lastName ?? '').localeCompare(b.lastName ?? '', 'fr'));
  });

  app.post('/api/doorAccess/GetDoorAccess', ({ db, body }) =>
    accesOf(db, check(body, period)).map(({ acces }) => acces),
  );
});

/** The badges that were held to doors in the period, whose last day is whole. */
function accesOf(db: Db, { doorId, startDate, endDate, installationId }: Period) {
  const doors = new Map(db.all('tableau', { type: porte }).map((door) => [door.id, door]));
  const found = db.all(
    'acces_porte',
    sql`date >= ${startDate} AND date < ${day(1, endDate)} ORDER BY date DESC`,
  );
  // The same few people come every day: each is looked up once.
  const persons = new Map(
    Array.from(new Set(found.map((acces) => acces.personne_id)), (id) => [id, db.one('personne', { id })]),
  );
  const badges = new Map(
    Array.from(new Set(found.map((acces) => acces.puce_id)), (id) => [id, db.one('puce', { id })]),
  );
  return found.flatMap((acces) => {
    const door = doors.get(acces.tableau_id);
    const isAsked = (asked: number | null, value: number | null) =>
      asked === null || asked === -1 || asked === value;
    if (!door || !isAsked(doorId, door.id) || !isAsked(installationId, door.installation_id)) return [];
    return { acces, door, personne: persons.get(acces.personne_id), puce: badges.get(acces.puce_id) };
  });
}

/** The day before a time of day means nothing. */
const timeOf = (moment: string | null) => moment?.slice(11, 16) ?? null;

const written = (row: Row<'horaire_installation'>) => ({
  horaireInstallationId: row.id,
  description: row.description,
  debut: row.debut,
  fin: row.fin,
  isLundi: !!row.lundi,
  isMardi: !!row.mardi,
  isMercredi: !!row.mercredi,
  isJeudi: !!row.jeudi,
  isVendredi: !!row.vendredi,
  isSamedi: !!row.samedi,
  isDimanche: !!row.dimanche,
  isDefautEmploye: !!row.defaut_employe,
  isDefautParent: !!row.defaut_parent,
});

function stored(one: ReturnType<typeof check<typeof modele>>): Partial<Row<'horaire_installation'>> {
  if (!one.description.trim()) refuse('La description est obligatoire.');
  if (one.debut.slice(11) >= one.fin.slice(11)) refuse("L'heure de début doit précéder l'heure de fin.");
  return {
    description: one.description,
    debut: one.debut,
    fin: one.fin,
    lundi: one.isLundi,
    mardi: one.isMardi,
    mercredi: one.isMercredi,
    jeudi: one.isJeudi,
    vendredi: one.isVendredi,
    samedi: one.isSamedi,
    dimanche: one.isDimanche,
    defaut_employe: one.isDefautEmploye,
    defaut_parent: one.isDefautParent,
  };
}

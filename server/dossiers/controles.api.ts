import { alerte, droit } from '#domain/entities/codes';
import type { Row } from '#domain/entities/index';
import { nomPrenom } from '#domain/rules/noms';
import { api, check, refuse, type Call } from '../api.ts';
import type { Db } from '../db.ts';
import { keepWords } from '../entity-service/former.ts';
import { delaiAlerte, rappelStatut } from './echeances.ts';
import { employe, employesOf, seesAllEmployes } from '../personnes/employes.ts';
import { holdersOnly } from '../session.ts';

/** Which alert tells of each kind's due dates, and so when. */
const kinds = [
  { type: 0, path: 'secourismes', all: 'getSecourismes', one: 'getSecourisme', alert: alerte.premiersSoins },
  { type: 1, path: 'empechements', all: 'getEmpechements', one: 'getEmpechement', alert: alerte.empechement },
] as const;

/** What employees renew: first-aid certificates, and checks that nothing keeps them from working with children. */
export default api((app) => {
  const office = app.for(droit.bureau);

  office.get('/api/employees/getAllFonctions', ({ db }) => {
    return db.all('fonction').map(({ id, description }) => ({ id, description }));
  });

  for (const { type, path, all, one, alert } of kinds) {
    office.post(`/api/${path}/${all}`, ({ db, body }) => {
      const { installationId } = check(body, { installationId: 'integer' });
      return employesOf(db, installationId).map((personne) => written(db, personne, type, alert));
    });

    app.for(droit.employes, droit.bureau).post(`/api/${path}/${one}`, ({ db, user, body }) => {
      const { personneId } = check(body, { personneId: 'text' });
      if (personneId !== user.personneId && !seesAllEmployes(user)) holdersOnly(user, [droit.bureau]);
      const personne = employe(db, personneId) ?? refuse("Cette personne n'existe plus.");
      return written(db, personne, type, alert);
    });
  }

  office.post('/api/secourismes/updateSecourisme', (call) => update(call, 0));
  office.post('/api/empechements/updateEmpechements', (call) => {
    update(call, 1, check(call.body, { statut: 'integer?' }).statut);
  });
  office.post('/api/secourismes/updateEcheanceSecourisme', (call) => update(call, 0));
  office.post('/api/empechements/updateEcheanceEmpechement', (call) => update(call, 1));
});

/** Every employee has a record of each kind from the first question on. */
function written(db: Db, employe: Row<'personne'>, type: number, alert: number) {
  const { id: personne_id } = employe;
  const record =
    db.one('employe_controle', { personne_id, type }) ??
    db.save('employe_controle', { personne_id, type, statut: 0 });
  return {
    id: record.id,
    personneId: personne_id,
    completeName: nomPrenom(employe),
    date: record.date,
    dueDate: record.echeance,
    note: record.note,
    ...(type === 1 && { statutId: record.statut }),
    rappelStatut: rappelStatut(record.echeance, delaiAlerte(db, alert)),
    fonctionsId: db.all('educatrice_fonction', { personne_id }).map(({ fonction_id }) => fonction_id),
  };
}

/** Due dates come as `YYYYMMDD0000`; an empty one is taken away. A note that isn't sent stays. */
function update({ db, body }: Call, type: number, statut?: number | null): void {
  const { id, dueDate, note } = check(body, { id: 'integer', dueDate: 'text?', note: 'text?' });
  const before = db.one('employe_controle', { id, type }) ?? refuse("Cet enregistrement n'existe plus.");
  const echeance = before.echeance && `${before.echeance.slice(0, 10).replaceAll('-', '')}0000`;
  keepWords(body, { dueDate: echeance, note: before.note, statut: before.statut });
  const [, year, month, date] = /^(\d{4})-?(\d\d)-?(\d\d)/.exec(dueDate ?? '') ?? [];
  if (dueDate && !year) refuse("La date d'échéance est invalide.");
  db.save('employe_controle', {
    id,
    echeance: year ? `${year}-${month}-${date}T00:00:00` : null,
    ...(note !== null && { note }),
    ...(statut !== undefined && { statut }),
  });
}

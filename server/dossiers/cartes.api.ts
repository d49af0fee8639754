import { droit, typePersonne } from '#domain/entities/codes';
import type { Row } from '#domain/entities/index';
import { api, check, refuse, type Call } from '../api.ts';
import { acquaintance } from '../entity-service/sight.ts';
import { employesOf, fonctionsOf, seesAllEmployes } from '../personnes/employes.ts';
import { sendFile } from '../files/sendFile.ts';
import { cartesPdf, type Porteur } from './cartes.report.ts';

/** Identity cards to print and cut out. */
export default api((app) => {
  app.forFamilies(droit.enfants).post('/api/enfant/carte', (call) => {
    const { enfantIds } = check(call.body, { enfantIds: ['text'] });
    // A colleague's birthday is not for everybody.
    const children = new Set(
      call.db.all('personne', { id: enfantIds, personne_type_id: typePersonne.enfant }).map(({ id }) => id!),
    );
    const asked = enfantIds.filter((id) => children.has(id));
    return cards(call, asked, ({ db }, enfant) => [
      db.one('milieu_familial', { id: enfant.mf_id })?.nom,
      enfant.date_naissance && `Naissance : ${enfant.date_naissance.slice(0, 10)}`,
      enfant.import_key && `Dossier : ${enfant.import_key}`,
      db.one('installation', { id: enfant.installation_id })?.nom,
    ]);
  });

  /** Without a list, those of everybody in the installation. */
  app.for(droit.employes).get('/api/presence/carteEmploye', (call) => {
    const { installationId, 'empId[]': ids } = check(call.query, {
      installationId: 'integer',
      'empId[]': ['text'],
    });
    // Cards of colleagues are for those who see all of them, also when the request names others.
    const asked = ids.length ? ids : employesOf(call.db, installationId).map(({ id }) => id!);
    const shown = asked.filter((id) => id === call.user.personneId || seesAllEmployes(call.user));
    return cards(call, shown, ({ db }, employe) => [
      ...fonctionsOf(db, employe.id!),
      employe.import_key && `Dossier : ${employe.import_key}`,
      db.one('installation', { id: employe.installation_id })?.nom,
    ]);
  });

  app.for(droit.visites).post('/api/rsg/carte', (call) =>
    cards(call, check(call.body, { rsgIds: ['text'] }).rsgIds, ({ db }, rsg) => {
      // Her file shows where she receives the children: her own address may be an older one.
      const home = db.one('milieu_familial', { id: rsg.mf_id });
      const { adresse, ville, code_postal } = home?.adresse ? home : rsg;
      return [
        "Responsable d'un service de garde",
        adresse,
        [ville, code_postal].filter(Boolean).join(' '),
        rsg.telephone1?.replace(/^(\d{3})(\d{3})(\d{4})$/, '$1 $2-$3'),
      ];
    }),
  );
});

type Lines = (call: Call, personne: Row<'personne'>) => Porteur['lines'];

/** One card a person whom the user may meet. */
async function cards(call: Call, ids: readonly string[], linesOf: Lines): Promise<Buffer> {
  const { db, reply, user } = call;
  const persons = new Map(db.all('personne', { id: ids }).map((personne) => [personne.id, personne]));
  const shown = [...new Set(ids)].filter(acquaintance(db, user)).flatMap((id) => persons.get(id) ?? []);
  if (!shown.length) return refuse('Choisissez au moins une personne.');
  const porteurs = shown.map((personne) => ({ personne, lines: linesOf(call, personne) }));
  return sendFile(reply, 'Cartes.pdf', 'pdf', await cartesPdf(db, porteurs));
}

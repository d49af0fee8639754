import { typePersonne, typeSondage } from '#domain/entities/codes';
import type { Row } from '#domain/entities/index';
import { prenomNom } from '#domain/rules/noms';
import { estTermine } from '#domain/rules/sondages';
import { statutMetFin } from '#domain/rules/arriveeDepart';
import { api, check, day, notFound, droit, refuse, sql } from '../api.ts';
import type { Db } from '../db.ts';
import { joursEntente } from './ententes.ts';
import { childrenOf, parentsOf } from '../personnes/parents.ts';
import { accepte, byAddress, byPhone } from '../personnes/destinataires.ts';
import { sendSms } from '../communications/sms.ts';
import { duAu, jour } from '../french.ts';

const waiting = 2;

/** Surveys, by which parents tell when their children come. */
export default api((app) => {
  /** The first message of a survey; afterwards a reminder to those who have not answered. */
  app.for(droit.administration).get('/api/horaires/rappelSondage', ({ address, db, query, outbox }) => {
    const { horaireSondageId } = check(query, { horaireSondageId: 'integer' });
    const sondage = db.one('horaire_sondage', { id: horaireSondageId }) ?? notFound('Sondage inconnu.');
    if (estTermine(sondage, new Date()))
      refuse('Ce sondage est terminé : les parents ne peuvent plus y répondre.');
    const { description, dateDebut, dateFin, debut_inscription: ouvre, fin_inscription: ferme } = sondage;
    const question = `Quels jours votre enfant fréquentera-t-il le service de garde, ${duAu(dateDebut!, dateFin!)}?`;
    const answered = new Set([
      ...db
        .all('horaire_sondage_reponse', { horaire_sondage_id: sondage.id })
        .map(({ personne_id }) => personne_id),
      ...(sondage.type === typeSondage.sms ? repondusParSms(db, `${description}. ${question}`) : []),
    ]);
    const jours = joursEntente(db, sondage.dateDebut!, sondage.dateFin!);
    const enfants = db.all('personne', { id: [...new Set(jours.map(({ contrat }) => contrat.personne_id))] });
    const attendus = enfants.filter((one) => !answered.has(one.id) && !statutMetFin(one));
    const isFirst = !sondage.statut;
    const subject = `${isFirst ? '' : 'Rappel : '}${description}`;
    const limite = ferme ? ` au plus tard le ${jour(ferme)}` : '';
    const quand = ouvre && ferme && ouvre >= day(1) ? ` ${duAu(ouvre, ferme)}` : limite;
    if (sondage.type === typeSondage.sms) {
      for (const { parent, noms } of parentsDe(db, attendus, 'sms_actif', byPhone).values()) {
        const text = `${subject}. ${question} ${noms.join(', ')}. Répondez à ce message.`;
        sendSms({ db, outbox }, parent, text);
      }
    } else {
      const service = db.one('bureau_coord', {})?.nom;
      const reponse = `Répondez${quand && `${quand},`} dans le calendrier de chaque enfant nommé ici, puis touchez "J'ai terminé".`;
      for (const [recipient, { noms }] of parentsDe(db, attendus, 'email_actif', byAddress)) {
        const message = [noms.join(', '), service, `${question} ${reponse}`].filter(Boolean).join('\n');
        outbox.send('email', recipient, { subject, message, link: address });
      }
    }
    db.save('horaire_sondage', { id: sondage.id, statut: isFirst ? 1 : waiting });
    return true;
  });
});

/** Whom to ask, by phone or address. A mother of two who has answered for one of them reads whom the reminder is about. */
function parentsDe(
  db: Db,
  enfants: readonly Row<'personne'>[],
  way: Parameters<typeof accepte>[0],
  by: typeof byPhone,
): ReadonlyMap<string, { readonly parent: Row<'personne'>; readonly noms: readonly string[] }> {
  const asked = new Map<string, { parent: Row<'personne'>; noms: string[] }>();
  for (const enfant of enfants)
    for (const [place, parent] of by(parentsOf(db, [enfant.id!]).filter(accepte(way)))) {
      if (!asked.has(place)) asked.set(place, { parent, noms: [] });
      asked.get(place)!.noms.push(prenomNom(enfant));
    }
  return asked;
}

/** The children whose parents have answered this question by SMS. */
const repondusParSms = (db: Db, question: string): string[] =>
  db
    .all('message_destinataire', sql`answer <> '' AND instr(body_final, ${question})`)
    .flatMap(({ personne_id }) => (personne_id ? childrenOf(db, personne_id, typePersonne.parent) : []));

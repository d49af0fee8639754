import { typePersonne, typeSondage } from '#domain/entities/codes';
import { estTermine } from '#domain/rules/sondages';
import { estFerme } from '#domain/rules/arriveeDepart';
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
  app.for(droit.administration).get('/api/horaires/rappelSondage', ({ db, query, outbox }) => {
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
    const parents = parentsOf(
      db,
      enfants.filter((one) => !answered.has(one.id) && !estFerme(one)).map(({ id }) => id!),
    );
    const isFirst = !sondage.statut;
    const subject = `${isFirst ? '' : 'Rappel : '}${description}`;
    const limite = ferme ? ` au plus tard le ${jour(ferme)}` : '';
    const quand = ouvre && ferme && ouvre >= day(1) ? ` ${duAu(ouvre, ferme)}` : limite;
    const message = `${question} Répondez${quand}, dans le calendrier de son dossier.`;
    if (sondage.type === typeSondage.sms) {
      const reached = byPhone(parents.filter(accepte('sms_actif')));
      const text = `${subject}. ${question} Répondez à ce message.`;
      for (const personne of reached.values()) sendSms({ db, outbox }, personne, text);
    } else {
      const reached = byAddress(parents.filter(accepte('email_actif')));
      for (const address of reached.keys()) outbox.send('email', address, { subject, message });
    }
    db.save('horaire_sondage', { id: sondage.id, statut: isFirst ? 1 : waiting });
    return true;
  });
});

/** The children whose parents have answered this question by SMS. */
const repondusParSms = (db: Db, question: string): string[] =>
  db
    .all('message_destinataire', sql`answer <> '' AND instr(body_final, ${question})`)
    .flatMap(({ personne_id }) => (personne_id ? childrenOf(db, personne_id, typePersonne.parent) : []));

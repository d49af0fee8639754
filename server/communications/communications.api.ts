import type { Row } from '#domain/entities/index';
import { nomPrenom } from '#domain/rules/noms';
import { statutMetFin } from '#domain/rules/arriveeDepart';
import { api, check, type Call, day, droit, now, refuse } from '../api.ts';
import { careOf, groupsOf, periodesActuelles } from '../personnes/priseEnCharge.ts';
import { dossier, sendDue, statutDestinataire } from './courriels.ts';
import { accepte, byAddress, byPhone } from '../personnes/destinataires.ts';
import { employesOf } from '../personnes/employes.ts';
import { parentsOf } from '../personnes/parents.ts';
import { sendSms } from './sms.ts';

/** One message to the parents or employees of whole installations and groups; the answer says how many have left. */
export default api((all) => {
  const app = all.for(droit.bureau);

  app.post('/api/messages/sendCommunicationSms', (call) => {
    const { message, persons } = read(call, 'sms_actif');
    return [...byPhone(persons).values()].filter((person) => sendSms(call, person, message)).length;
  });

  /** It stands among the sent e-mails with what became of it at each recipient. */
  app.post('/api/messages/sendCommunicationEmail', (call) => {
    const { db, user, outbox } = call;
    const { message, Subject: sujet, persons } = read(call, 'email_actif');
    const addresses = byAddress(persons);
    if (!addresses.size) return 0;
    const text = { sujet, message, repondre_a: user.email, usager_id: user.personneId };
    const { id: email_id } = db.save('email', { ...text, date: now(), statut: dossier.envoye });
    for (const [courriel, one] of addresses) {
      db.save('destinataire', {
        email_id,
        personne_id: one.id,
        nom: nomPrenom(one),
        courriel,
        statut: statutDestinataire.enCours,
      });
    }
    sendDue(db, outbox);
    return db.all('destinataire', { email_id, statut: statutDestinataire.envoye }).length;
  });
});

const type = { parents: 0, employes: 1 } as const;

/** `way`: the field by which a person's file closes this way of writing to her. An employee's closes e-mails alone. */
function read(call: Call, way: 'sms_actif' | 'email_actif') {
  const { selectedTypes, selectedInstallations, selectedGroupes, ...text } = check(call.body, {
    selectedTypes: [{ id: 'integer' }],
    selectedInstallations: [{ id: 'integer' }],
    selectedGroupes: [{ id: 'text' }],
    Subject: 'text?',
    message: 'text',
  });
  if (!text.message.trim()) return refuse('Vous devez saisir un message.');
  const idsOf = <T>(list: readonly { id: T }[]) => list.map(({ id }) => id);
  const [types, groupes] = [idsOf(selectedTypes), idsOf(selectedGroupes)];
  const persons = new Map<string | null, Row<'personne'>>();
  if (types.includes(type.parents)) {
    const today = { start: day(), end: day() };
    const periodes = periodesActuelles(call.db, call.user);
    const isChosen = (id: string) => groupes.includes(id);
    const children = periodes
      .flatMap((periode) => careOf(call.db, call.user, periode))
      .filter(({ groups }) => groups.some(isChosen));
    // Whoever writes to all groups of an installation means the children without a group too.
    for (const installationId of idsOf(selectedInstallations)) {
      const ofPlace = periodes.find((periode) => periode.installationId === installationId);
      const here = ofPlace ?? { ...today, installationId };
      const inPlace = groupsOf(call.db, here);
      if (inPlace.length && !groupes.length) refuse('Vous devez sélectionner au moins un groupe.');
      if (!inPlace.every(({ id }) => isChosen(id))) continue;
      children.push(...careOf(call.db, call.user, here).filter(({ groups }) => !groups.length));
    }
    const parents = parentsOf(
      call.db,
      children.flatMap(({ enfant }) => (statutMetFin(enfant) ? [] : enfant.id!)),
    );
    for (const one of parents.filter(accepte(way))) persons.set(one.id, one);
  }
  if (types.includes(type.employes)) {
    const isOpen = way === 'sms_actif' ? () => true : accepte(way);
    for (const id of idsOf(selectedInstallations)) {
      for (const one of employesOf(call.db, id).filter(isOpen)) persons.set(one.id, one);
    }
  }
  return { ...text, persons: [...persons.values()] };
}

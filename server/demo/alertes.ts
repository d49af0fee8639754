import { alerte, droit, uniteRappel } from '#domain/entities/codes';
import { usualSetting } from '../communications/alertes.ts';
import { demo, type Demo } from '../demo.ts';

const [courriel, sms] = [0, 1];
const [tous, usagers, parents] = [1, 2, 3];

/** Names between `?{` and `}` stand for what the alert tells of. */
const alertes = [
  [
    alerte.anniversaire,
    'Anniversaire',
    tous,
    courriel,
    'Anniversaire de ?{nom}',
    "<p>C'est l'anniversaire de ?{nom} le ?{date}.</p>",
  ],
  [
    alerte.entente,
    'Entente de services à renouveler',
    usagers,
    courriel,
    'Entente de ?{nom}',
    "<p>L'entente de services de ?{nom} prend fin le ?{date}.</p>",
  ],
  [
    alerte.premiersSoins,
    'Premiers soins à renouveler',
    tous,
    courriel,
    'Premiers soins de ?{nom}',
    '<p>Le certificat de premiers soins de ?{nom} est à renouveler : il prend fin le ?{date}.</p>',
  ],
  [
    alerte.empechement,
    "Vérification d'absence d'empêchement à renouveler",
    tous,
    courriel,
    "Absence d'empêchement de ?{nom}",
    "<p>L'attestation de ?{nom} est à renouveler : elle prend fin le ?{date}.</p>",
  ],
  [
    alerte.confirmerAbsences,
    'Confirmation des absences',
    parents,
    sms,
    'Absence de ?{nom}',
    "<p>?{nom} n'est pas encore au service de garde. Répondez OUI si son absence est prévue.</p>",
  ],
  [
    alerte.reponseSms,
    "Réception d'une réponse par SMS",
    usagers,
    courriel,
    'Réponse de ?{parent}',
    '<p>?{parent} a répondu : ?{reponse}</p><p>Enfant : ?{enfant}</p><p>Question : ?{question}</p>',
  ],
  [
    alerte.proposerPlaces,
    'Proposition de places',
    parents,
    sms,
    'Place disponible',
    '<p>Une place est disponible pour ?{nom} le ?{date}. Répondez OUI si elle vous intéresse.</p>',
  ],
  [
    alerte.puceOublieeParent,
    'Puce oubliée par un parent',
    parents,
    sms,
    'Puce oubliée',
    "<p>La puce de ?{nom} n'a pas été passée le ?{date}.</p>",
  ],
  [
    alerte.puceOublieeEducatrice,
    'Puce oubliée par une éducatrice',
    tous,
    courriel,
    'Puce oubliée',
    "<p>?{nom} n'a pas passé sa puce le ?{date}.</p>",
  ],
  [
    alerte.declarationPositive,
    'Déclaration de santé positive',
    usagers,
    courriel,
    'Déclaration de ?{nom}',
    '<p>La déclaration de ?{nom} contient une réponse positive.</p>',
  ],
] as const;

/** How long before a due date they come, until the office chooses otherwise. */
const delais: Readonly<Record<number, readonly [unite: number, frequence: number]>> = {
  [alerte.anniversaire]: [7, uniteRappel.jours],
  [alerte.entente]: [2, uniteRappel.mois],
  [alerte.premiersSoins]: [1, uniteRappel.mois],
  [alerte.empechement]: [1, uniteRappel.mois],
};
const echeances = 198;

/** Alerts that there are, and those that the client uses. */
export default demo(
  300_000,
  (d) => {
    for (const [id, description, type, send_type, sujet, message] of alertes) {
      const texts = { sujet, message, message2: message };
      const rappel = d.add('rappel', { id, description, type, send_type, ...texts, ...delaiOf(d, id) });
      // The others are left to be added.
      if (id !== alerte.empechement && id !== alerte.proposerPlaces) d.add('rappel_bc', usualSetting(rappel));
    }
    const direction = d.all('role_personne', { role_id: droit.administration })[0]?.personne_id;
    for (const rappel_id of [1, 2, 3, 4, 7]) {
      if (direction) d.add('rappel_personne', { rappel_id, personne_id: direction, key_value: 'PARAM' });
    }
  },
  // Earlier versions made them without a delay, and the answer of a parent without its question.
  (d, db) => {
    for (const { id, suivi_type, message } of d.all('rappel')) {
      if (!suivi_type && delais[id!]) db.save('rappel', { id, ...delaiOf(d, id!) });
      const text = alertes.find(([one]) => one === id)?.[5];
      if (!text || text === message) continue;
      db.save('rappel', { id, message: text, message2: text });
      // What the office has written itself stays.
      const own = { rappel_id: id, template2: message };
      if (db.one('rappel_bc', own)) db.save('rappel_bc', { rappel_id: id, template2: text });
    }
  },
);

/** The follow-up that holds the delay of an alert. */
function delaiOf(d: Demo, id: number) {
  const delai = delais[id];
  if (!delai) return {};
  const [unite_rappel, frequence_rappel] = delai;
  const titre = alertes.find(([one]) => one === id)![1];
  const suivi = d.add('suivi', {
    titre,
    suivi_type: echeances,
    sub_type: id,
    unite_rappel,
    frequence_rappel,
  });
  return { suivi_type: suivi.suivi_type, sub_type: suivi.sub_type };
}

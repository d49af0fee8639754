import { usualSetting } from '../communications/alertes.ts';
import { demo } from '../demo.ts';

const [courriel, sms] = [0, 1];
const [tous, usagers, parents] = [1, 2, 3];

/** Numbers 5 to 21 mean the same everywhere. Names between `?{` and `}` stand for what the alert tells of. */
const alertes = [
  [
    1,
    'Anniversaire',
    tous,
    courriel,
    'Anniversaire de ?{nom}',
    '<p>C’est l’anniversaire de ?{nom} le ?{date}.</p>',
  ],
  [
    2,
    'Entente de services à renouveler',
    usagers,
    courriel,
    'Entente de ?{nom}',
    '<p>L’entente de services de ?{nom} prend fin le ?{date}.</p>',
  ],
  [
    3,
    'Premiers soins à renouveler',
    tous,
    courriel,
    'Premiers soins',
    '<p>Le certificat de premiers soins de ?{nom} est échu le ?{date}.</p>',
  ],
  [
    4,
    "Vérification d'absence d'empêchement à renouveler",
    tous,
    courriel,
    "Absence d'empêchement",
    "<p>L'attestation de ?{nom} est échue le ?{date}.</p>",
  ],
  [
    5,
    'Confirmation des absences',
    parents,
    sms,
    'Absence de ?{nom}',
    '<p>?{nom} est attendu au service de garde. Répondez OUI pour confirmer son absence.</p>',
  ],
  [
    7,
    "Réception d'une réponse par SMS",
    usagers,
    courriel,
    'Réponse de ?{parent}',
    '<p>?{parent} a répondu : ?{reponse}</p>',
  ],
  [
    10,
    'Proposition de places',
    parents,
    sms,
    'Place disponible',
    '<p>Une place est disponible pour ?{nom} le ?{date}.</p>',
  ],
  [
    18,
    'Puce oubliée par un parent',
    parents,
    sms,
    'Puce oubliée',
    '<p>La puce de ?{nom} n’a pas été passée le ?{date}.</p>',
  ],
  [
    19,
    'Puce oubliée par une éducatrice',
    tous,
    courriel,
    'Puce oubliée',
    '<p>?{nom} n’a pas passé sa puce le ?{date}.</p>',
  ],
  [
    21,
    'Déclaration de santé positive',
    usagers,
    courriel,
    'Déclaration de ?{nom}',
    '<p>La déclaration de ?{nom} contient une réponse positive.</p>',
  ],
] as const;

/** Alerts that there are, and those that the client uses. */
export default demo(300_000, (d) => {
  for (const [id, description, type, send_type, sujet, message] of alertes) {
    const texts = { sujet, message, message2: message };
    const rappel = d.add('rappel', { id, description, type, send_type, ...texts });
    // The others are left to be added.
    if (id !== 4 && id !== 10) d.add('rappel_bc', usualSetting(rappel));
  }
  const direction = d.all('role_personne', { role_id: 1 })[0]?.personne_id;
  for (const rappel_id of [1, 2, 7]) {
    if (direction) d.add('rappel_personne', { rappel_id, personne_id: direction, key_value: 'PARAM' });
  }
});

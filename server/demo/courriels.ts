import { etat, typePersonne } from '#domain/entities/codes';
import { dossier, statutDestinataire } from '../communications/courriels.ts';
import { at, day, demo } from '../demo.ts';
import { workday } from './figures/jours.ts';

const modeles = [
  [
    'Fermeture imprévue',
    "Le service de garde doit fermer plus tôt aujourd'hui. Merci de venir chercher votre enfant dès que possible.",
  ],
  [
    'Rencontre de parents',
    'Vous êtes invités à la rencontre de parents, qui aura lieu à 18 h 30 dans la salle polyvalente.',
  ],
  [
    'Sortie de groupe',
    'Une sortie est prévue cette semaine. Prévoyez des vêtements adaptés à la température et une gourde.',
  ],
] as const;
const body = (text: string) => `<p>Bonjour {Prenom},</p><p>${text}</p><p>{Signature}</p>`;

/** A year of the mailbox, with what became of each e-mail. */
export default demo(470_000, (d) => {
  if (d.client === 'bureau') return;
  for (const [description, text] of modeles) d.add('email_modele', { description, modele: body(text) });
  const [writer] = d.all('personne', { personne_type_id: typePersonne.utilisateur });
  const parents = d
    .all('personne', { personne_type_id: typePersonne.parent, statut: etat.actif })
    .filter(({ usager }) => usager);
  const count = d.size === 'large' ? 5000 : 70;
  for (let i = 0; i < count; i++) {
    const [sujet, texte] = d.pick(modeles);
    const ago = (i * 330) / count;
    const statut = i % 17 === 3 ? dossier.brouillon : i % 17 === 7 ? dossier.corbeille : dossier.envoye;
    // The first one is planned.
    const date = at(i ? workday(d, -ago - 1) : day(3), d.pick(['08:05', '11:40', '15:20']));
    const email = d.add('email', {
      usager_id: writer!.id,
      repondre_a: writer!.usager,
      sujet,
      message: body(texte),
      date,
      statut,
    });
    const length = 1 + Math.floor(d.random() * 6);
    const recipients = new Set(Array.from({ length }, () => d.pick(parents)));
    for (const { id, nom, prenom, usager } of recipients) {
      const fate = d.random();
      const isRead = fate < 0.6;
      const isSent = i > 0 && statut === dossier.envoye;
      const isWrong = isSent && fate > 0.97;
      d.add('destinataire', {
        email_id: email.id,
        personne_id: id,
        nom: `${nom} ${prenom}`,
        courriel: usager,
        statut: !isSent
          ? statutDestinataire.enCours
          : isWrong
            ? statutDestinataire.erreur
            : isRead
              ? statutDestinataire.lu
              : statutDestinataire.envoye,
        date: isSent ? date : null,
        date_lecture: isSent && isRead ? at(date, '20:15') : null,
        erreur: isWrong ? 'La boîte de réception est pleine.' : null,
      });
    }
  }
});

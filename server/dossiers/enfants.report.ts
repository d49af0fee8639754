import { droit, typeDocument, typePersonne } from '#domain/entities/codes';
import type { Row } from '#domain/entities/index';
import { aEpipen } from '#domain/rules/allergies';
import { statutOf } from '#domain/rules/autorisations';
import { droitsDuContact, libelleLien } from '#domain/rules/liens';
import { nomPrenom } from '#domain/rules/noms';
import { phonenumber } from '#kit/fields/write';
import { check, refuse, sql } from '../api.ts';
import type { Db } from '../db.ts';
import { isTypeActive } from '../documents/documentsEnfant.ts';
import { acquaintance, recognition } from '../entity-service/sight.ts';
import { eventFor } from './droitsEvenements.ts';
import { plainText } from '../html.ts';
import { Paper } from '../paper/paper.ts';
import { groupesDuJour } from '../presences/groupesDuJour.ts';
import type { Asked, Rapport } from '../paper/rapports.ts';
import { day, now } from '../time.ts';

/** The chosen persons by name: those whom the caller may know. */
function chosen({ db, user, body }: Asked): Row<'personne'>[] {
  const ids = check(body, { EnfantIds: ['text'] }).EnfantIds.filter(acquaintance(db, user));
  if (!ids.length) refuse("Aucun dossier n'est sélectionné.");
  return db.all('personne', sql`id IN ${ids} ORDER BY sortable(nom), sortable(prenom)`);
}

/** Today's arrivals and departures, group by group. */
function presenceGroupe(db: Db): Paper {
  // In an evacuation somebody must know which of two lists is the newer one.
  const [date, heure] = now().split('T') as [string, string];
  const paper = new Paper().title('Sommaire des présences', `Le ${date} à ${heure.slice(0, 5)}`);
  const columns = ['Enfant', 'Arrivée', 'Départ', 'État'];
  const groupes = groupesDuJour(db);
  // A title alone looks like a failure.
  if (!groupes.length) paper.table(columns, []);
  const isOneSite = new Set(groupes.map(({ installation }) => installation)).size === 1;
  for (const { nom, installation, here, enfants } of groupes) {
    const site = isOneSite || !installation ? '' : `${installation} – `;
    // A group that fits on a page stays on one.
    paper
      .heading(`${site}${nom} (${here} sur ${enfants.length})`, Math.min(enfants.length + 2, 35) * 0.21)
      .table(columns, enfants);
  }
  return paper;
}

/** What may be given to a child: where parents authorise it online, that, and not the list of earlier years. */
export function medicamentsDe(db: Db, { id, date_depart }: Row<'personne'>) {
  const type = typeDocument.medicament;
  if (!isTypeActive(db, type))
    return db
      .all('medicament_personne', { personne_id: id })
      .map(({ medicament_id, note }) => [db.one('medicament', { id: medicament_id })?.description, note]);
  const documents = db.all('enfant_document', { personne_id: id, enfant_document_type_id: type });
  return db
    .all('enfant_document_autorisation_medicament', { enfant_document_id: documents.map((one) => one.id) })
    .filter((autorisation) => statutOf(autorisation, date_depart, day()) === 'Autorisée')
    .map(({ medicament_description, instructions, autorisation_fin: fin }) => [
      medicament_description,
      // The paper is read beyond that day.
      [instructions, fin && `Jusqu'au ${fin.slice(0, 10)}`].filter(Boolean).join('\n'),
    ]);
}

/** The files of the chosen children, one page each; those of employees are for others to read. */
function dossiers(asked: Asked): Paper {
  const { db } = asked;
  const paper = new Paper();
  const isOld = db.one('bc_switch', {})?.old_contact_system === 1;
  const enfants = chosen(asked).filter(({ personne_type_id }) => personne_type_id === typePersonne.enfant);
  if (!enfants.length) refuse("Aucun dossier n'est sélectionné.");
  for (const [i, enfant] of enfants.entries()) {
    if (i) paper.nextPage();
    const groupe = enfant.mf_id && db.one('milieu_familial', { id: enfant.mf_id })?.nom;
    const rue = [enfant.no_civique, enfant.adresse, enfant.apt && `apt ${enfant.apt}`];
    const ville = [enfant.ville, enfant.code_postal];
    const adresse = [rue, ville].map((parts) => parts.filter(Boolean).join(' '));
    const allergies = db
      .all('allergie_personne', { personne_id: enfant.id })
      .map((ligne) => [
        db.one('allergie', { id: ligne.allergie_id })?.description,
        aEpipen(ligne) ? 'Oui' : 'Non',
        ligne.note,
      ]);
    const medicaments = medicamentsDe(db, enfant);
    const contacts = db.all('personne_lien', { personne_id: enfant.id }).flatMap((lien) => {
      const contact = db.one('personne', { id: lien.personne_liee_id });
      if (!contact) return [];
      const phones = [
        ['Cellulaire', contact.telephone3],
        ['Maison', contact.telephone1],
        ['Travail', contact.telephone2],
        ['Autre', contact.telephone4],
      ].flatMap(([where, number]) => (number ? `${where} : ${phonenumber(number)}` : []));
      const droits = droitsDuContact(lien, contact, isOld);
      const rights = [droits.vientChercher && 'Peut venir chercher', droits.urgence && 'Urgence'];
      return [
        [nomPrenom(contact), libelleLien(lien.type), phones.join('\n'), rights.filter(Boolean).join('\n')],
      ];
    });
    paper
      .photo(db, enfant.id)
      .title(nomPrenom(enfant))
      .text(`Date de naissance : ${enfant.date_naissance?.slice(0, 10) ?? ''}`)
      .text(`Groupe : ${groupe || 'Aucun'}`)
      .text(`Numéro de dossier : ${enfant.import_key || 'Aucun'}`)
      .text(`Adresse : ${adresse.filter(Boolean).join(', ')}`);
    // What must be seen first; nobody should wonder whether it is missing.
    paper.heading('Allergies');
    if (allergies.length) paper.table(['Allergie', 'EpiPen', 'Note'], allergies, 10);
    else paper.text('Aucune allergie connue');
    if (medicaments.length) paper.heading('Médicaments').table(['Médicament', 'Note'], medicaments, 10);
    paper.heading('Contacts');
    if (contacts.length) paper.table(['Nom', 'Lien', 'Téléphones', 'Autorisations'], contacts, 10);
    else paper.text('Aucun contact');
  }
  return paper;
}

/** Names and photos, to cut out for badges. */
function photos(asked: Asked): Paper {
  const isKnown = recognition(asked.db, asked.user);
  const shown = chosen(asked).filter(({ id }) => isKnown(id!));
  const persons = shown.map((personne) => ({ id: personne.id, name: nomPrenom(personne) }));
  return new Paper().title('Photos').photos(asked.db, persons);
}

/** One event with what followed, for a file on paper. */
function evenement({ db, user, body }: Asked): Paper {
  const event = eventFor(db, user, check(body, { eventId: 'integer' }).eventId);
  const personne = db.one('personne', { id: event.personne_id });
  const installation = db.one('installation', { id: event.installation_id });
  const suivis = db.all('evenement_suivi', sql`evenement_id = ${event.id} ORDER BY date`);
  const paper = new Paper()
    .title(
      db.one('evenement_type', { id: event.evenement_type_id })?.titre ?? 'Événement',
      [personne && nomPrenom(personne), installation?.nom].filter(Boolean).join(' – '),
    )
    .text(`Date : ${moment(event.date)}`)
    .text(`Échéance : ${event.echeance?.slice(0, 10) ?? 'Aucune'}`)
    .heading(event.titre || 'Description')
    .text(plainText(event.description ?? ''));
  if (suivis.length) {
    paper.heading('Suivis').table(
      ['Date', 'Sujet', 'Statut'],
      suivis.map(({ date, titre, statut }) => [moment(date), titre, statut ? 'Complété' : 'En cours']),
    );
  }
  return paper;
}

const moment = (date: string | null) => date?.replace('T', ' ').slice(0, 16) ?? '';

export const rapportsEnfants: Readonly<Record<string, Rapport>> = {
  PresenceGroupe: {
    name: 'Sommaire des présences',
    roles: [droit.administration, droit.bureau],
    write: ({ db }) => presenceGroupe(db),
  },
  RapportEnfants: { name: 'Dossiers', roles: [droit.administration, droit.enfants], write: dossiers },
  Puces: { name: 'Photos', roles: [droit.administration, droit.enfants, droit.employes], write: photos },
  RapportEvenement: {
    name: 'Événement',
    roles: [droit.administration, droit.evenementsEnfants, droit.evenementsEmployes],
    write: evenement,
  },
};

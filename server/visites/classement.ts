import { etat, typePersonne } from '#domain/entities/codes';
import type { Row } from '#domain/entities/index';
import { now, refuse, type Call } from '../api.ts';
import type { Db } from '../db.ts';
import { fileName } from '../files/sendFile.ts';
import { rapportVisitePdf } from './rapportVisite.report.ts';

type Rapport = Row<'rapport_visite_resultat'>;

/** Who has ended her activity still receives the report of the last visit. */
const providerOf = (db: Db, mf_id: string) =>
  [etat.actif, etat.inactif, etat.archive]
    .map((statut) => db.one('personne', { mf_id, personne_type_id: typePersonne.employe, statut }))
    .find((one) => !!one);

/** A report that is sent again is for the provider who was visited, not for the one who has followed her. */
function filedFor(db: Db, { document_id, personne_id }: Rapport) {
  const document = document_id && db.one('documents', { id: document_id });
  // Without a provider, it was filed under its author.
  return document && document.personne_id !== personne_id
    ? db.one('personne', { id: document.personne_id })
    : undefined;
}

/** Draws the report anew, under the key that it had before; `send`: the provider receives it too. */
export function file(
  { db, user, outbox }: Pick<Call, 'db' | 'user' | 'outbox'>,
  rapport: Rapport,
  send: boolean,
): string {
  const { mf_id, rapport_description, date_rapport } = rapport;
  const provider = mf_id ? (filedFor(db, rapport) ?? providerOf(db, mf_id)) : undefined;
  const content = rapportVisitePdf(db, rapport.id!).toString('base64');
  const name = fileName(`${rapport_description ?? 'Rapport'} ${(date_rapport ?? '').slice(0, 10)}`);
  const { id } = db.save('documents', {
    ...(rapport.document_id && { id: rapport.document_id }),
    personne_id: provider?.id ?? rapport.personne_id,
    categorie_id: 2,
    type: 'PDF',
    file_name: name,
    description: rapport_description,
    date: now(),
    usager_id: user.personneId,
    mf_id: mf_id ?? '-1',
    file: content,
  });
  db.save('rapport_visite_resultat', { id: rapport.id, document_id: id });
  if (send) {
    if (!provider?.usager)
      return refuse("Cette RSG n'a pas d'adresse courriel. Enregistrez le rapport sans l'envoyer.");
    outbox.send('email', provider.usager, {
      subject: rapport_description,
      text: 'Bonjour, voici le rapport de la visite de votre service de garde.',
      attachments: [{ name: `${name}.pdf`, content }],
    });
  }
  return id!;
}

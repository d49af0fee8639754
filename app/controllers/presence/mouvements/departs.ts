import { nomPrenom, prenomNom } from '#domain/rules/noms';
import type { Datacontext } from '../../../services/datacontext.ts';
import type { Genre } from './mouvements.ts';

/** Who left with whom. */
export const departs: Genre = {
  title: 'Historique des départs',
  ecran: 'historyLeave',
  detail: 'Détails des départs',
  fait: "L'enfant a quitté avec",
  phrase: "L'enfant a quitté avec",
  empty: "Aucun départ n'a été enregistré cette semaine.",
  async load({ personne, personne_lien, presence_histo }: Datacontext, debut, fin) {
    const [lignes, contacts] = await Promise.all([
      presence_histo.getAllPresenceDepartPersonneWithRangeDate(debut, fin, true),
      personne.getPickupParent(debut, fin, true),
    ]);
    const noms = new Map(contacts.map((contact) => [contact.id, nomPrenom(contact)]));
    return lignes.map((depart) => {
      const { id, personne_id, mf_id, pickup_time: moment, note, personne_pickup_id: contact } = depart;
      const type = depart.personne_pickup_type_id;
      const qui = contact ? noms.get(contact) : depart.personne_autre;
      const lien = type !== null && personne_lien.getPersonneLienTypeAsString(type);
      return { id, personne_id, mf_id, moment, faits: [qui || '', lien || '', note || ''] };
    });
  },
  nomDe: prenomNom,
};

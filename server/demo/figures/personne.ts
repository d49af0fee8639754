import type { Row } from '#domain/entities/index';
import { clients } from '../../accounts/clients.ts';
import { day, type Demo } from '../../demo.ts';
import { address, mobile, type Sexe } from './names.ts';
import { portrait } from './portrait.ts';

type Given = Partial<Row<'personne'>> & { nom: string; prenom: string; sexe: Sexe; personne_type_id: number };

const frames = ['#FF3C7A9E', '#FFC8553D', '#FF5A8F5C', '#FFD9A441', '#FF7A5C99', '#FFB0476B'];

/** Adds a person with what every file holds; what is given wins. */
export function addPersonne(d: Demo, given: Given): string {
  const personne = d.add('personne', {
    statut: 208,
    bc_id: clients[d.client].id,
    ...address(d),
    telephone3: mobile(d),
    email_actif: 1,
    sms_actif: 1,
    couleur_photo: d.pick(frames),
    ...given,
  });
  return personne.id!;
}

export function addPhoto(
  d: Demo,
  personne_id: string,
  who: { sexe: Sexe; teint: number; adult: boolean },
): void {
  d.add('documents', {
    personne_id,
    categorie_id: 1,
    type: 'PNG',
    file: portrait(d, who).toString('base64'),
    file_name: 'photo.png',
    description: 'Photo',
    date: day(-30),
    bc_id: -1,
    mf_id: '-1',
  });
}

/** How somebody has arranged her screens: she is asked what to record, unless `chosen` says otherwise. */
export function addOptions(d: Demo, id: string, chosen: Partial<Row<'user_option'>> = {}): void {
  d.add('user_option', {
    id,
    presence_groupe_id: 'All',
    presence_type_affichage: 'photos',
    presence_affichage_nom: 'PRENOM_NOM',
    presence_absent_a_la_fin: 1,
    presence_cadre_couleur: 1,
    presence_click_simple: 0,
    depart_click_simple: 0,
    presence_deplacement: 1,
    presence_ask_service: 0,
    presence_show_personne_no_contract: 1,
    presence_dossier_puce: 0,
    presence_groupe_age: 0,
    presence_minute: 15,
    presence_debut_rounding: 0,
    presence_fin_rounding: 0,
    ...chosen,
  });
}

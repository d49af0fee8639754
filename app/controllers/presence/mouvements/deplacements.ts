import { shortNames } from '../../../common/names.ts';
import type { Datacontext } from '../../../services/datacontext.ts';
import type { Enfant, Genre } from './mouvements.ts';

/** Which child went to which group. */
export const deplacements: Genre = {
  title: 'Historique des déplacements',
  ecran: 'historyMove',
  detail: 'Détails des déplacements',
  fait: 'Groupe',
  phrase: 'Groupe\u00a0:',
  empty: "Aucun déplacement n'a été enregistré cette semaine.",
  async load({ milieu_familial, presence_histo }: Datacontext, debut, fin) {
    const lieux = await presence_histo.getPresenceLieuWithRangeDate(debut, fin);
    return lieux.map(({ id, personne_id, mf_id, debut: moment }) => {
      const groupe = mf_id && milieu_familial.getLocalById(mf_id)?.nom;
      return { id, personne_id, mf_id, moment, faits: [groupe || ''] };
    });
  },
  /** In the order that the user has chosen for names. */
  nomDe(enfant: Enfant, { user_option }: Datacontext) {
    const order = user_option.getLocal()?.presence_affichage_nom;
    return shortNames(enfant, order && order !== 'NOM_PRENOM' ? 'prenom' : 'nom').nomEntier;
  },
};

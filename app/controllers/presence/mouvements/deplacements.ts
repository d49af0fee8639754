import type { Entity } from '#domain/entities/index';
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
    const [lieux, groupes] = await Promise.all([
      presence_histo.getPresenceLieuWithRangeDate(debut, fin),
      // A group may have closed since. It doesn't join the others, which lists offer.
      milieu_familial.base.getFromSelect<Pick<Entity<'milieu_familial'>, 'id' | 'nom'>>({
        select: 'id,nom',
        parameters: { allStatus: true },
      }),
    ]);
    const noms = new Map(groupes.map(({ id, nom }) => [id, nom]));
    return lieux.map(({ id, personne_id, mf_id, debut: moment }) => {
      return { id, personne_id, mf_id, moment, faits: [noms.get(mf_id!) ?? ''] };
    });
  },
  /** In the order that the user has chosen for names. */
  nomDe(enfant: Enfant, { user_option }: Datacontext) {
    const order = user_option.getLocal()?.presence_affichage_nom;
    return shortNames(enfant, order && order !== 'NOM_PRENOM' ? 'prenom' : 'nom').nomEntier;
  },
};

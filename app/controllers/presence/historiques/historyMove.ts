/*
 * Shows the moves of children between groups during one week. `SemaineHistorique` keeps the week
 * and the filter and calls `load` here once its own data has arrived. `load` turns each placement
 * into a row with the child's name and the group's name, sorted by time, and the shared class
 * keeps those whose group it knows. The grid reads the finished rows and formats the moment of the
 * move as a date and a time.
 */
import { Component, inject } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { Avatar } from '../../../../kit/avatar/avatar.ts';
import { writeDate, writeDateTime } from '../../../../kit/fields/write.ts';
import { Grid } from '../../../../kit/grid/grid.ts';
import { GridCell } from '../../../../kit/grid/templates.ts';
import { getPersonneInitiales } from '../../../common/names.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { PageHeaderFilter } from '../../../services/filters/pageHeaderFilter.ts';
import { WeekFilter } from '../../../services/filters/weekFilter.ts';
import { GridExport } from '../../../services/gridExport.ts';
import { faceOf } from '../../../services/grids.ts';
import { type Enfant, type Ligne, SemaineHistorique } from './semaineHistorique.ts';

interface Deplacement extends Ligne {
  readonly enfant: Enfant | undefined;
  /**
   * Null leaves both the date and the time cell empty and puts the row first.
   */
  readonly debut: Date | null;
  readonly groupe: string;
}

const [large, small] = ['(min-width: 1025px)', '(max-width: 1024.98px)'];

/** Which child went to which group, week by week. */
@Component({
  selector: 'app-history-move',
  templateUrl: './historyMove.html',
  styleUrl: './historiques.scss',
  host: { class: 'list-page' },
  imports: [Avatar, Grid, GridCell, GridExport, MatButton, PageHeaderFilter, WeekFilter],
})
export class HistoryMove {
  private readonly datacontext = inject(Datacontext);
  protected readonly semaine: SemaineHistorique<Deplacement> = new SemaineHistorique<Deplacement>({
    title: 'Historique des déplacements',
    ecran: 'historyMove',
    // The arrow runs `load` later with this component as `this`, by which time `semaine`, which
    // `load` uses for names, is set.
    load: (debut, fin, enfants) => this.load(debut, fin, enfants),
  });
  protected readonly grille = this.datacontext.getGridOptions<Deplacement>({
    hideToolbar: true,
    excelFileName: 'Historique des déplacements',
    pdfFileName: 'Historique des déplacements',
    empty: "Aucun déplacement n'a été enregistré cette semaine.",
    columns: [
      {
        field: 'detail',
        title: 'Détails des déplacements',
        media: small,
        value: ({ nomcomplet }) => nomcomplet,
        exportable: false,
      },
      { field: 'nomcomplet', title: 'Nom', media: large },
      { field: 'groupe', title: 'Groupe', media: large },
      { field: 'date', title: 'Date', media: large, value: ({ debut }) => (debut ? writeDate(debut) : '') },
      {
        field: 'heure',
        title: 'Heure',
        media: large,
        // Keeps what follows the first eleven characters, so it depends on the fixed length of the
        // date part in `writeDateTime`.
        value: ({ debut }) => (debut ? writeDateTime(debut).slice(11) : ''),
      },
    ],
  });
  protected readonly writeDateTime = writeDateTime;

  protected faceOf({ enfant }: Deplacement) {
    // Without a child id there is nothing to look up, and the face is made from the child alone,
    // which may be undefined.
    const personne = enfant?.id ? this.datacontext.personne.base.getLocalById(enfant.id) : null;
    return { ...faceOf(personne ?? enfant, true), initials: getPersonneInitiales(enfant) };
  }

  private async load(
    debut: string,
    fin: string,
    enfants: ReadonlyMap<string | null, Enfant>,
  ): Promise<Deplacement[]> {
    const { milieu_familial, presence_histo } = this.datacontext;
    const lieux = await presence_histo.getPresenceLieuWithRangeDate(debut, fin);
    // The placement's own `debut` is renamed to `moment` because the parameter `debut` is the
    // Monday of the week, as text.
    return lieux
      .map(({ id, personne_id, mf_id, debut: moment }) => {
        const enfant = enfants.get(personne_id);
        // Empty for an unknown child, a placement without a group, or a group that the cache
        // doesn't hold.
        const groupe = (enfant && mf_id && milieu_familial.getLocalById(mf_id)?.nom) || '';
        // `nomDe` reads the user's name order from the cache; the shared class loads the user
        // options before it calls this method.
        return { id, enfant, mf_id, groupe, debut: moment, nomcomplet: this.semaine.nomDe(enfant) };
      })
      .sort(
        (a, b) =>
          (a.debut?.getTime() ?? 0) - (b.debut?.getTime() ?? 0) ||
          a.nomcomplet.localeCompare(b.nomcomplet, 'fr'),
      );
  }
}

/*
 * Shows one week's departures, with the person each child left with, in a grid that can be
 * exported. `SemaineHistorique` holds the week, the children and the filter, and calls back into
 * `load` here with Monday, Sunday and the children by id. `load` joins the departures with the
 * names of the pickup contacts and returns rows sorted by time, which the shared class then
 * narrows to the groups it knows. The columns only turn those rows into text.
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
import { faceOf } from '../../../services/grids.ts';
import { type Enfant, type Ligne, SemaineHistorique } from './semaineHistorique.ts';

interface Depart extends Ligne {
  /**
   * Undefined when the departure's person is not among the children that the shared class loaded.
   */
  readonly enfant: Enfant | undefined;
  readonly pickup_time: Date | null;
  readonly personnePickup: string;
  readonly personnePickupType: string;
  readonly note: string | null;
}

/**
 * At 1025px only the first query matches and at 1024px only the second, so the separate columns
 * and the combined cell don't apply together.
 */
const [large, small] = ['(min-width: 1025px)', '(max-width: 1024.98px)'];

/** Who left with whom, week by week. */
@Component({
  selector: 'app-history-leave',
  templateUrl: './historyLeave.html',
  styleUrl: './historiques.scss',
  host: { class: 'list-page' },
  imports: [Avatar, Grid, GridCell, MatButton, PageHeaderFilter, WeekFilter],
})
export class HistoryLeave {
  private readonly datacontext = inject(Datacontext);
  protected readonly semaine = new SemaineHistorique<Depart>({
    title: 'Historique des départs',
    ecran: 'historyLeave',
    load: (debut, fin, enfants) => this.load(debut, fin, enfants),
  });
  protected readonly grille = this.datacontext.getGridOptions<Depart>({
    hideSearch: true,
    excelFileName: 'Historique des départs',
    pdfFileName: 'Historique des départs',
    empty: "Aucun départ n'a été enregistré cette semaine.",
    columns: [
      {
        field: 'detail',
        title: 'Détails des départs',
        media: small,
        // The name has a column of its own, so this one stays out of exports.
        value: ({ nomcomplet }) => nomcomplet,
        exportable: false,
      },
      { field: 'nomcomplet', title: 'Nom', media: large },
      {
        field: 'personnePickup',
        title: "L'enfant a quitté avec",
        media: large,
        // Empty parts drop out before joining: a name, a type and a null note read "name, type",
        // with no trailing comma.
        value: ({ personnePickup, personnePickupType, note }) =>
          [personnePickup, personnePickupType, note].filter(Boolean).join(', '),
      },
      {
        field: 'date',
        title: 'Date',
        media: large,
        width: 120,
        value: ({ pickup_time }) => (pickup_time ? writeDate(pickup_time) : ''),
      },
      {
        field: 'heure',
        title: 'Heure',
        media: large,
        width: 120,
        // Drops the first eleven characters, which works as long as `writeDateTime` puts a
        // ten-character date and one separator before the time.
        value: ({ pickup_time }) => (pickup_time ? writeDateTime(pickup_time).slice(11) : ''),
      },
    ],
  });
  protected readonly writeDateTime = writeDateTime;

  /**
   * Prefers the cached person to the few fields loaded for the week. The inner call goes to the
   * imported function of the same name, not to this method.
   */
  protected faceOf({ enfant }: Depart) {
    const personne = enfant?.id ? this.datacontext.personne.base.getLocalById(enfant.id) : null;
    return { ...faceOf(personne ?? enfant, true), initials: getPersonneInitiales(enfant) };
  }

  private async load(
    debut: string,
    fin: string,
    enfants: ReadonlyMap<string | null, Enfant>,
  ): Promise<Depart[]> {
    const { personne, personne_lien, presence_histo } = this.datacontext;
    const [departs, contacts] = await Promise.all([
      presence_histo.getAllPresenceDepartPersonneWithRangeDate(debut, fin, true),
      personne.getPickupParent(debut, fin, true),
    ]);
    // Joining only the parts that exist avoids a stray space when a contact lacks a first or last
    // name.
    const noms = new Map(
      contacts.map(({ id, nom, prenom }) => [id, [nom, prenom].filter(Boolean).join(' ')]),
    );
    // A pickup id wins over the free text: if the id has no known contact, the name stays empty.
    // Rows without a time count as 0 and come first; equal times fall back to the name.
    return departs
      .map((depart) => {
        const enfant = enfants.get(depart.personne_id);
        const type = depart.personne_pickup_type_id;
        return {
          ...{
            id: depart.id,
            enfant,
            mf_id: depart.mf_id,
            pickup_time: depart.pickup_time,
            note: depart.note,
          },
          nomcomplet: enfant ? [enfant.prenom, enfant.nom].filter(Boolean).join(' ') : '',
          personnePickup:
            (depart.personne_pickup_id ? noms.get(depart.personne_pickup_id) : depart.personne_autre) ?? '',
          personnePickupType: (type !== null && personne_lien.getPersonneLienTypeAsString(type)) || '',
        };
      })
      .sort(
        (a, b) =>
          (a.pickup_time?.getTime() ?? 0) - (b.pickup_time?.getTime() ?? 0) ||
          a.nomcomplet.localeCompare(b.nomcomplet, 'fr'),
      );
  }
}

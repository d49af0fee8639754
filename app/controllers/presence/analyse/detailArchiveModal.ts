/*
 * Loads and shows one time slot across the dates of a compiled period, with the children present,
 * the educators required and those present. The caller supplies the `load` function, so the dialog
 * knows nothing of where the rows come from. The template goes from loading to either an error
 * with a retry button or the table, and closing gives back no result.
 */
import { Component, inject, resource } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { Dots } from '#kit/loading/dots';
import { media } from '#kit/media/media';
import { ModalFrame } from '../../../common/modal/frame.ts';
import { Modal } from '../../../common/modal/modal.ts';
import type { DateArchive } from './analyseService.ts';
import { comparer, ratios } from './tranches.ts';

interface Params {
  /** "07:15" */
  readonly heure: string;
  /**
   * Must be callable more than once: it runs when the dialog opens and again at each "Réessayer".
   */
  readonly load: () => Promise<readonly DateArchive[]>;
}

/** One slot on each date of the weeks that were compiled. */
@Component({
  selector: 'app-detail-archive-modal',
  template: `
    <app-modal [title]="modal.params.heure">
      @if (detail.error()) {
        <p class="warning-box" role="alert">Le détail n'a pas pu être chargé.</p>
        <button matButton="outlined" type="button" (click)="detail.reload()">Réessayer</button>
      } @else if (detail.isLoading()) {
        <app-dots />
      } @else {
        <table>
          <thead>
            <tr>
              <th scope="col">Date</th>
              <th scope="col">Présence</th>
              <th scope="col">{{ isPhone() ? 'Req.' : 'Éduc. requises' }}</th>
              <th scope="col">{{ isPhone() ? 'Éduc.' : 'Éduc. présentes' }}</th>
            </tr>
          </thead>
          <tbody>
            @for (jour of detail.value(); track jour.Date) {
              @let ratio = comparer(jour.EducatricePresenceBase, jour.Requise);
              <tr>
                <td>{{ jour.Date.slice(0, 10) }}</td>
                <td>{{ jour.Presence }}</td>
                <td>{{ jour.Requise }}</td>
                <td>
                  <span class="disque" [class]="ratio" [title]="ratios[ratio]">{{
                    jour.EducatricePresenceBase
                  }}</span>
                </td>
              </tr>
            }
          </tbody>
        </table>
      }
      <button modalActions matButton="outlined" type="button" (click)="modal.close()">Fermer</button>
    </app-modal>
  `,
  styleUrl: './detailArchiveModal.scss',
  imports: [Dots, MatButton, ModalFrame],
})
export class DetailArchiveModal {
  readonly modal = inject<Modal<Params, void>>(Modal);
  /**
   * The loader depends on no signal, so after the first load `reload()` is what runs it again. A
   * rejected promise ends up in `error()`, which the template asks before anything else; `value()`
   * is read once neither an error nor a load is in the way.
   */
  protected readonly detail = resource({ loader: () => this.modal.params.load() });
  protected readonly isPhone = media('(max-width: 575.98px)');
  /**
   * Takes the educators present first and those required second. Its result serves twice in the
   * template: as the CSS class of the disc and as the key into `ratios` for its tooltip.
   */
  protected readonly comparer = comparer;
  protected readonly ratios = ratios;
}

import { Component, inject, resource, signal } from '@angular/core';
import { Avatar } from '#kit/avatar/avatar';
import { SearchBox } from '#kit/fields/searchBox';
import { Dots } from '#kit/loading/dots';
import { media } from '#kit/media/media';
import { ModalFrame } from '../../common/modal/frame.ts';
import { Modal } from '../../common/modal/modal.ts';
import { faceOf } from '../grids.ts';
import { type FoundChild, PageHeaderFilterHelperNew } from './pageHeaderFilterHelperNew.ts';

/** Finds a child of any installation, year or group by what is known of it. */
@Component({
  selector: 'app-advanced-search',
  templateUrl: './advancedSearch.html',
  styleUrl: './advancedSearch.scss',
  imports: [Avatar, Dots, ModalFrame, SearchBox],
})
export class AdvancedSearch {
  private readonly helper = inject(PageHeaderFilterHelperNew);
  readonly modal = inject<Modal<{ readonly text: string }, FoundChild>>(Modal);

  protected readonly label = 'Recherche par enfant, parent, contact, courriel, no. dossier, no. puce';
  /** A phone would cut it in the box. */
  protected readonly hasRoom = media('(min-width: 600px)');
  /** What was typed here: the text with which the dialog opens searches nothing yet. */
  protected readonly term = signal('');
  protected readonly found = resource({
    params: () => this.term().trim() || undefined,
    loader: ({ params, abortSignal }) => this.helper.advSearch(params, abortSignal),
  });
  protected readonly faceOf = faceOf;
}

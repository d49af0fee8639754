import { Component, inject } from '@angular/core';
import { Icon } from '#kit/icons/icon';
import { Selection } from '../jour/selection.ts';

/** Schools: the groups in a row, or the letters and the search among all children. */
@Component({
  selector: 'app-alphabet',
  templateUrl: './alphabet.html',
  styleUrl: './alphabet.scss',
  imports: [Icon],
})
export class Alphabet {
  protected readonly selection = inject(Selection);
}

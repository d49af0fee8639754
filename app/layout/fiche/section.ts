import { NgComponentOutlet } from '@angular/common';
import { Component, type Type, input, resource } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { Dots } from '#kit/loading/dots';

export interface Section {
  readonly id: number;
  readonly description: string;
  readonly icon: string;
  readonly open: () => Promise<Type<unknown>>;
}

/** A section of the file; its code comes when it is first chosen. */
@Component({
  selector: 'app-section',
  template: `
    <h2>{{ section().description }}</h2>
    @if (part.error()) {
      <p role="alert">Cette section n'a pas pu être ouverte.</p>
      <button matButton="outlined" type="button" (click)="part.reload()">Réessayer</button>
    } @else if (part.value()) {
      <ng-container *ngComponentOutlet="part.value()!" />
    } @else {
      <app-dots />
    }
  `,
  styles: `
    :host {
      display: block;
    }
    h2 {
      margin: 0 0 12px;
      font: var(--mat-sys-title-large);
    }
  `,
  imports: [Dots, MatButton, NgComponentOutlet],
})
export class SectionFrame {
  readonly section = input.required<Section>();
  protected readonly part = resource({
    params: () => this.section(),
    loader: ({ params }) => params.open(),
  });
}

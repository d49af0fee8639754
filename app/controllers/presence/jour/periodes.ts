import { Component, inject } from '@angular/core';
import type { Entity } from '#domain/entities/index';
import { Modal } from '../../../common/modal/modal.ts';
import { heuresDe } from './periodesScolaires.ts';

interface Params {
  readonly services: readonly Entity<'service'>[];
  readonly current: Entity<'service'> | null;
}

/** Schools: for which period attendance is taken. There is always an answer. */
@Component({
  selector: 'app-periodes',
  template: `
    <h2 [id]="modal.titleId">Périodes</h2>
    <ul class="choices">
      @for (service of modal.params.services; track service) {
        <li>
          <button
            type="button"
            [attr.aria-current]="service === modal.params.current || null"
            (click)="modal.close(service)"
          >
            {{ service.description }}
            <span>{{ heuresDe(service) }}</span>
          </button>
        </li>
      }
    </ul>
  `,
  styles: `
    :host {
      display: block;
      padding: 16px 20px;
    }
    h2 {
      margin: 0 0 8px;
      font: var(--mat-sys-title-large);
    }
  `,
})
export class Periodes {
  readonly modal = inject<Modal<Params, Entity<'service'>>>(Modal);
  protected readonly heuresDe = heuresDe;
}

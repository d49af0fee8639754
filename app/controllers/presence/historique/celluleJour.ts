import { Component, computed, inject, input } from '@angular/core';
import { errorCode, type JourSemaine } from '#domain/rules/semaineEnfant';
import { Icon } from '#kit/icons/icon';
import { badgeDe, PresenceHistoEnfantService } from './presenceHistoEnfantService.ts';
import { type Filtre, estActif } from './semaine.ts';

const texts: Readonly<Record<number, string>> = {
  [errorCode.plus10h]: 'Plus de 10h',
  [errorCode.apresFermeture]: 'Départ après la fermeture',
  [errorCode.nonPrevu]: "Non prévu selon l'entente",
};

/** One day of a child: the recorded code in its colours, the hours, and a sign where something is wrong. */
@Component({
  selector: 'app-cellule-jour',
  template: `
    @if (jour().code_histo) {
      <span class="code" [style.background]="badge().ground" [style.color]="badge().ink">{{
        badge().text
      }}</span>
      @if (avis()) {
        <app-icon name="fa-triangle-exclamation" [label]="avis()" [title]="avis()" />
      }
      <small>{{ jour().heures }}</small>
    }
  `,
  styles: `
    :host {
      display: grid;
      grid-template-columns: auto 1fr;
      align-items: center;
      gap: 2px 6px;
      min-height: 44px;
      padding: 4px;
      border-radius: 6px;
    }
    :host(.libre) {
      background: var(--mat-sys-surface-container);
    }
    :host(.efface) .code,
    :host(.efface) app-icon {
      opacity: 0.2;
    }
    .code {
      min-width: 28px;
      padding: 0 6px;
      /* Most are white: they too stand in a frame, above their hours. */
      border: 1px solid rgb(0 0 0 / 12%);
      border-radius: 6px;
      text-align: center;
      font-weight: 700;
    }
    app-icon {
      color: var(--app-warning);
    }
    small {
      grid-column: 1 / -1;
      white-space: nowrap;
      font: var(--mat-sys-body-small);
    }
  `,
  host: { '[class.libre]': '!jour().code', '[class.efface]': '!isActive()' },
  imports: [Icon],
})
export class CelluleJour {
  private readonly service = inject(PresenceHistoEnfantService);
  readonly jour = input.required<JourSemaine>();
  readonly filtre = input.required<Filtre>();

  protected readonly isActive = computed(() => estActif(this.jour(), this.filtre()));
  protected readonly badge = computed(() => {
    const { code_histo } = this.jour();
    return badgeDe(this.service.getHorairecode(code_histo) ?? null, code_histo);
  });
  protected readonly avis = computed(() =>
    this.jour()
      .errors.flatMap((error) => texts[error] ?? [])
      .join(', '),
  );
}

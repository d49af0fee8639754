import { Component, computed, input } from '@angular/core';
import { Icon } from '#kit/icons/icon';

/** Whether a link works; `panne`: it is there, but the other side does not answer to it. */
type Etat = 'actif' | 'panne' | 'inactif';
export const etatDe = (active: boolean, works = true): Etat =>
  active ? (works ? 'actif' : 'panne') : 'inactif';

const icones = {
  actif: 'fa-circle-check',
  panne: 'fa-circle-exclamation',
  inactif: 'fa-circle-minus',
} as const;
const noms = { actif: 'Actif', panne: 'Connexion refusée', inactif: 'Inactif' } as const;

/** A state to read: `<app-temoin [etat]="etatDe(isActive)" />`. */
@Component({
  selector: 'app-temoin',
  template: '<app-icon [name]="icone()" /> {{ noms[etat()] }}',
  styles: `
    :host {
      display: inline-flex;
      align-items: center;
      gap: 6px;
      white-space: nowrap;
      color: var(--app-quiet);
    }
    :host(.actif) {
      color: var(--app-success);
    }
    :host(.panne) {
      color: var(--app-danger);
    }
    app-icon {
      font-size: 1.1rem;
    }
  `,
  host: { '[class]': 'etat()' },
  imports: [Icon],
})
export class Temoin {
  readonly etat = input.required<Etat>();
  protected readonly noms = noms;
  protected readonly icone = computed(() => icones[this.etat()]);
}

/** One outside service: its presentation, then, marked `boutons`, what can be done about the link. */
@Component({
  selector: 'app-carte-integration',
  template: `
    <header>
      <span class="logo"><app-icon [name]="icone()" /></span>
      <h2>{{ titre() }}</h2>
      @if (etat(); as etat) {
        <app-temoin [etat]="etat" />
      }
    </header>
    <div class="texte"><ng-content /></div>
    <footer><ng-content select="[boutons]" /></footer>
  `,
  styleUrl: './carte.scss',
  imports: [Icon, Temoin],
})
export class CarteIntegration {
  readonly titre = input.required<string>();
  readonly icone = input.required<string>();
  /** None where the card says it otherwise. */
  readonly etat = input<Etat>();
}

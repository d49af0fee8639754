import { Component, computed, input } from '@angular/core';
import type { Occupation } from './semaine.ts';

/** The average number of children a day against the planned one, and the 80 % that the ministry asks for. */
@Component({
  selector: 'app-barre-occupation',
  template: `
    <h2>Taux de présence</h2>
    <span class="droite">Occupation</span>
    <div class="segments" role="img" [attr.aria-label]="resume()">
      <span class="legende">Moyenne de présence par jour</span>
      @for (n of segments(); track n) {
        <i [class.cible]="n <= occupation().cible" [class.plein]="n <= occupation().presence">
          @if (n === occupation().cible + 1) {
            <b>80%</b>
          }
          @if (isNumbered(n)) {
            <small>{{ n }}</small>
          }
        </i>
      }
    </div>
  `,
  styles: `
    :host {
      display: grid;
      grid-template-columns: 1fr auto 1fr;
      align-items: baseline;
      padding: 8px 12px 24px;
      border: 1px solid var(--app-line);
      border-radius: var(--app-radius);
      background: var(--mat-sys-surface);
    }
    h2 {
      grid-column: 2;
      margin: 0;
      font: var(--mat-sys-title-small);
    }
    .droite {
      justify-self: end;
      font: var(--mat-sys-label-medium);
    }
    .segments {
      position: relative;
      display: flex;
      grid-column: 1 / -1;
      height: 28px;
    }
    i {
      position: relative;
      flex: 1;
      background: #e9e9e9;
      font-style: normal;
    }
    i.cible {
      background: #d2e0be;
    }
    i.plein {
      background: #049ec2;
    }
    .legende {
      position: absolute;
      z-index: 1;
      inset: 4px auto auto 8px;
      overflow: hidden;
      max-width: calc(100% - 16px);
      padding: 0 6px;
      border-radius: 4px;
      background: rgb(0 70 90 / 85%);
      color: white;
      font: var(--mat-sys-label-medium);
      white-space: nowrap;
    }
    b {
      position: absolute;
      z-index: 1;
      inset: 6px auto auto 2px;
      font: var(--mat-sys-label-small);
    }
    small {
      position: absolute;
      inset: 30px 0 auto;
      text-align: center;
      font-size: 11px;
    }
    @media (max-width: 991.98px) {
      b {
        display: none;
      }
    }
  `,
})
export class BarreOccupation {
  readonly occupation = input.required<Occupation>();
  protected readonly segments = computed(() =>
    Array.from({ length: this.occupation().total + 1 }, (_, n) => n),
  );
  protected readonly resume = computed(() => {
    const { presence, total, cible } = this.occupation();
    return `Moyenne de ${presence} présences par jour sur ${total} prévues. Cible de 80 % : ${cible}.`;
  });

  protected isNumbered(n: number): boolean {
    const { total, presence, cible } = this.occupation();
    const own = [total, presence, cible];
    // Two numbers side by side would run into each other.
    return own.includes(n) || (n % 5 === 0 && !own.some((one) => Math.abs(one - n) === 1));
  }
}

import { Component, computed, input } from '@angular/core';
import type { UserAccount } from '../../../services/accounts.ts';

/** The account that an address opens; accounts don't tell capitals from small letters. */
export const compteDe = (
  comptes: readonly UserAccount[],
  adresse: string | null | undefined,
): UserAccount | undefined =>
  adresse ? comptes.find(({ email }) => email.toLowerCase() === adresse.toLowerCase()) : undefined;

type EtatCompte = 'Activé' | "En attente d'activation" | 'Non activé';

export function etatCompte(comptes: readonly UserAccount[], adresse: string): EtatCompte {
  const compte = compteDe(comptes, adresse);
  if (!compte) return 'Non activé';
  return compte.active ? 'Activé' : "En attente d'activation";
}

/** `<app-etat-compte [adresse]="personne.usager" [comptes]="comptes()" />`: whether the address can sign in. */
@Component({
  selector: 'app-etat-compte',
  template: `{{ etat() }}`,
  styles: `
    :host {
      display: inline-block;
      padding: 1px 8px;
      border-radius: 10px;
      background: #1f2524;
      color: #fff;
      font: var(--mat-sys-label-small);
      white-space: nowrap;
    }
    :host(.active) {
      background: var(--app-success);
    }
  `,
  host: { '[class.active]': "etat() === 'Activé'" },
})
export class EtatDuCompte {
  readonly adresse = input.required<string>();
  readonly comptes = input.required<readonly UserAccount[]>();
  protected readonly etat = computed(() => etatCompte(this.comptes(), this.adresse()));
}

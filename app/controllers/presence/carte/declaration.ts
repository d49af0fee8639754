import { Component, booleanAttribute, computed, inject, input } from '@angular/core';
import { Icon } from '#kit/icons/icon';
import { Common } from '../../../common/common.ts';
import { Declarations } from './declarations.ts';
import type { Personne } from '../jour/etat.ts';

const textes = { ok: 'remplie, rien à signaler', notok: 'remplie, à vérifier', vide: 'à remplir' };

/** Shows whether the person's health declaration is there. A tap opens it, or tells what it says. */
@Component({
  selector: 'app-declaration',
  templateUrl: './declaration.html',
  styleUrl: './declaration.scss',
  imports: [Icon],
})
export class DeclarationSante {
  private readonly declarations = inject(Declarations);
  private readonly isIOS = inject(Common).isIOS();
  readonly personne = input.required<Personne>();
  /** Among the buttons of a dialog, with its name. */
  readonly inDialog = input(false, { transform: booleanAttribute });

  protected readonly isShown = computed(
    () => this.declarations.isQuestionnaireActive() && !(this.inDialog() && this.isIOS),
  );
  protected readonly etat = computed(() => this.declarations.etat(this.personne()) ?? 'vide');
  protected readonly texte = computed(() => `Déclaration obligatoire : ${textes[this.etat()]}`);

  protected fill(): void {
    void this.declarations.fillQuestionnaire(this.personne());
  }
}

import { Component, computed, inject, signal } from '@angular/core';
import { MatIconButton } from '@angular/material/button';
import { etat } from '#domain/entities/codes';
import { ProblemsOf } from '#kit/entities/problemsOf';
import { ChoiceField } from '#kit/fields/choice';
import { Field } from '#kit/fields/field';
import { Icon } from '#kit/icons/icon';
import { Common } from '../../../common/common.ts';
import { type Controle, type ControleKind, ControlesService, jourOf } from '../controles/controlesService.ts';
import { ControleEditModal } from '../controles/controleEditModal.ts';
import { Rappel } from '../service/rappel.ts';
import { DossierEmploye } from './dossier.ts';
import { Puces } from './puces.ts';

/** Who an employee is, what she must renew, and her badges. */
@Component({
  selector: 'app-informations-employe',
  templateUrl: './informations.html',
  styleUrls: ['./champs.scss', './informations.scss'],
  imports: [ChoiceField, Field, Icon, MatIconButton, ProblemsOf, Puces, Rappel],
})
export class Informations {
  private readonly common = inject(Common);
  private readonly service = inject(ControlesService);
  protected readonly dossier = inject(DossierEmploye);
  protected readonly statuts = [
    { value: etat.actif, text: 'Actif' },
    { value: etat.inactif, text: 'Inactif' },
    { value: etat.archive, text: 'Archivé' },
  ];
  protected readonly canEdit = computed(
    () => this.dossier.droits().isAdmin || this.dossier.droits().isBureau,
  );
  protected readonly staysClosed = computed(() => this.dossier.isClosed() && !this.dossier.droits().isAdmin);
  protected readonly jourOf = jourOf;
  protected readonly controles = {
    secourismes: signal<Controle | null>(null),
    empechements: signal<Controle | null>(null),
  };
  protected readonly statut = computed(() =>
    this.service.getStatutDescription(this.controles.empechements()?.statutId),
  );

  constructor() {
    void this.load('secourismes');
    void this.load('empechements');
  }

  protected async edit(kind: ControleKind): Promise<void> {
    const controle = this.controles[kind]();
    if (controle && (await this.common.showUibModal(ControleEditModal, { kind, controle })))
      await this.load(kind);
  }

  private async load(kind: ControleKind): Promise<void> {
    this.controles[kind].set(await this.service.ofPerson(kind, this.dossier.id));
  }
}

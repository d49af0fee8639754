import { Component, inject } from '@angular/core';
import { MatButton, MatIconButton } from '@angular/material/button';
import type { Entity } from '#domain/entities/index';
import { follow, live } from '#kit/entities/live';
import { Field } from '#kit/fields/field';
import { Icon } from '#kit/icons/icon';
import { Common } from '../../../../common/common.ts';
import { Datacontext } from '../../../../services/datacontext.ts';
import { creerSemaine } from '../../service/ententes.ts';
import { ChargementFrame, charger } from '../chargement.ts';
import { Dossier } from '../dossier.ts';
import { EditContratModal, type ContratParams } from './editContratModal.ts';
import { periodeOf, semaineLibre, semainesEntente } from './semaines.ts';

type Contrat = Entity<'contrat'>;

/** When the child came, when she leaves, and the days on which she is expected. */
@Component({
  selector: 'app-frequentation',
  templateUrl: './section.html',
  styleUrl: './section.scss',
  imports: [ChargementFrame, Field, Icon, MatButton, MatIconButton],
})
export class Frequentation {
  private readonly common = inject(Common);
  private readonly datacontext = inject(Datacontext);
  protected readonly dossier = inject(Dossier);

  /** None outside school daycares. */
  private readonly periodes = live(() =>
    this.dossier.isSchool ? this.datacontext.service.base.getAllLocalSync() : null,
  );
  protected readonly contrats = live(() => {
    // Weeks name them.
    follow('milieu_familial');
    return this.datacontext.contrat
      .getContratsByPersonneIdLocal(this.dossier.id, 'date_debut desc')
      .map((contrat) => {
        const lignes = this.lignesOf(contrat);
        return {
          contrat,
          periode: periodeOf(contrat),
          semaines: semainesEntente(contrat, lignes, this.periodes()),
          libre: semaineLibre(contrat, lignes),
        };
      });
  });

  protected readonly chargement = charger(14, async () => {
    await Promise.all([
      this.datacontext.contrat.getAllContrat(this.dossier.id),
      this.dossier.isSchool && this.datacontext.service.getAll({ all: true }),
    ]);
    // Last year's class may be closed.
    const lieux = this.contrats().flatMap(({ contrat }) => [contrat, ...this.lignesOf(contrat)]);
    await this.datacontext.milieu_familial.getNamed(lieux.map(({ mf_id }) => mf_id));
  });

  protected add(): void {
    this.open({ section: 'contrat' });
  }

  protected edit(contrat: Contrat): void {
    this.open({ section: 'contrat', contrat, canDelete: this.contrats().length > 1 });
  }

  protected editSemaine(contrat: Contrat, semaine: number): void {
    this.open({ section: 'semaine', contrat, semaine, canDelete: true });
  }

  protected editJours(contrat: Contrat, semaine: number, service: number | null): void {
    this.open({ section: 'frequentation', contrat, semaine, service });
  }

  protected addSemaine(contrat: Contrat, semaine: number): void {
    creerSemaine(this.datacontext, contrat, semaine, this.dossier.isSchool);
  }

  private lignesOf({ id: contrat_id }: Contrat) {
    return this.datacontext.contrat.getAllContratDetailLocalSync({ predicate: { contrat_id } });
  }

  private open(params: Omit<ContratParams, 'aideListe' | 'enfantId' | 'isSchool'>): void {
    const { id: enfantId, isSchool } = this.dossier;
    const aideListe = this.dossier.aideListe();
    void this.common.showUibModal(EditContratModal, { ...params, aideListe, enfantId, isSchool });
  }
}

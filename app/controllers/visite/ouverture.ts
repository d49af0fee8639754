import { Injectable, inject } from '@angular/core';
import type { Entity } from '../../../domain/entities/index.ts';
import { Datacontext } from '../../services/datacontext.ts';
import { brouillons } from './brouillons.ts';
import { Dossier } from './dossier.ts';
import { Sauvegarde } from './sauvegarde.ts';

type Rapport = Entity<'rapport_visite_resultat'>;

/** Brings a report with its answers to the screens that show it. */
@Injectable()
export class Ouverture {
  private readonly datacontext = inject(Datacontext);
  private readonly mode = inject(Dossier).mode;
  private readonly sauvegarde = inject(Sauvegarde);

  /** The server's copy, where it can be had; what is not saved yet stays as it was entered. */
  async load(id: string, forceRemote: boolean): Promise<void> {
    const { rapport_visite } = this.datacontext;
    const [rapport, reponses] = await Promise.all([
      rapport_visite.getResultatById(id, {
        forceRemote: true,
        expands: 'rapport_visite_resultat_signature,rapport_visite.rapport_visite_detail',
      }),
      rapport_visite.getAllDetailResultat(id, { forceRemote: true }),
      rapport_visite.getAllChoix({ forceRemote }),
      rapport_visite.getAllReponse({ forceRemote }),
    ]);
    if (!rapport || rapport.signature) return;
    if (brouillons.restaurer(reponses, rapport_visite.getChangesOf(id))) {
      void this.sauvegarde.enregistrer(rapport, true);
    }
  }

  /** The list to which the report belongs; all reports when nobody knows it. */
  liste(rapport: Rapport | null): string {
    const id = this.mode.isInspection ? rapport?.installation_id : rapport?.mf_id;
    return id ? this.mode.liste(id) : this.mode.apercu;
  }
}

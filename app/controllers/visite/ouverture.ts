import { Injectable, inject, untracked } from '@angular/core';
import type { Entity } from '#domain/entities/index';
import { Datacontext } from '../../services/datacontext.ts';
import { Unsent } from '../../services/unsent/unsent.ts';
import { brouillons } from './brouillons.ts';
import { Dossier } from './dossier.ts';
import { Sauvegarde, gesteDe } from './sauvegarde.ts';

type Rapport = Entity<'rapport_visite_resultat'>;

/** Brings a report with its answers to the screens that show it. */
@Injectable()
export class Ouverture {
  private readonly datacontext = inject(Datacontext);
  private readonly dossier = inject(Dossier);
  private readonly mode = this.dossier.mode;
  private readonly sauvegarde = inject(Sauvegarde);
  private readonly unsent = inject(Unsent);

  /** The server's copy, where it can be had; what is not saved yet stays as it was entered. */
  async load(id: string, forceRemote: boolean): Promise<void> {
    const { database, rapport_visite } = this.datacontext;
    if (untracked(database.isOnline) && (await rapport_visite.isWaiting(id))) {
      // There the user sends them. Until then this report would look as if its answers were lost.
      return this.dossier.aller(this.mode.apercu);
    }
    // While answers are on their way, this device alone knows them; without a network nothing else can be read either.
    const isLeaving = untracked(this.sauvegarde.isSaving) && rapport_visite.getChangesOf(id).length > 0;
    if (isLeaving && !forceRemote) return;
    const known = rapport_visite.getAllLocalResultatDetail({ predicate: { rapport_visite_resultat_id: id } });
    const isKnown = !forceRemote && !!rapport_visite.getLocalResultatById(id) && known.length > 0;
    await this.dossier.rafraichir(isKnown, async (inBackground) => {
      const rapport = await this.lire(id, forceRemote, inBackground);
      if (rapport) void this.sauvegarde.enregistrer(rapport, true);
    });
  }

  /** Sends what was typed or signed just before the tablet went off, in reports that nobody has opened since. True: something has left. */
  async rattraper(): Promise<boolean> {
    let isSent = false;
    for (const id of brouillons.rapports()) {
      const rapport = await this.lire(id, false);
      if (rapport && (await this.sauvegarde.enregistrer(rapport))) isSent = true;
    }
    return isSent;
  }

  /** Loads a report, and brings back what an earlier page could not save of it. Gives the report when it must be saved. */
  private async lire(id: string, forceRemote: boolean, inBackground = false): Promise<Rapport | null> {
    const { rapport_visite } = this.datacontext;
    const [rapport, reponses] = await Promise.all([
      rapport_visite.getResultatById(id, {
        forceRemote: true,
        inBackground,
        expands: 'rapport_visite_resultat_signature,rapport_visite.rapport_visite_detail',
      }),
      rapport_visite.getAllDetailResultat(id, { forceRemote: true, inBackground }),
      rapport_visite.getAllChoix({ forceRemote, inBackground }),
      rapport_visite.getAllReponse({ forceRemote, inBackground }),
    ]);
    if (!rapport) return null;
    const { installation, milieu_familial, personne } = this.datacontext;
    await Promise.all([
      installation.getNamed([rapport.installation_id]),
      milieu_familial.getNamed([rapport.mf_id]),
      personne.getNamed([rapport.personne_id]),
    ]);
    const pending = rapport_visite.getChangesOf(id);
    const isAnswered = !rapport.signature && brouillons.restaurer(reponses, pending);
    // What an earlier page was sending brings its signatures by itself.
    const isOnItsWay = untracked(this.unsent.gestes).some((geste) => geste.startsWith(gesteDe(rapport)));
    const isSigned = !isOnItsWay && brouillons.resigner(rapport, pending, reponses);
    if (isSigned && rapport.signature2) rapport_visite.updateSignature(rapport);
    return isAnswered || isSigned ? rapport : null;
  }

  /** The list to which the report belongs; all reports when nobody knows it. */
  liste(rapport: Rapport | null): string {
    const id = this.mode.isInspection ? rapport?.installation_id : rapport?.mf_id;
    return id ? this.mode.liste(id) : this.mode.apercu;
  }
}

import { DestroyRef, Injectable, inject, untracked } from '@angular/core';
import { estFini } from '#domain/rules/arriveeDepart';
import { today } from '#kit/timing/house';
import { Common } from '../../../common/common.ts';
import { Progress } from '../../../layout/progress.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { HorsConnexionModal } from '../../../services/modal/horsConnexionModal.ts';
import { Security } from '../../../services/security.ts';
import { brouillons } from '../brouillons.ts';
import { Dossier } from '../dossier.ts';
import { Envoi } from '../envoi.ts';
import { Ouverture } from '../ouverture.ts';
import { GenererModal } from './genererModal.ts';

/** What waits when the agent is back at a connection: her changes first, then what she was typing when the tablet went off, then the PDFs of what she has signed. */
@Injectable()
export class Retour {
  private readonly common = inject(Common);
  private readonly datacontext = inject(Datacontext);
  private readonly envoi = inject(Envoi);
  private readonly mode = inject(Dossier).mode;
  private readonly ouverture = inject(Ouverture);
  private readonly owner = inject(DestroyRef);
  private readonly progress = inject(Progress);
  private readonly security = inject(Security);
  private isRunning = false;
  /** Reports that were signed on this device, whoever has begun them. */
  private signes: readonly unknown[] = [];

  /** After each load of the screen. */
  async start(reload: () => Promise<void>): Promise<void> {
    const { database } = this.datacontext;
    if (this.isRunning || !untracked(database.isOnline)) return;
    this.isRunning = true;
    let isDone = false;
    try {
      if (!(await this.security.hasInternetConnection(true)) || this.owner.destroyed) return;
      isDone = (await database.hasLocalChanges())
        ? await this.envoyer()
        : (await this.ouverture.rattraper()) || (await this.generer());
    } catch (error) {
      // It was told, and the changes still wait.
      console.error(error);
    } finally {
      this.isRunning = false;
    }
    if (isDone && !this.owner.destroyed) await reload();
  }

  /** Changes made without a connection wait on the device until the user says what becomes of them. */
  private async envoyer(): Promise<boolean> {
    const params = { title: 'Modifications hors-connexion', bouton: 'Mettre à jour', canWait: false };
    const choice = await this.common.showUibModal(HorsConnexionModal, params, { box: true });
    if (choice === 'save') {
      this.signes = await this.datacontext.rapport_visite.getSignedWaiting();
      await this.datacontext.saveLocalChangesToServer();
    } else if (choice === 'cancel') await this.progress.during(this.effacer());
    else if (choice === 'document') await this.progress.during(this.sauvegarder());
    return !!choice;
  }

  private async effacer(): Promise<void> {
    // In this order: the cache goes back to what the device keeps, which must be nothing by then.
    await this.datacontext.database.cancelLocalChanges();
    brouillons.effacer();
    await this.datacontext.rapport_visite.cancelLocal();
  }

  /** A copy for the support staff. The changes still wait, so that the question comes again. */
  private async sauvegarder(): Promise<void> {
    const { bureau_coord, milieu_familial } = this.datacontext;
    const bc_id = milieu_familial.getFirstLocal()?.bc_id ?? bureau_coord.getFirstLocal()?.id ?? -1;
    await this.datacontext.saveLocalChangesToDocument(bc_id, { id: this.security.getUserId() });
    await this.datacontext.save();
  }

  /** Reports that were signed without a connection have no PDF yet. */
  private async generer(): Promise<boolean> {
    const manquants = await this.manquants();
    if (!manquants.length || this.owner.destroyed) return false;
    const total = manquants.reduce((sum, { rebuild }) => sum + rebuild, 0);
    const answer = await this.common.showUibModal(
      GenererModal,
      { total, isInspection: this.mode.isInspection },
      { box: true },
    );
    if (!answer) return false;
    const requests = manquants.flatMap(({ demandes }) =>
      demandes.map((demande) => this.envoi.demander({ ...demande, send: answer.send })),
    );
    const outcomes = await this.progress.during(Promise.allSettled(requests), 'Génération des rapports');
    const failure = outcomes.find((outcome) => outcome.status === 'rejected');
    if (failure) await this.envoi.dire(failure.reason);
    // Otherwise the question would come back at once, for as long as the server refuses.
    return !failure;
  }

  /** The home daycares and installations where the user, or a colleague who has left, has signed reports without a PDF. */
  private async manquants() {
    const { personne, rapport_visite } = this.datacontext;
    const lignes = rapport_visite
      .getRapportListeLocal()
      .filter(
        ({ rebuild, mf_id, installation_id }) =>
          (rebuild ?? 0) > 0 && (this.mode.isInspection ? installation_id : mf_id),
      );
    const found = lignes.map(async ({ rebuild, mf_id, installation_id }) => {
      const id = String(this.mode.isInspection ? installation_id : mf_id);
      // The network may go again while she has begun something else.
      const rapports = await rapport_visite.getResultatListe(this.mode.proprietaire(id), {
        inBackground: true,
      });
      const missing = rapports.filter(({ signature, document_id }) => signature && !document_id);
      await personne.getNamed(missing.map(({ personne_id }) => personne_id));
      const own = missing.filter(
        ({ id, personne_id, personne: author }) =>
          personne_id === this.security.getUserId() ||
          this.signes.includes(id) ||
          (author && estFini(author, today())),
      );
      // The server knows all reports of a home daycare by its id; those of an installation are asked for one by one.
      const demandes = this.mode.isInspection
        ? own.map((rapport) => ({ rapportVisiteResultatId: rapport.id! }))
        : [{ mfId: id }];
      return own.length ? { rebuild: rebuild!, demandes } : [];
    });
    return (await Promise.all(found)).flat();
  }
}

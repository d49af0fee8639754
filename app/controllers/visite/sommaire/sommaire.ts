import { Component, computed, inject, untracked } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { parCategorie, sansSignature } from '#domain/rules/rapports';
import type { Entity } from '#domain/entities/index';
import { live } from '#kit/entities/live';
import { Icon } from '#kit/icons/icon';
import { html } from '#kit/markup/markup';
import { timeNow } from '#kit/timing/clock';
import { Common } from '../../../common/common.ts';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { Navigation, routeParams } from '../../../common/navigation.ts';
import { activate } from '../../../layout/activate.ts';
import { once } from '../../../layout/once.ts';
import { Progress } from '../../../layout/progress.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { SignaturePad } from '../../../services/pads/signaturePad.ts';
import { brouillons } from '../brouillons.ts';
import { Dossier } from '../dossier.ts';
import { Envoi } from '../envoi.ts';
import { Ouverture } from '../ouverture.ts';
import { Proprietaire } from '../proprietaire.ts';
import { Sauvegarde, nomProprietaire } from '../sauvegarde.ts';
import { dessinsDe, oublierDessins, texteDe } from './dessins.ts';

type Rapport = Entity<'rapport_visite_resultat'>;
type Reponse = Entity<'rapport_visite_resultat_detail'>;

/** All answers of a report: here it is signed and sent. */
@Component({
  selector: 'app-rapport-sommaire',
  templateUrl: './sommaire.html',
  styleUrls: ['../visite.scss', './sommaire.scss'],
  imports: [Icon, MatButton, Proprietaire],
  providers: [Dossier, Ouverture],
})
export class RapportSommaire {
  private readonly common = inject(Common);
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly datacontext = inject(Datacontext);
  private readonly dossier = inject(Dossier);
  private readonly envoi = inject(Envoi);
  private readonly navigation = inject(Navigation);
  private readonly ouverture = inject(Ouverture);
  private readonly progress = inject(Progress);
  private readonly sauvegarde = inject(Sauvegarde);
  private readonly id = routeParams()['id']!;

  protected readonly mode = this.dossier.mode;
  protected readonly rapport = live(() => this.datacontext.rapport_visite.getLocalResultatById(this.id));
  protected readonly nom = computed(() => this.dossier.nomDe(this.rapport()!));
  protected readonly categories = live(() =>
    parCategorie(
      this.datacontext.rapport_visite.getAllLocalResultatDetail({
        predicate: { rapport_visite_resultat_id: this.id },
      }),
    ),
  );

  protected readonly activation = activate({
    title: this.mode.titre,
    loadingTitle: 'Chargement du rapport',
    editMode: true,
    autosave: true,
    load: (forceRemote) => this.ouverture.load(this.id, forceRemote),
    save: () => this.enregistrer(untracked(this.rapport)!),
    cancel: () => this.dossier.annuler(),
    back: () => this.back(),
  });

  /** Completes the report with the signatures of both. */
  protected readonly signer = once(async () => {
    const rapport = untracked(this.rapport)!;
    const reponses = untracked(this.categories).flatMap((categorie) => categorie.reponses);
    const params = {
      signature: rapport,
      hidersg: this.mode.isInspection,
      ...dessinsDe(this.id, reponses),
    };
    const lues = reponses.map(texteDe);
    const isSigned = await this.common.showUibModal(SignaturePad, params, { forceFullscreen: true });
    if (isSigned) await this.relire();
    // A colleague may have gone on with the report: nobody has signed what was not on this screen.
    const changees = isSigned ? reponses.filter((reponse, i) => texteDe(reponse) !== lues[i]) : [];
    if (changees.length) Object.assign(rapport, { signature: null, signature2: null });
    else if (isSigned) {
      this.datacontext.rapport_visite.updateSignature(rapport);
      this.garder(rapport, reponses);
    }
    oublierDessins();
    if (changees.length) await this.direChangees(changees);
    else if (isSigned) await this.envoyer();
  });

  protected readonly completerSansSignature = once(async () => {
    const rapport = untracked(this.rapport)!;
    rapport.signature = sansSignature;
    this.garder(rapport);
    await this.envoyer();
  });

  /** Files the report's PDF, and sends it where the user wants it. */
  protected readonly envoyer = once(async () => {
    const rapport = untracked(this.rapport)!;
    // A signature whose save has failed leaves first: the server draws what it has.
    const saving = this.sauvegarde.avantDeContinuer(rapport);
    const { issue, arrival } = await this.progress.during(saving, 'Enregistrement du rapport');
    if (issue === 'refused') return;
    if (!untracked(this.datacontext.database.isOnline)) return this.direHorsConnexion();
    // On a slow line it may arrive while she reads that: then she goes on with the report.
    if (issue === 'underway' && !(await this.attendre(arrival))) return;
    if (this.mode.isInspection) return this.sendEmail(rapport, false);
    const answer = await this.confirmDialog.show({
      title: 'Rapport',
      message: html`Un courriel sera envoyé à <b>${nomProprietaire(rapport)}</b>.`,
      okLabel: 'Envoyer',
      otherLabel: 'Enregistrer sans envoyer',
    });
    await this.sendEmail(rapport, answer === 'ok');
  });

  /** Where there is no network, what was read is all that this device can know. */
  private async relire(): Promise<void> {
    // Answers that are still on their way have no keys yet: they would come twice.
    if (untracked(this.sauvegarde.isSaving)) return;
    const { rapport_visite } = this.datacontext;
    const reading = this.dossier.rafraichir(true, (inBackground) =>
      rapport_visite.getAllDetailResultat(this.id, { forceRemote: true, inBackground }),
    );
    await this.progress.during(reading, 'Enregistrement du rapport').catch(() => undefined);
  }

  private async direChangees(reponses: readonly Reponse[]): Promise<void> {
    await this.confirmDialog.show({
      title: 'Modifié entre-temps',
      message: html`Ces réponses ont changé pendant la lecture. Relisez-les, puis signez de nouveau.
        <ul>
          ${reponses.map(
            ({ detail_code, detail_description }) => html`<li>${detail_code} ${detail_description}</li>`,
          )}
        </ul>`,
    });
  }

  /** Complete from now on, whatever becomes of its save. */
  private garder(rapport: Rapport, signees?: readonly Reponse[]): void {
    rapport.date_visite ??= new Date(timeNow());
    brouillons.signer(rapport, signees);
  }

  private enregistrer(rapport: Rapport): Promise<boolean> {
    return this.progress.during(this.sauvegarde.enregistrer(rapport), 'Enregistrement du rapport');
  }

  private async direHorsConnexion(): Promise<void> {
    await this.confirmDialog.show({
      title: 'Envoi de courriel',
      message: this.mode.isInspection
        ? "Impossible d'effectuer la sauvegarde en mode hors-connexion. Vous pourrez sauvegarder automatiquement lors de votre prochain passage en mode Connecté."
        : "Impossible d'effectuer l'envoi du courriel en mode hors-connexion. Vous pourrez l'envoyer automatiquement lors de votre prochain passage en mode Connecté.",
      okLabel: 'Fermer',
    });
  }

  /** True when the report has arrived before she went on to something else. */
  private async attendre(arrival: Promise<string>): Promise<boolean> {
    const answer = await this.confirmDialog.show({
      title: 'Envoi du rapport',
      until: arrival,
      message:
        "Le serveur ne répond pas. Le rapport est gardé sur cet appareil et s'enregistrera dès le retour de la connexion : vous pourrez alors l'envoyer avec « Envoyer ».",
      okLabel: 'Fermer',
    });
    return answer !== 'ok' && (await arrival) === 'saved';
  }

  private async sendEmail(rapport: Rapport, send: boolean): Promise<void> {
    const title = send ? 'Envoi du courriel' : 'Enregistrement du rapport';
    try {
      const demande = this.envoi.demander({ rapportVisiteResultatId: rapport.id!, send });
      const document_id = await this.progress.during(demande, title);
      if (document_id) rapport.document_id = document_id;
      await this.enregistrer(rapport);
    } catch (error) {
      await this.envoi.dire(error);
    }
  }

  /** A complete report is not filled in any more. */
  private back(): void {
    const rapport = untracked(this.rapport);
    const isInProgress = rapport && !rapport.signature;
    this.navigation.go(isInProgress ? this.mode.detail(this.id) : this.ouverture.liste(rapport));
  }
}

import { Component, computed, inject, signal, untracked } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MatTab, MatTabContent, MatTabGroup } from '@angular/material/tabs';
import { parCategorie } from '#domain/rules/rapports';
import { live } from '#kit/entities/live';
import { Icon } from '#kit/icons/icon';
import { Navigation, routeParams } from '../../../common/navigation.ts';
import { activate } from '../../../layout/activate.ts';
import { Progress } from '../../../layout/progress.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { Dossier } from '../dossier.ts';
import { Ouverture } from '../ouverture.ts';
import { Proprietaire } from '../proprietaire.ts';
import { Sauvegarde } from '../sauvegarde.ts';
import { Question } from './question.ts';

/** Fills in a report, one category at a time. */
@Component({
  selector: 'app-rapport-detail',
  templateUrl: './detail.html',
  styleUrls: ['../visite.scss', './detail.scss'],
  imports: [Icon, MatButton, MatTab, MatTabContent, MatTabGroup, Proprietaire, Question],
  providers: [Dossier, Ouverture],
})
export class RapportDetail {
  private readonly datacontext = inject(Datacontext);
  private readonly dossier = inject(Dossier);
  private readonly navigation = inject(Navigation);
  private readonly ouverture = inject(Ouverture);
  private readonly progress = inject(Progress);
  protected readonly sauvegarde = inject(Sauvegarde);
  private readonly id = routeParams()['id']!;

  protected readonly mode = this.dossier.mode;
  protected readonly isOnline = this.datacontext.database.isOnline;
  protected readonly rapport = live(() => this.datacontext.rapport_visite.getLocalResultatById(this.id));
  protected readonly nom = computed(() => this.dossier.nomDe(this.rapport()!));
  protected readonly categories = live(() =>
    parCategorie(
      this.datacontext.rapport_visite.getAllLocalResultatDetail({
        predicate: { rapport_visite_resultat_id: this.id },
      }),
    ),
  );
  protected readonly choisie = signal(0);

  protected readonly activation = activate({
    title: this.mode.titre,
    loadingTitle: 'Chargement du rapport',
    editMode: true,
    autosave: true,
    load: (forceRemote) => this.ouverture.load(this.id, forceRemote),
    save: () => this.enregistrer(),
    cancel: () => this.dossier.annuler(),
    back: () => this.navigation.go(this.ouverture.liste(untracked(this.rapport))),
  });

  protected readonly garder = () => this.enregistrer(true);

  private async enregistrer(inBackground = false): Promise<boolean> {
    const rapport = untracked(this.rapport);
    if (!rapport) return true;
    const isSaved = await this.sauvegarde.enregistrer(rapport, inBackground);
    // Signed by a colleague meanwhile: there is nothing to fill in any more.
    if (!isSaved && rapport.signature) this.activation.leave(this.mode.sommaire(this.id));
    return isSaved;
  }

  /** The summary opens once every answer is saved, or on its way. */
  protected async completer(): Promise<void> {
    // A number or a date that nobody understands: its answer would still be the old one.
    if (!this.datacontext.validate(['rapport_visite_resultat_detail'])) return;
    const rapport = untracked(this.rapport);
    const saving = rapport && this.sauvegarde.avantDeContinuer(rapport);
    const save = saving && (await this.progress.during(saving, 'Enregistrement'));
    // One that a colleague has signed meanwhile takes no more answers: there it can be read.
    if (save?.issue === 'refused' && !rapport?.signature) return;
    this.activation.leave(this.mode.sommaire(this.id));
  }
}

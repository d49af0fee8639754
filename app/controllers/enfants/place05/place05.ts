import { Component, ErrorHandler, inject, signal, viewChild } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { nomPrenom } from '#domain/rules/noms';
import { Grid } from '#kit/grid/grid';
import { Tools } from '#kit/grid/tools';
import { Icon } from '#kit/icons/icon';
import { Common } from '../../../common/common.ts';
import { config } from '../../../common/config.ts';
import { ConfirmDialog, type Question } from '../../../common/confirmDialog.ts';
import { Navigation } from '../../../common/navigation.ts';
import { activate } from '../../../layout/activate.ts';
import { Progress } from '../../../layout/progress.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { reasonOf } from '../../../services/networkRules.ts';
import { type EnfantAttente, Place05Service } from '../../../services/place05Service.ts';
import { Place05DetailModal } from './place05DetailModal.ts';
import { jourOf, numeroOf } from './textes.ts';

const media = '(min-width: 991px)';
const fileName = 'La Place 0-5 - Listes des enfants en attente';
const unanswered = "L'opération n'a pas été confirmée. Vérifiez la liste avant d'essayer de nouveau.";

/** Children who wait for a place on the provincial list, as last copied from there. */
@Component({
  selector: 'app-place05',
  templateUrl: './place05.html',
  styles: '@media (max-width: 599px) { .site { display: none; } }',
  host: { class: 'list-page' },
  imports: [Grid, Icon, MatButton, Tools],
})
export class Place05 {
  private readonly common = inject(Common);
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly datacontext = inject(Datacontext);
  private readonly errors = inject(ErrorHandler);
  private readonly navigation = inject(Navigation);
  private readonly progress = inject(Progress);
  private readonly service = inject(Place05Service);
  private readonly liste = viewChild<Grid<EnfantAttente>>(Grid);

  protected readonly children = signal<readonly EnfantAttente[]>([]);
  protected readonly selection = signal<readonly EnfantAttente[]>([]);
  /** The list could not be read: it is not empty. */
  protected readonly failed = signal(false);
  protected readonly inProgress = signal(false);
  protected readonly grille = this.datacontext.getGridOptions<EnfantAttente>({
    hideSearch: true,
    selectable: 'multiple',
    excelFileName: fileName,
    pdfFileName: fileName,
    sort: { field: 'inscription' },
    empty: 'Aucun enfant en attente. « Synchroniser La Place 0-5 » va chercher la liste.',
    columns: [
      { field: 'nomComplet', title: 'Nom', value: nomPrenom },
      {
        field: 'dateNaissance',
        title: 'Date naissance',
        width: 140,
        value: (one) => jourOf(one.dateNaissance),
      },
      { field: 'nirec_necsg', title: 'Nirec/Necsg', value: numeroOf, media },
      { field: 'installationSouhaite', title: 'Installation souhaitée', media },
      { field: 'inscription', title: "Date d'inscription", value: (one) => jourOf(one.inscription), media },
    ],
  });

  protected readonly activation = activate({
    title: 'La Place 0-5',
    autosave: true,
    showOfflineMode: false,
    editMode: true,
    load: () => this.load(),
    back: () => this.navigation.go('/enfants'),
  });

  protected open(enfant: EnfantAttente): void {
    const params = { id: enfant.id, title: nomPrenom(enfant) };
    void this.common.showUibModal(Place05DetailModal, params, {
      forceFullscreen: true,
      windowClass: 'place05-detail-modal',
    });
  }

  protected openPlace05WebSite(): void {
    this.common.openUrl(config.place05Url);
  }

  protected sync(): Promise<void> {
    const question = {
      title: 'Synchronisation des données',
      message:
        'Le nombre de synchronisations complètes est limité à neuf par jour. Voulez-vous synchroniser les données de La Place 0-5 ?',
      okLabel: 'Synchroniser',
    };
    return this.act(question, () => this.service.sync());
  }

  protected import(): Promise<void> {
    const question = {
      title: 'Ajouter dans Tolvanex',
      message:
        "En plus d'ajouter les enfants sélectionnés dans Tolvanex, cela va créer une entente de service vide avec l'installation sélectionnée dans Tolvanex. Voulez-vous effectuer cette action ?",
      okLabel: 'Ajouter',
    };
    return this.actOnChosen(
      'Vous devez sélectionner au moins un enfant à ajouter.',
      question,
      async (ids) => {
        const answer = await this.service.importChildren(ids);
        // The files stand already, whether this device can read them now or later.
        try {
          if (answer.ids?.length) await this.datacontext.enfant.getEnfantByIds(answer.ids);
        } catch (error) {
          this.errors.handleError(error);
        }
        return answer;
      },
    );
  }

  protected delete(): Promise<void> {
    const question = {
      title: 'Supprimer les enfants',
      message:
        'Cela supprimera les données temporaires synchronisées de La Place 0-5 et vous permettra de les synchroniser à nouveau. Êtes-vous sûr de vouloir supprimer les enfants sélectionnés ?',
      okLabel: 'Supprimer',
    };
    return this.actOnChosen(
      'Vous devez sélectionner au moins un enfant que vous voulez supprimer',
      question,
      async (ids) => {
        const answer = await this.service.deleteChildren(ids);
        return answer.valid === true ? undefined : answer;
      },
    );
  }

  /** Only ticked children that the columns' filters let through, in the order of the list. */
  private async actOnChosen(
    none: string,
    question: Question,
    work: (ids: readonly number[]) => Promise<{ readonly message: string } | undefined>,
  ): Promise<void> {
    const ticked = new Set(this.selection());
    const ids = (this.liste()?.ordered() ?? []).filter((row) => ticked.has(row)).map(({ id }) => id);
    if (ids.length) await this.act(question, () => work(ids));
    else await this.confirmDialog.show({ message: none, okLabel: 'OK' });
  }

  /** One action at a time: it is over once its answer was read, and then the list is loaded again. */
  private async act(
    question: Question,
    work: () => Promise<{ readonly message: string } | undefined>,
  ): Promise<void> {
    if (this.inProgress()) return;
    this.inProgress.set(true);
    try {
      if ((await this.confirmDialog.show({ ...question, cancelLabel: 'Annuler' })) !== 'ok') return;
      const answer = await this.progress
        .during(work(), question.title)
        .catch((error: unknown) => ({ message: reasonOf(error) ?? unanswered }));
      if (answer?.message) await this.confirmDialog.show({ message: answer.message, okLabel: 'OK' });
      await this.activation.reload();
    } catch (error) {
      this.errors.handleError(error);
      await this.activation.reload();
    } finally {
      this.inProgress.set(false);
    }
  }

  private async load(): Promise<void> {
    const children = await this.service.getChildren();
    this.failed.set(!children);
    this.children.set(children || []);
    this.selection.set([]);
  }
}

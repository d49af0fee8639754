import { Component, computed, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MatButtonToggle, MatButtonToggleGroup } from '@angular/material/button-toggle';
import { typeSondage } from '#domain/entities/codes';
import type { Entity } from '#domain/entities/index';
import { estTermine } from '#domain/rules/sondages';
import { live } from '#kit/entities/live';
import { Grid } from '#kit/grid/grid';
import { GridCell } from '#kit/grid/templates';
import { Tools } from '#kit/grid/tools';
import { Icon } from '#kit/icons/icon';
import { Dots } from '#kit/loading/dots';
import { media } from '#kit/media/media';
import { today } from '#kit/timing/house';
import { Common } from '../../../../common/common.ts';
import { ConfirmDialog } from '../../../../common/confirmDialog.ts';
import { ModalFrame } from '../../../../common/modal/frame.ts';
import { Modal } from '../../../../common/modal/modal.ts';
import { once } from '../../../../layout/once.ts';
import { Datacontext } from '../../../../services/datacontext.ts';
import { tellFailure } from '../../../../services/failure.ts';
import { NetworkManager } from '../../../../services/networkManager.ts';
import { HoraireEnfantService, type TypeSondage } from '../horaireEnfantService.ts';
import { HoraireSondageCompleteModal } from './horaireSondageCompleteModal.ts';
import { HoraireSondageEditModal } from './horaireSondageEditModal.ts';
import { type Sondage, jour, libelleStatut } from './textes.ts';

/** The surveys by which parents tell when their children come: on their portal, or by SMS. */
@Component({
  selector: 'app-horaire-sondage-modal',
  templateUrl: './horaireSondageModal.html',
  styleUrl: './horaireSondageModal.scss',
  imports: [Dots, Grid, GridCell, Icon, MatButton, MatButtonToggle, MatButtonToggleGroup, ModalFrame, Tools],
})
export class HoraireSondageModal {
  private readonly common = inject(Common);
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly datacontext = inject(Datacontext);
  private readonly networkManager = inject(NetworkManager);
  private readonly service = inject(HoraireEnfantService);
  readonly modal = inject<Modal<{ readonly periode: Entity<'horaire_periode'> | null }>>(Modal);

  protected readonly types = [
    { type: typeSondage.portail, text: 'PORTAIL PARENTS' },
    { type: typeSondage.sms, text: 'SMS' },
  ] as const;
  protected readonly type = signal<TypeSondage>(typeSondage.portail);
  protected readonly isPortail = computed(() => this.type() === typeSondage.portail);
  protected readonly sending = signal(false);
  protected readonly isWide = media('(min-width: 600px)');
  protected readonly jour = jour;
  protected readonly libelleStatut = libelleStatut;

  protected readonly estTermine = estTermine;
  protected readonly aujourdhui = today();

  /** Without the one that is being written. */
  protected readonly sondages = live(() =>
    this.service.getAllHoraireSondageSync().filter(({ id, type }) => id! > 0 && type === this.type()),
  );
  protected readonly grille = computed(() => {
    const isPortail = this.isPortail();
    const action = { width: 124, media: '(min-width: 600px)', exportable: false, sortable: false } as const;
    /** In the exported file alone. */
    const only = { hidden: true, exportable: true };
    const exported = (field: keyof Sondage & string, title: string) => ({ field, title, ...only });
    return this.datacontext.getGridOptions<Sondage>({
      hideSearch: true,
      hidePdf: true,
      excelFileName: `Liste des sondages ${isPortail ? 'Portail parents' : 'SMS'}`,
      sort: { field: 'dateDebut', desc: true },
      empty: 'Aucun sondage. Créez le premier avec « Ajouter ».',
      columns: [
        { field: 'sondage', title: 'Sondage', sortable: false, filterable: false, exportable: false },
        { ...action, field: 'envoi', title: isPortail ? 'Courriel' : 'SMS', filterable: false },
        ...(isPortail
          ? [{ ...action, field: 'reponses', title: 'Réponses', filterable: false as const }]
          : []),
        exported('description', 'Description'),
        exported('dateDebut', 'Début'),
        exported('dateFin', 'Fin'),
        ...(isPortail
          ? [
              exported('debut_inscription', 'Début inscription'),
              exported('fin_inscription', 'Fin inscription'),
            ]
          : []),
        { ...exported('statut', 'Statut'), value: libelleStatut },
      ],
    });
  });

  protected readonly add = once(async () => {
    const { periode } = this.modal.params;
    if (periode) await this.edit(null);
    else
      await this.confirmDialog.show(
        "Aucune période d'horaire ne couvre les jours affichés. Choisissez d'abord une autre semaine.",
      );
  });

  /** Without a survey: a new one. */
  protected async edit(sondage: Sondage | null): Promise<void> {
    await this.common.showUibModal(HoraireSondageEditModal, {
      sondage,
      type: this.type(),
      periodeId: this.modal.params.periode?.id ?? null,
      title: `Sondage (${this.isPortail() ? 'Portail parents' : 'SMS'})`,
    });
  }

  protected async showReponses(sondage: Sondage): Promise<void> {
    await this.common.showUibModal(HoraireSondageCompleteModal, sondage, { forceFullscreen: true });
  }

  /** The first message, or a reminder to those who have not answered. */
  protected async send({ id, statut, description }: Sondage): Promise<void> {
    if (this.sending()) return;
    const what = this.isPortail() ? 'courriel' : 'SMS';
    const how =
      statut === 0 ? (this.isPortail() ? 'un premier courriel' : 'un premier SMS') : `un rappel par ${what}`;
    const message = `Envoyer ${how} pour le sondage  "${description}" ?`;
    if (!(await this.confirmDialog.agrees(message, 'Envoyer'))) return;
    this.sending.set(true);
    try {
      const params = { horaireSondageId: id };
      await this.networkManager.ask('horaires/rappelSondage', { params, timeout: 120_000, once: true });
      await this.service.getAllHoraireSondage();
    } catch (error) {
      const isRefused = (error as { status?: number }).status === 400;
      const what = isRefused
        ? "Rien n'a été envoyé"
        : "L'envoi n'a pas été confirmé. Vérifiez le statut du sondage avant d'essayer de nouveau.";
      await tellFailure(this.confirmDialog, what, error);
    } finally {
      this.sending.set(false);
    }
  }
}

import { Injectable, inject, signal } from '@angular/core';
import { html } from '#kit/markup/markup';
import { Common } from '../../../common/common.ts';
import { config } from '../../../common/config.ts';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { Progress } from '../../../layout/progress.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { Security } from '../../../services/security.ts';
import { SynchroService } from '../../../services/synchroService.ts';
import { FtService } from '../service/ftService.ts';
import { jourDe } from '../service/temps.ts';
import { type Dossier, Gestion } from './gestion.ts';
import { type OptionsRapport, RapportFts } from './rapportFts.ts';

/** Employees whom the report names one by one; beyond that it takes all. */
const mostNamed = 30;

/** What a manager does with whole timesheets. Those that the filter shows are concerned, ticked or not. */
@Injectable()
export class Actions {
  private readonly common = inject(Common);
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly datacontext = inject(Datacontext);
  private readonly ftService = inject(FtService);
  private readonly gestion = inject(Gestion);
  private readonly progress = inject(Progress);
  private readonly security = inject(Security);
  private readonly synchroService = inject(SynchroService);

  private readonly optionsRapport = signal<OptionsRapport>({
    typeAffichage: 'Verticale',
    afficherFtApprouve: false,
    afficherSignature: false,
  });

  async approveAll(): Promise<void> {
    const message = 'Toutes les feuilles de temps présentement affichées seront approuvées.';
    if (!(await this.agrees(message, 'Approuver'))) return;
    const shown = new Set(this.shown());
    await this.post('approve_all_ft', [...shown]);
    const left = this.gestion
      .dossiers()
      .filter(({ id, stats }) => shown.has(id) && stats.hasFt && !stats.approuve);
    if (!left.length) return;
    const names = left.map(({ personne }) => personne.nomcomplet).join(', ');
    await this.confirmDialog.show({
      message: `Ces feuilles de temps restent à approuver, car des heures y sont incomplètes ou n'ont pas encore été soumises : ${names}.`,
      okLabel: 'OK',
    });
  }

  /** Gives a submitted timesheet back to its employee. */
  async unlockFt({ id }: Dossier): Promise<void> {
    const message =
      "La feuille de temps de l'employé sera déverrouillée et pourra être modifiée par l'employé. Vos approbations et/ou modifications effectuées seront supprimées.";
    if (await this.agrees(message, 'Déverrouiller')) await this.post('unlock_ft', [id]);
  }

  async cancelTransfert(): Promise<void> {
    const message =
      'Les feuilles de temps sélectionnées ne seront plus identifiées comme ayant été exportées. Vous pourrez effectuer une nouvelle exportation au besoin.';
    if (await this.agrees(message, 'OK')) await this.post('cancel_transfert_ft', this.shown());
  }

  /** Hands the approved timesheets to payroll, by the way that the client has. */
  async transfertAll(): Promise<void> {
    const { gestion } = this;
    if (!gestion.canExport()) {
      const message = html`Économisez du temps en téléchargeant le fichier compatible avec la paie de
      Desjardins. Pour en savoir plus sur l'intégration Employeur D, consultez l'URL suivante :
      ${config.employeurD.information}`;
      await this.confirmDialog.show({ message, okLabel: 'OK' });
      return;
    }
    const selection = this.shown();
    if (!selection.length) {
      await this.confirmDialog.show({ message: 'Aucun employé à exporter', okLabel: 'OK' });
      return;
    }
    const { start: selectedStart, end: selectedEnd } = gestion.periode();
    if (gestion.canExportEmployeurD()) {
      const days = { selectedStart: jourDe(selectedStart), selectedEnd: jourDe(selectedEnd) };
      await this.common.openShellModal('ExportEmployeurdModalComponent', { selection, ...days });
    } else {
      const message = 'Toutes les feuilles de temps présentement affichées seront exportées.';
      if (!(await this.agrees(message, 'Exporter'))) return;
      await this.synchroService.open({ type: 'TransfertFt', selection, selectedStart, selectedEnd });
    }
    await gestion.reload();
  }

  /** Asks how the report should look, downloads it and asks again; `ticked` are the ticked rows that the list shows. */
  async showRapportFtsOptions(ticked: readonly Dossier[]): Promise<void> {
    const isAll = ticked.length === this.gestion.affiches().length;
    if (!isAll && (!ticked.length || ticked.length > mostNamed)) {
      const message = ticked.length
        ? 'Veuillez sélectionner tous les employés ou un maximum de 30.'
        : 'Vous devez sélectionner au moins un employé.';
      await this.confirmDialog.show({ title: 'Avertissement', message, okLabel: 'OK' });
      return;
    }
    const employes = isAll ? ['all'] : ticked.map(({ id }) => id);
    for (;;) {
      const params = { count: ticked.length, options: this.optionsRapport };
      if (!(await this.common.showUibModal(RapportFts, params))) return;
      await this.progress.during(this.download(employes));
    }
  }

  private async download(EmployeId: readonly string[]): Promise<void> {
    const { typeAffichage, afficherFtApprouve, afficherSignature } = this.optionsRapport();
    const { start, end } = this.gestion.periode();
    const parameters = {
      TypeAffichage: typeAffichage,
      InstallationId: this.security.getInstallationId(),
      DateDebut: jourDe(start),
      DateFin: jourDe(end),
      EmployeId,
      IsAfficherFtApprouve: afficherFtApprouve,
      IsAfficherSignature: afficherSignature,
    };
    const url = config.getRapportFtDownload(this.security.getModule() ?? '', JSON.stringify(parameters));
    await this.datacontext.documents.openDownloadFile({ url });
  }

  private readonly shown = (): string[] => this.gestion.affiches().map(({ id }) => id);

  private async agrees(message: string, okLabel: string): Promise<boolean> {
    return (await this.confirmDialog.show({ message, okLabel, cancelLabel: 'Annuler' })) === 'ok';
  }

  /** The list then shows what the server has, also after a failure. */
  private async post(path: string, employes: readonly string[]): Promise<void> {
    const { start, end } = this.gestion.periode();
    const data = { paramDateDebut: jourDe(start), paramDateFin: jourDe(end), employes };
    try {
      await this.progress.during(this.ftService.post(path, data));
    } finally {
      await this.gestion.reload();
    }
  }
}

import { Injectable, inject, signal } from '@angular/core';
import { messageEnDouble } from '#domain/rules/feuilleTemps';
import { writeDate } from '#kit/fields/write';
import { html } from '#kit/markup/markup';
import { Common } from '../../../common/common.ts';
import { config } from '../../../common/config.ts';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { Progress } from '../../../layout/progress.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { orTell } from '../../../services/failure.ts';
import { Security } from '../../../services/security.ts';
import { SynchroService } from '../../../services/synchroService.ts';
import { FtService } from '../service/ftService.ts';
import { type Dossier, Gestion } from './gestion.ts';
import { type OptionsRapport, RapportFts } from './rapportFts.ts';

/** Employees whom a user ticks one by one for the report; beyond that she takes all that are shown. */
const mostNamed = 30;

interface Refus {
  readonly personneId: string;
  readonly raison: string;
}

interface Approbation {
  readonly refus?: readonly Refus[];
  /** Who has hours that overlap, on which days. */
  readonly enDouble?: readonly { readonly personneId: string; readonly jours: readonly string[] }[];
}

const concernees = ({ length }: readonly Dossier[]) => `Feuilles de temps concernées : ${length}`;

/** What a manager does with whole timesheets: those that the list shows, after its filter and its search, ticked or not. */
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

  /** Those of them that somebody has to approve. */
  waiting(shown: readonly Dossier[]): Dossier[] {
    return shown.filter(({ stats }) => stats.hasFt && !stats.approuve);
  }

  /** Only what was submitted can be approved: the others are said before, and those that were refused after it. */
  async approveAll(shown: readonly Dossier[]): Promise<void> {
    const waiting = this.waiting(shown);
    const question = 'Toutes les feuilles de temps présentement affichées seront approuvées.';
    const others =
      waiting.length < shown.length
        ? ` sur ${shown.length}. Les autres ne sont pas encore soumises, ou sont déjà approuvées.`
        : '.';
    if (!(await this.confirmDialog.agrees(`${question} ${concernees(waiting)}${others}`, 'Approuver')))
      return;
    const answer = await this.post<Approbation | null>('approve_all_ft', shown);
    const ids = new Set(waiting.map(({ id }) => id));
    const left = this.gestion.dossiers().filter(({ id, stats }) => ids.has(id) && !stats.approuve);
    const raisonDe = ({ id }: Dossier) =>
      answer?.refus?.find(({ personneId }) => personneId === id)?.raison ??
      "des heures n'ont pas encore été soumises.";
    const names = left.map((one) => html`<li><b>${one.personne.nomcomplet}</b> : ${raisonDe(one)}</li>`);
    const doubles = waiting.flatMap(({ id, personne }) => {
      const found = answer?.enDouble?.find(({ personneId }) => personneId === id);
      return found ? html`<li><b>${personne.nomcomplet}</b> : ${messageEnDouble(found.jours)}</li>` : [];
    });
    const message = html`Feuilles de temps approuvées : ${waiting.length - left.length}.
    ${
      left.length
        ? html`<br />Restent à approuver :
            <ul>
              ${names}
            </ul>`
        : ''
    }
    ${
      doubles.length
        ? html`<br />À vérifier :
            <ul>
              ${doubles}
            </ul>`
        : ''
    }`;
    await this.confirmDialog.show({ message, okLabel: 'OK' });
  }

  /** Gives a submitted timesheet back to its employee. */
  async unlockFt(dossier: Dossier): Promise<void> {
    const message =
      "La feuille de temps de l'employé sera déverrouillée et pourra être modifiée par l'employé. Vos approbations et/ou modifications effectuées seront supprimées.";
    if (await this.confirmDialog.agrees(message, 'Déverrouiller')) await this.post('unlock_ft', [dossier]);
  }

  async cancelTransfert(shown: readonly Dossier[]): Promise<void> {
    const question =
      'Les feuilles de temps sélectionnées ne seront plus identifiées comme ayant été exportées. Vous pourrez effectuer une nouvelle exportation au besoin.';
    if (await this.confirmDialog.agrees(`${question} ${concernees(shown)}.`, 'OK'))
      await this.post('cancel_transfert_ft', shown);
  }

  /** Hands the approved timesheets to payroll, by the way that the client has. */
  async transfertAll(shown: readonly Dossier[]): Promise<void> {
    const { gestion } = this;
    if (!gestion.canExport()) {
      const message = html`Économisez du temps en téléchargeant le fichier compatible avec la paie de
      Desjardins. Pour en savoir plus sur l'intégration Employeur D, consultez l'URL suivante :
      ${config.employeurD.information}`;
      await this.confirmDialog.show({ message, okLabel: 'OK' });
      return;
    }
    const selection = shown.map(({ id }) => id);
    if (!selection.length) {
      await this.confirmDialog.show({ message: 'Aucun employé à exporter', okLabel: 'OK' });
      return;
    }
    const { start: selectedStart, end: selectedEnd } = gestion.periode();
    if (gestion.canExportEmployeurD()) {
      const days = { selectedStart: writeDate(selectedStart), selectedEnd: writeDate(selectedEnd) };
      await this.common.openShellModal('ExportEmployeurdModalComponent', { selection, ...days });
    } else {
      const question = 'Toutes les feuilles de temps présentement affichées seront exportées.';
      if (!(await this.confirmDialog.agrees(`${question} ${concernees(shown)}.`, 'Exporter'))) return;
      await this.synchroService.open({ type: 'TransfertFt', selection, selectedStart, selectedEnd });
    }
    await gestion.reload();
  }

  /**
   * Asks how the report should look, downloads it and asks again; `ticked` are the ticked rows that the list shows, or
   * all.
   */
  async showRapportFtsOptions(ticked: readonly Dossier[]): Promise<void> {
    const { affiches, dossiers } = this.gestion;
    const isAll = [affiches(), dossiers()].some(({ length }) => ticked.length === length);
    if (!isAll && ticked.length > mostNamed) {
      const message = 'Veuillez sélectionner tous les employés ou un maximum de 30.';
      await this.confirmDialog.show({ title: 'Avertissement', message, okLabel: 'OK' });
      return;
    }
    // Behind a filter, "all" would print those too whom it hides.
    const employes = ticked.length === dossiers().length ? ['all'] : ticked.map(({ id }) => id);
    for (;;) {
      const params = { count: ticked.length, options: this.optionsRapport };
      if (!(await this.common.showUibModal(RapportFts, params))) return;
      const done = this.progress.during(this.download(employes));
      await orTell(this.confirmDialog, "Le rapport n'a pas pu être téléchargé", done);
    }
  }

  private download(EmployeId: readonly string[]): Promise<boolean> {
    const { typeAffichage, afficherFtApprouve, afficherSignature } = this.optionsRapport();
    const { start, end } = this.gestion.periode();
    const parameters = {
      TypeAffichage: typeAffichage,
      InstallationId: this.security.getInstallationId(),
      DateDebut: writeDate(start),
      DateFin: writeDate(end),
      EmployeId,
      IsAfficherFtApprouve: afficherFtApprouve,
      IsAfficherSignature: afficherSignature,
    };
    const url = config.getRapportFtDownload(this.security.getModule() ?? '', JSON.stringify(parameters));
    return this.datacontext.documents.openDownloadFile({ url });
  }

  /** The list then shows what the server has, also after a failure. */
  private async post<T>(path: string, dossiers: readonly Dossier[]): Promise<T> {
    const { start, end } = this.gestion.periode();
    const employes = dossiers.map(({ id }) => id);
    const data = { paramDateDebut: writeDate(start), paramDateFin: writeDate(end), employes };
    try {
      return await this.progress.during(this.ftService.post<T>(path, data));
    } finally {
      await this.gestion.reload();
    }
  }
}

import { Component, inject, linkedSignal, signal, viewChild } from '@angular/core';
import { MatButton, MatIconButton } from '@angular/material/button';
import type { Entity } from '#domain/entities/index';
import { de } from '#domain/rules/noms';
import { follow, live } from '#kit/entities/live';
import { writeDateTime } from '#kit/fields/write';
import { Grid, type GridPick } from '#kit/grid/grid';
import { GridCell } from '#kit/grid/templates';
import { Tools } from '#kit/grid/tools';
import { Icon } from '#kit/icons/icon';
import { html } from '#kit/markup/markup';
import { Common } from '../../../common/common.ts';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { Navigation, routeParams } from '../../../common/navigation.ts';
import { activate } from '../../../layout/activate.ts';
import { once } from '../../../layout/once.ts';
import { Progress } from '../../../layout/progress.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { LienPdf } from '../../../services/files/lienPdf.ts';
import { Security } from '../../../services/security.ts';
import { AjoutRapport } from '../ajout/ajout.ts';
import { ArchivedReportsModal } from '../archives/archivedReportsModal.ts';
import { Dossier } from '../dossier.ts';
import { Proprietaire } from '../proprietaire.ts';
import { Sauvegarde } from '../sauvegarde.ts';

type Modele = Entity<'rapport_visite'>;
type Rapport = Entity<'rapport_visite_resultat'>;

/** The reports of one home daycare or installation that are not archived. */
@Component({
  selector: 'app-rapport-liste',
  templateUrl: './liste.html',
  styleUrl: '../visite.scss',
  imports: [Grid, GridCell, Icon, LienPdf, MatButton, MatIconButton, Proprietaire, Tools],
  providers: [Dossier],
})
export class RapportListe {
  protected readonly de = de;
  private readonly common = inject(Common);
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly datacontext = inject(Datacontext);
  private readonly dossier = inject(Dossier);
  private readonly navigation = inject(Navigation);
  private readonly progress = inject(Progress);
  private readonly sauvegarde = inject(Sauvegarde);
  private readonly security = inject(Security);
  protected readonly id = routeParams()['id']!;

  protected readonly mode = this.dossier.mode;
  protected readonly isAdmin = signal(false);
  /** The server answers: PDFs and archives can be opened. */
  protected readonly isConnected = signal(false);
  protected readonly milieu = live(() =>
    this.mode.isInspection ? null : this.datacontext.milieu_familial.getLocalById(this.id),
  );
  protected readonly nom = live(() =>
    this.mode.isInspection
      ? this.datacontext.installation.nomDe(Number(this.id))
      : (this.milieu()?.nom ?? ''),
  );
  protected readonly rapports = live(() => {
    // The names of colleagues who have left come after the list.
    follow('personne');
    return this.datacontext.rapport_visite.getResultatListeLocal(this.mode.proprietaire(this.id));
  });

  private readonly modeles = live(() => this.datacontext.rapport_visite.getAllLocalSync());
  /** For the next report: the one that was chosen last, or the first. */
  private readonly modele = linkedSignal<readonly Modele[], Modele | undefined>({
    source: this.modeles,
    computation: (modeles, before) => modeles.find((modele) => modele === before?.value) ?? modeles[0],
  });

  protected readonly liste = viewChild<Grid<Rapport>>(Grid);
  protected readonly grille = this.datacontext.getGridOptions<Rapport>({
    excelFileName: this.mode.titre,
    pdfFileName: this.mode.titre,
    sort: { field: 'date_rapport', desc: true },
    columns: [
      {
        field: 'document_id',
        title: ' ',
        width: 56,
        sortable: false,
        filterable: false,
        exportable: false,
      },
      { field: 'rapport_description', title: this.mode.titre },
      {
        field: 'date_rapport',
        title: 'Date',
        width: 200,
        format: (date) => writeDateTime(date as Date),
        media: '(min-width: 768px)',
      },
      {
        field: 'personne.nomcomplet',
        title: 'Complété par',
        width: 240,
        media: '(min-width: 768px)',
      },
      { field: 'archived', title: '  ', width: 60, sortable: false, filterable: false, exportable: false },
    ],
  });

  protected readonly activation = activate({
    title: this.mode.titre,
    loadingTitle: 'Chargement des rapports',
    editMode: true,
    autosave: true,
    load: (forceRemote) => this.load(forceRemote),
    save: () => this.dossier.enregistrerTout(),
    cancel: () => this.dossier.annuler(),
    back: () => this.navigation.go(this.mode.apercu),
  });

  private async load(forceRemote: boolean): Promise<void> {
    const { installation, milieu_familial, personne, rapport_visite, role_personne } = this.datacontext;
    const proprietaire = this.mode.proprietaire(this.id);
    const isKnown = !forceRemote && rapport_visite.getResultatListeLocal(proprietaire).length > 0;
    await this.dossier.rafraichir(isKnown, (inBackground) =>
      Promise.all([
        role_personne.hasAdmin().then((isAdmin) => this.isAdmin.set(isAdmin)),
        this.mode.isInspection
          ? installation.getNamed([Number(this.id)])
          : milieu_familial.getNamed([this.id]),
        rapport_visite.refreshModeles(inBackground),
        rapport_visite
          .getResultatListe(proprietaire, { forceRemote: true, inBackground })
          .then((rapports) => personne.getNamed(rapports.map(({ personne_id }) => personne_id))),
      ]),
    );
    // Nobody waits for the answer: it only adds links.
    void this.security.hasInternetConnection(true).then((isConnected) => this.isConnected.set(isConnected));
  }

  /** The cells beside a report's name hold buttons of their own. */
  protected open({ row, field }: GridPick<Rapport>): void {
    if (field !== 'archived' && field !== 'document_id') void this.dossier.ouvrir(row);
  }

  protected date({ date_rapport }: Rapport): string {
    return date_rapport ? writeDateTime(date_rapport) : '';
  }

  protected async ajouter(): Promise<void> {
    const choix = await this.common.showUibModal(AjoutRapport, {
      modeles: this.modeles(),
      modele: this.modele,
      proprietaires: this.nom() ? [{ id: this.id, nom: this.nom(), isMine: true }] : [],
      isInspection: this.mode.isInspection,
      showMine: signal(false),
    });
    if (choix) await this.dossier.ajouter(choix);
  }

  protected async archiver(rapport: Rapport): Promise<void> {
    const answer = await this.confirmDialog.show({
      title: 'Archivage',
      message: html`Le rapport suivant sera archivé :
        <ul>
          <li>${this.nom()}</li>
          <li>${rapport.rapport_description}</li>
          <li>${this.date(rapport)}</li>
        </ul>
        Voulez-vous vraiment archiver ce rapport ?`,
      okLabel: 'Archiver',
      cancelLabel: 'Annuler',
    });
    if (answer !== 'ok') return;
    this.datacontext.rapport_visite.deleteResultat(rapport);
    // What was refused stays on the list.
    if (!(await this.sauvegarde.enregistrer(rapport))) rapport.archived = 0;
  }

  protected readonly archives = once(async () => {
    const modeles = this.datacontext.rapport_visite.getModelesArchives(this.mode.proprietaire(this.id));
    const rapportVisites = await this.progress.during(modeles, 'Chargement des archives');
    await this.common.showUibModal(
      ArchivedReportsModal,
      {
        rapportVisites,
        installationId: this.id,
        mfId: this.id,
        isInspection: this.mode.isInspection,
      },
      { forceFullscreen: true, windowClass: 'archived-reports-modal' },
    );
  });
}

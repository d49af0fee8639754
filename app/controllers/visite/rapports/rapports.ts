import { Component, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MatButtonToggle, MatButtonToggleGroup } from '@angular/material/button-toggle';
import { etat } from '#domain/entities/codes';
import type { Entity } from '#domain/entities/index';
import { follow, live } from '#kit/entities/live';
import { writeDateTime } from '#kit/fields/write';
import { Grid } from '#kit/grid/grid';
import { Tools } from '#kit/grid/tools';
import { EmptyIcon } from '#kit/icons/emptyIcon';
import { Icon } from '#kit/icons/icon';
import { Common } from '../../../common/common.ts';
import { events } from '../../../common/events.ts';
import { Navigation } from '../../../common/navigation.ts';
import { activate } from '../../../layout/activate.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { Security } from '../../../services/security.ts';
import { AjoutRapport, type Proprietaire } from '../ajout/ajout.ts';
import { Dossier } from '../dossier.ts';
import { Ouverture } from '../ouverture.ts';
import { Retour } from './retour.ts';

type Ligne = Entity<'C_rapport_visite_liste'>;
type Milieu = Entity<'milieu_familial'>;

/** Every home daycare or installation that has reports. */
@Component({
  selector: 'app-rapports',
  templateUrl: './rapports.html',
  styleUrl: '../visite.scss',
  imports: [EmptyIcon, Grid, Icon, MatButton, MatButtonToggle, MatButtonToggleGroup, Tools],
  providers: [Dossier, Ouverture, Retour],
})
export class Rapports {
  private readonly common = inject(Common);
  private readonly datacontext = inject(Datacontext);
  private readonly dossier = inject(Dossier);
  private readonly navigation = inject(Navigation);
  private readonly retour = inject(Retour);
  private readonly userId = inject(Security).getUserId();

  protected readonly mode = this.dossier.mode;
  protected readonly showMine = signal(!this.mode.isInspection);
  protected readonly toutes = live(() => {
    // The names of closed home daycares come after the list.
    follow('milieu_familial');
    return this.datacontext.rapport_visite
      .getRapportListeLocal()
      .filter(({ installation_id, milieu_familial }) =>
        this.mode.isInspection ? this.datacontext.installation.nomDe(installation_id) : milieu_familial,
      );
  });
  protected readonly lignes = live(() =>
    this.toutes().filter(({ milieu_familial }) => !this.showMine() || this.isMine(milieu_familial!)),
  );
  protected readonly grille = this.datacontext.getGridOptions<Ligne>({
    hideToolbar: true,
    sort: { field: 'date', desc: true },
    columns: [
      {
        field: 'nom',
        title: this.mode.isInspection ? 'Installation' : 'RSG',
        value: ({ milieu_familial, installation_id }) =>
          milieu_familial?.nom ?? this.datacontext.installation.nomDe(installation_id),
      },
      {
        field: 'date',
        title: this.mode.isInspection ? 'Dernière inspection' : 'Dernier rapport',
        format: (date) => writeDateTime(date as Date),
        media: '(min-width: 768px)',
        width: 200,
      },
      {
        field: 'compte',
        title: this.mode.isInspection ? 'Inspections' : 'Rapports',
        media: '(min-width: 768px)',
        width: 275,
      },
    ],
  });

  protected readonly activation = activate({
    title: this.mode.isInspection ? 'Inspections' : this.mode.titre,
    loadingTitle: 'Chargement des rapports',
    autosave: true,
    showOfflineMode: true,
    load: (forceRemote) => this.load(forceRemote),
    save: () => this.dossier.enregistrerTout(),
    cancel: () => this.dossier.annuler(),
  });

  constructor() {
    this.common.on(events.goOffline, () => this.navigation.go('/download_locally'));
  }

  private async load(forceRemote: boolean): Promise<void> {
    const { installation, milieu_familial, rapport_visite } = this.datacontext;
    const isKnown = !forceRemote && rapport_visite.getRapportListeLocal().length > 0;
    await this.dossier.rafraichir(isKnown, async (inBackground) => {
      const [lignes] = await Promise.all([
        rapport_visite.getRapportListe({ forceRemote: true, inBackground }),
        rapport_visite.refreshModeles(inBackground),
      ]);
      await Promise.all([
        milieu_familial.getNamed(lignes.map(({ mf_id }) => mf_id)),
        installation.getNamed(lignes.map(({ installation_id }) => installation_id)),
      ]);
    });
    // The list shows meanwhile.
    void this.retour.start(() => this.activation.reload(true));
  }

  protected open({ mf_id, installation_id }: Ligne): void {
    this.navigation.go(this.mode.liste(this.mode.isInspection ? installation_id : mf_id));
  }

  protected async ajouter(): Promise<void> {
    const modeles = this.datacontext.rapport_visite.getAllLocalSync();
    const choix = await this.common.showUibModal(AjoutRapport, {
      modeles,
      modele: signal(modeles.length === 1 ? modeles[0] : undefined),
      proprietaires: this.proprietaires(),
      isInspection: this.mode.isInspection,
      showMine: this.showMine,
    });
    if (choix) await this.dossier.ajouter(choix);
  }

  private proprietaires(): Proprietaire[] {
    const { installation, milieu_familial } = this.datacontext;
    const rows = this.mode.isInspection
      ? installation.getAllLocalSync({ predicate: { statut: etat.actif, type: 0 } })
      : milieu_familial.getActiveLocal();
    return rows.map((row) => ({
      id: String(row.id),
      nom: row.nom ?? '',
      isMine: 'agente_ped_id' in row && this.isMine(row),
    }));
  }

  private isMine({ agente_ped_id, agente_conf_id }: Milieu): boolean {
    return [agente_ped_id, agente_conf_id].includes(this.userId);
  }
}

import { Component, computed, inject, signal } from '@angular/core';
import { MatButton, MatIconButton } from '@angular/material/button';
import { readStored, writeStored } from '#bridge/storage';
import { ChoiceField } from '#kit/fields/choice';
import { Grid } from '#kit/grid/grid';
import { GridCell } from '#kit/grid/templates';
import { Tools } from '#kit/grid/tools';
import { Icon } from '#kit/icons/icon';
import { media } from '#kit/media/media';
import { houseTime } from '#kit/timing/house';
import { Common } from '../../../common/common.ts';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { activate } from '../../../layout/activate.ts';
import { once } from '../../../layout/once.ts';
import { Authorization } from '../../../services/authorization.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { ConnexionService, everyApplication } from './connexionService.ts';
import { IpClientDefaultModal } from './ipClientDefaultModal.ts';
import { IpClientModal } from './ipClientModal.ts';
import { type LigneConnexion, lignesConnexion, periodes, seuil } from './lignesConnexion.ts';

/** Who signs in from where; with advanced security, only from devices that were authorised. */
@Component({
  selector: 'app-connexion',
  templateUrl: './connexion.html',
  styleUrl: './connexion.scss',
  host: { class: 'list-page' },
  imports: [ChoiceField, Grid, GridCell, Icon, MatButton, MatIconButton, Tools],
})
export class Connexion {
  private readonly authorization = inject(Authorization);
  private readonly common = inject(Common);
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly datacontext = inject(Datacontext);
  private readonly service = inject(ConnexionService);

  private readonly isMedium = media('(min-width: 768px)');
  protected readonly application = signal<string | null>(null);
  protected readonly applications = computed(() =>
    this.service.cachedData.applications().map((value) => ({ value, text: value })),
  );
  protected readonly periode = signal<string | null>(periodes[0].label);
  protected readonly periodes = computed(() =>
    periodes.map(({ label, court }) => ({ value: label, text: this.isMedium() ? label : court })),
  );
  protected readonly isEnforced = this.service.cachedData.ipClientEnforced;

  protected readonly lignes = computed(() => {
    const { ipClient, ipClientEmail } = this.service.cachedData;
    const jours = periodes.find(({ label }) => label === this.periode())?.jours ?? null;
    const depuis = jours === null ? null : seuil(houseTime(), jours);
    return lignesConnexion(ipClientEmail(), ipClient(), this.application() ?? '', depuis);
  });
  protected readonly grille = computed(() => {
    const wide = '(min-width: 1000px)';
    return this.datacontext.getGridOptions<LigneConnexion>({
      empty: 'Aucune connexion dans cette période.',
      key: 'email',
      selectable: 'cell',
      excelFileName: 'Liste des connexions',
      pdfFileName: 'Liste des connexions',
      sort: { field: 'last_access_str', desc: true },
      rowHeight: this.isWide() ? undefined : () => (this.isEnforced() ? 168 : 112),
      columns: [
        { field: 'filter_text', title: 'Connexion', media: '(max-width: 999px)' },
        { field: 'email', title: 'Adresse courriel', media: wide },
        { field: 'last_access_str', title: 'Dernière activité le', media: wide },
        ...(this.isEnforced()
          ? [
              { field: 'device_count_allowed', title: 'Autorisation', media: wide, width: 125 },
              { field: 'device_count_blocked', title: 'Blocage', media: wide, width: 125 },
            ]
          : []),
        {
          field: 'emplacements',
          title: 'Emplacements',
          media: wide,
          width: 160,
          value: ({ ipClients }) => ipClients.length,
          exportable: false,
        },
      ],
    });
  });
  private readonly isWide = media('(min-width: 1000px)');

  protected readonly activation = activate({
    title: 'Connexions',
    autosave: true,
    showOfflineMode: false,
    allInstallation: true,
    load: () => this.load(),
  });

  protected async select(application: string | null): Promise<void> {
    if (!application) return;
    this.application.set(application);
    writeStored('connexionlist', application);
    await this.service.getIpClientEnforced(application);
  }

  protected readonly switchSecurity = once(async () => {
    const app = this.application();
    if (!app) return;
    const isOn = this.isEnforced();
    const answer = await this.confirmDialog.show(
      isOn
        ? {
            message: `La sécurité avancée est présentement activée pour ${app}. Souhaitez-vous la désactiver ?`,
            okLabel: 'Désactiver',
            cancelLabel: 'Annuler',
          }
        : {
            message: `La sécurité avancée est présentement désactivée pour ${app}. Souhaitez-vous l'activer ? Vous pouvez aussi choisir de l'activer dans toutes vos applications.`,
            otherLabel: 'Toutes les applications',
            okLabel: `Seulement ${app}`,
            cancelLabel: 'Annuler',
          },
    );
    if (answer === 'cancel') return;
    await this.service.updateIpClientEnforced(answer === 'other' ? everyApplication : app, !isOn);
    await this.service.getIpClientEnforced(app);
  });

  protected readonly showRequests = once(async () => {
    const app = this.application();
    const requests = app ? await this.service.getAllIpClientEmailDeviceCode(app) : [];
    if (!requests.length) {
      await this.confirmDialog.show("Aucune demande n'est en attente.");
      return;
    }
    await this.authorization.show(
      requests.map(({ device_id, code, email, emplacement }) => ({
        id: device_id,
        code,
        message: `Une tentative de connexion a été effectuée par ${email} depuis ${emplacement}`,
      })),
    );
    await this.activation.reload();
  });

  protected readonly openDefaults = once(async () => {
    const application = this.application()!;
    await this.common.showUibModal(IpClientDefaultModal, { application }, { forceFullscreen: true });
    await this.activation.reload();
  });

  protected readonly openPlaces = once(async ({ email, ipClients }: LigneConnexion) => {
    const ipClientEnforced = this.isEnforced();
    await this.common.showUibModal(IpClientModal, { ipClientEnforced, email, ipClients });
    await this.activation.reload();
  });

  private async load(): Promise<void> {
    const { service } = this;
    const [applications] = await Promise.all([
      service.getAllApplications(),
      service.getAllIpClient(),
      service.getAllIpClientEmail(),
    ]);
    const stored = readStored('connexionlist');
    await this.select(applications.find((name) => name === stored) ?? applications[0] ?? null);
  }
}

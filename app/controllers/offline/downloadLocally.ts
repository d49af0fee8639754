import { DatePipe, NgTemplateOutlet } from '@angular/common';
import { Component, computed, inject, signal, untracked } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MatButtonToggle, MatButtonToggleGroup } from '@angular/material/button-toggle';
import { MatCheckbox } from '@angular/material/checkbox';
import { roles } from '#domain/rules/roles';
import { live } from '#kit/entities/live';
import { Field } from '#kit/fields/field';
import { Icon } from '#kit/icons/icon';
import { today } from '#kit/timing/house';
import { Navigation } from '../../common/navigation.ts';
import { activate } from '../../layout/activate.ts';
import { Datacontext } from '../../services/datacontext.ts';
import { Security } from '../../services/security.ts';
import { isWithin, milieuxOf, sitesOf } from './selection.ts';

/** A line that can be taken along. */
interface Line {
  copy_local: boolean | null;
}

/** Chooses what goes along on the device, and starts the work without a connection. */
@Component({
  selector: 'app-download-locally',
  templateUrl: './downloadLocally.html',
  styleUrl: './downloadLocally.scss',
  imports: [
    DatePipe,
    Field,
    Icon,
    MatButton,
    MatButtonToggle,
    MatButtonToggleGroup,
    MatCheckbox,
    NgTemplateOutlet,
  ],
})
export class DownloadLocally {
  private readonly datacontext = inject(Datacontext);
  private readonly navigation = inject(Navigation);
  private readonly security = inject(Security);

  protected readonly isOnline = this.datacontext.database.isOnline;
  protected readonly canKeep = this.datacontext.database.isOfflineEnabled;
  /** A coordinating office takes home daycares along, a centre or a school its sites; others have nothing to choose. */
  protected readonly isOffice = this.security.isBC();
  protected readonly hasChoice = this.isOffice || this.security.isCPE() || this.security.isSchool();
  /** Her own home alone goes along, without a choice. */
  protected readonly isProvider = this.security.isProvider();
  protected readonly content = this.isProvider
    ? ['Présences']
    : this.isOffice && this.security.isUserInRole(roles.rapport_visite)
      ? ['Calendrier de visites', 'Règlements', 'Dossiers et rapports de visite des RSG sélectionnées']
      : ['Inspections', 'Présences'];
  protected readonly periods = [
    { text: "Aujourd'hui", days: 1 },
    { text: 'Demain', days: 2 },
    { text: '7 prochains jours', days: 7 },
  ];

  protected readonly step = signal<1 | 2>(1);
  protected readonly search = signal<string | null>('');
  protected readonly showMine = signal(true);
  private readonly agent = computed(() => (this.showMine() ? this.security.getUserId() : null));
  protected readonly milieux = live(() =>
    this.isOffice
      ? milieuxOf(this.datacontext.offline_param.milieux.getAllLocalSync(), this.search() ?? '', this.agent())
      : [],
  );
  protected readonly sites = live(() =>
    this.isOffice
      ? []
      : sitesOf(this.datacontext.offline_param.installations.getAllLocalSync(), this.search() ?? ''),
  );

  protected readonly activation = activate({
    title: 'Mode Hors-connexion',
    editMode: true,
    autosave: true,
    search: false,
    load: () => this.start(),
    back: () => this.navigation.back(),
  });

  /** Each time the choice begins anew, with the visits of the day. */
  private async start(): Promise<void> {
    if (!untracked(this.isOnline)) return;
    await this.datacontext.offline_param.get({ forceRemote: true });
    this.step.set(1);
    this.mark(this.lines(), false);
    this.mark(this.visits(1), true);
    // Nobody has chosen anything yet, and is told of nothing.
    if (this.datacontext.manager.hasChanges()) await this.datacontext.save({ inBackground: true });
  }

  protected precedent(): void {
    if (this.step() === 2) this.step.set(1);
    else this.navigation.back();
  }

  protected async toggle(line: Line): Promise<void> {
    line.copy_local = !line.copy_local;
    await this.datacontext.save();
  }

  /** Adds the visits of that many days to the choice. */
  protected async selectVisits(days: number): Promise<void> {
    this.mark(this.visits(days), true);
    await this.datacontext.save();
  }

  protected async selectNone(): Promise<void> {
    this.mark(this.lines(), false);
    await this.datacontext.save();
  }

  protected async goOffline(): Promise<void> {
    const sites = this.datacontext.offline_param.installations.getAllLocalSync();
    const taken = () => sites.filter(({ copy_local }) => copy_local).map((site) => site.installation_id!);
    // Who chooses nothing takes everything along, whatever a colleague chooses.
    if (!this.isOffice && !taken().length) this.mark(sites, true);
    const own = new Set(this.security.getInstallations().map(({ id }) => id));
    // Attendance is taken in one of her own: without any, there would be nobody.
    const open = sites.find((site) => site.installation_id === this.security.getInstallationId());
    if (open && taken().length && !taken().some((id) => own.has(id))) open.copy_local = true;
    await this.datacontext.goOffline(taken());
  }

  private lines(): Line[] {
    return [...this.milieux(), ...this.sites()];
  }

  private visits(days: number): Line[] {
    const now = today();
    return this.milieux().filter((line) => isWithin(line, days, now));
  }

  private mark(lines: readonly Line[], copy_local: boolean): void {
    for (const line of lines) line.copy_local = copy_local;
  }
}

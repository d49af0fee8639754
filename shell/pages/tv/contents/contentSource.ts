import { Component, DestroyRef, computed, effect, inject, input, signal } from '@angular/core';
import { MatButton, MatIconButton } from '@angular/material/button';
import { MatButtonToggle, MatButtonToggleGroup } from '@angular/material/button-toggle';
import { MatCheckbox } from '@angular/material/checkbox';
import { TranslatePipe } from '@ngx-translate/core';
import type { ShellPageName } from '#bridge/messages';
import { readStored, writeStored } from '#bridge/storage';
import { weekdays } from '#domain/rules/cycle';
import { onPull } from '#kit/page/pull';
import { live } from '#kit/entities/live';
import { ChoiceField } from '#kit/fields/choice';
import { writeDate } from '#kit/fields/write';
import { EmptyIcon } from '#kit/icons/emptyIcon';
import { Icon } from '#kit/icons/icon';
import { Dots } from '#kit/loading/dots';
import { today } from '#kit/timing/house';
import { AlertService } from '../../../core/alert.ts';
import { AppConfig } from '../../../core/config.ts';
import { ModalService } from '../../../core/modal.ts';
import { FrameService } from '../../menu/frameService.ts';
import { type Screen, type SourceDetail, byDescription, inOrder, isCurrent } from '../tvRules.ts';
import { TvService } from '../tvService.ts';
import { ZoneLook } from '../zoneLook.ts';
import { ContentSourceEditComponent, type Origin } from './contentSourceEdit.ts';
import { type Section, days, sections } from './sections.ts';

/** "@TVPhoto" shows the section "photo". */
export const sectionOf = (page: ShellPageName): Section => page.slice('@TV'.length).toLowerCase() as Section;

const allScreens = 0;

/** What the wall screens show, one section at a time. */
@Component({
  selector: 'app-content-source',
  imports: [
    ChoiceField,
    Dots,
    EmptyIcon,
    Icon,
    MatButton,
    MatButtonToggle,
    MatButtonToggleGroup,
    MatCheckbox,
    MatIconButton,
    TranslatePipe,
    ZoneLook,
  ],
  templateUrl: './contentSource.html',
  styleUrls: ['../tv.scss', './contentSource.scss'],
})
export class ContentSourceComponent {
  readonly section = input.required<Section>();

  private readonly alerts = inject(AlertService);
  private readonly page = inject(DestroyRef);
  private readonly config = inject(AppConfig);
  private readonly modals = inject(ModalService);
  protected readonly tv = inject(TvService);

  protected readonly texts = computed(() => sections[this.section()]);
  protected readonly source = live(() => {
    const { source } = this.texts();
    return source && this.tv.getSource(source);
  });
  protected readonly screens = live(() => this.tv.getAllScreenInCache().sort(byDescription));
  /** The choice outlives the page: every section opens with it. */
  private readonly chosen = signal(readStored('screen'));
  protected readonly selected = live(() => {
    const screens = this.tv.getAllScreenInCache();
    return this.chosen() === null ? screens[0] : screens.find(({ id }) => String(id) === this.chosen());
  });
  protected readonly screenId = computed(() => this.selected()?.id ?? allScreens);
  protected readonly offered = live(() => [
    { value: allScreens, text: this.tv.text('ALL_SCREENS') },
    ...this.screens().map(({ id, description, active }) => ({
      value: id!,
      text: (description ?? '') + (active ? '' : ` (${this.tv.text('INACTIVE')})`),
    })),
  ]);
  protected readonly shownScreens = live(() => {
    const selected = this.selected();
    return selected ? [selected] : this.screens();
  });

  protected readonly filter = signal<'CURRENT' | 'ARCHIVE' | 'DISPLAY'>('CURRENT');
  protected readonly details = live(() => {
    const [source, screen, filter] = [this.source(), this.selected(), this.filter()];
    if (!source || filter === 'DISPLAY') return [];
    const isShown = (detail: SourceDetail) =>
      !screen || detail.source_detail_screen.some(({ screen_id }) => screen_id === screen.id);
    return this.tv
      .getAllSourceDetailBySourceInCache(source)
      .filter((detail) => isShown(detail) && isCurrent(detail, today()) === (filter === 'CURRENT'));
  });
  protected readonly state = signal<'loading' | 'ready' | 'failed'>('loading');

  protected readonly adding = signal(false);

  protected readonly inOrder = inOrder;
  protected readonly jours = weekdays;
  protected readonly days = days;

  constructor() {
    const frame = inject(FrameService);
    effect(() => frame.setTitle(this.tv.text(this.texts().title)));
    void this.loadList();
    onPull(() => this.loadList());
  }

  protected async loadList(): Promise<void> {
    this.state.set('loading');
    try {
      await this.tv.prime();
      const first = this.selected();
      // It stays the one that shows, also when another is added.
      if (this.chosen() === null && first) this.selectScreen(first.id);
      this.state.set('ready');
      const returned = !this.page.destroyed && (await this.tv.giveBack());
      if (returned) void this.viewSourceDetail(returned, { isReturned: true });
    } catch {
      this.state.set('failed');
    }
  }

  protected selectScreen(id: number | null): void {
    writeStored('screen', String(id));
    this.chosen.set(String(id));
  }

  protected async addContent(): Promise<void> {
    const source = this.source();
    if (!source || this.adding()) return;
    this.adding.set(true);
    const detail = this.tv.createNewContent(source, this.shownScreens());
    if (await this.tv.commitOrUndo()) {
      // Its user has gone on meanwhile.
      if (this.page.destroyed) await this.remove(detail);
      else await this.viewSourceDetail(detail, { isNew: true });
    }
    this.adding.set(false);
  }

  /** A content that was left without anything to show goes. */
  protected async viewSourceDetail(detail: SourceDetail, origin: Origin = {}): Promise<void> {
    this.tv.edited = detail;
    const params = { id: detail.id, section: this.section(), ...origin };
    const isFilled = await this.modals.open<boolean>(ContentSourceEditComponent, params, 'fullscreen-modal');
    this.tv.edited = undefined;
    if (isFilled === false) await this.remove(detail);
  }

  protected async deleteSourceDetail(detail: SourceDetail): Promise<void> {
    if (!(await this.alerts.messageWithActionOKCancel(this.texts().deletion, '', 'DELETE'))) return;
    await this.remove(detail);
  }

  private async remove(detail: SourceDetail): Promise<void> {
    this.tv.deleteSourceDetail(detail);
    await this.tv.commitOrUndo();
  }

  protected async setScreen(screen: Screen, changes: Partial<Screen>): Promise<void> {
    Object.assign(screen, changes);
    await this.tv.commitOrUndo();
  }

  protected readonly saveLook = () => this.tv.commitOrUndo();

  protected async selectInstallations(screen: Screen): Promise<void> {
    const shown = screen.screen_installation.map(({ installation_id }) => installation_id);
    const items = this.tv
      .installations()
      .map(({ id, nom }) => ({ id, label: nom, checked: shown.includes(id) }));
    const chosen = await this.alerts.selectMultiple('INSTALLATION', items);
    if (!chosen) return;
    this.tv.setInstallations(screen, chosen.map(Number));
    await this.tv.commitOrUndo();
  }

  protected getSelectedInstallations(screen: Screen): string {
    const shown = screen.screen_installation.map(({ installation_id }) => installation_id);
    const names = this.tv.installations().flatMap(({ id, nom }) => (shown.includes(id) ? [nom] : []));
    return names.join(', ') || this.tv.text('NO_SELECTION');
  }

  protected getTvImage(id: number | null): string {
    return this.config.getPhotoScreen(id!, 'Thumbnail');
  }

  protected period({ date_debut, date_fin }: SourceDetail): string {
    const [from, to] = [date_debut && writeDate(date_debut), date_fin && writeDate(date_fin)];
    if (from && to) return `${from} ${this.tv.text('TO')} ${to}`;
    if (to) return `${this.tv.text('UNTIL')} ${to}`;
    return from ? `${this.tv.text('STARTING')} ${from}` : this.tv.text('N_D');
  }
}

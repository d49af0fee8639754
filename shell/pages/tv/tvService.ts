import { Injectable, inject, signal } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import type { Entity as Cached } from 'breeze-client';
import type { ShellPageName } from '#bridge/messages';
import type { Entity } from '#domain/entities/index';
import { markDeleted } from '#kit/entities/saves';
import { AlertService } from '../../core/alert.ts';
import { AppConfig } from '../../core/config.ts';
import { TvEntityManagerProvider, ZivEntityManagerProvider } from '../../core/entities/providers.ts';
import { UnitOfWork, reasonOf } from '../../core/entities/unitOfWork.ts';
import { HttpService } from '../../core/http.ts';
import { Unsaved } from '../../core/unsaved.ts';
import { FrameService } from '../menu/frameService.ts';
import { type Screen, type SourceDetail, inOrder, textsOf } from './tvRules.ts';

export type Source = Entity<'source'>;
type Week = Entity<'source_detail_calendrier'>;

export interface Installation {
  readonly id: number;
  readonly nom: string;
}

export interface City {
  readonly id: number | null;
  readonly nameFr: string | null;
}

/** Wall screens and what they show: one cache for all TV pages, and one set of changes. */
@Injectable({ providedIn: 'root' })
export class TvService {
  private readonly alerts = inject(AlertService);
  private readonly config = inject(AppConfig);
  private readonly frame = inject(FrameService);
  private readonly http = inject(HttpService);
  private readonly unit = new UnitOfWork(inject(TvEntityManagerProvider));
  private readonly translate = inject(TranslateService);
  private readonly unsaved = inject(Unsaved);

  private readonly screens = this.unit.createRepository('screen');
  private readonly templates = this.unit.createRepository('template');
  private readonly sources = this.unit.createRepository('source');
  private readonly details = this.unit.createRepository('source_detail');
  private readonly links = this.unit.createRepository('source_detail_screen');
  private readonly images = this.unit.createRepository('source_detail_image');
  private readonly weeks = this.unit.createRepository('source_detail_calendrier');
  private readonly shownInstallations = this.unit.createRepository('screen_installation');
  private readonly cities = new UnitOfWork(inject(ZivEntityManagerProvider)).createRepository(
    'weather_mm_current',
  );

  /** Those that a screen can show. */
  readonly installations = signal<readonly Installation[]>([]);
  /** Screens may show who is expected. */
  readonly departPrevu = signal(false);

  /** The TV page that is open, or was last. */
  private page?: ShellPageName;
  /** The content that is open there, to be written on. */
  edited?: SourceDetail;

  constructor() {
    // What is typed is saved on the way back.
    this.unsaved.written = () => {
      const { page, edited } = this;
      if (!page || !this.unit.hasChanges()) return undefined;
      const open = edited && { id: edited.id!, text: textsOf(edited).join('\n') };
      return { page, open, changes: this.unit.exportChanges() };
    };
    UnitOfWork.savedOrRejected.subscribe(() => this.unsaved.keepWhileHidden());
  }

  /**
   * Makes the changes again that their user could not save on this page. Gives the content on which she wrote, for her to
   * read it over; what was to be saved by itself leaves at once.
   */
  async giveBack(): Promise<SourceDetail | undefined> {
    const left = this.unsaved.giveBack(this.page);
    if (!left) return undefined;
    const { open, changes } = left;
    const detail = open && this.details.allInCache().find(({ id }) => id === open.id);
    if (open && !detail) {
      await this.alerts.messageConst(open.text, 'CONTENT_GONE');
      return undefined;
    }
    this.unit.importChanges(changes);
    if (!open) await this.commitOrUndo();
    return detail;
  }

  /** Every row that the TV pages need, whichever of them opens first. What is there already stays on show meanwhile. */
  async prime(): Promise<void> {
    this.page = this.frame.state().activePage ?? this.page;
    await this.ask('validateUser');
    await Promise.all([
      this.screens.all(),
      this.templates.all(),
      this.sources.all(),
      this.details.all(),
      this.links.all(),
      this.images.all(),
      this.weeks.all(),
      this.shownInstallations.all(),
      this.ask<Installation[]>('installations').then((rows) => this.installations.set(rows)),
      this.ask<boolean>('depart_prevu_active').then(
        (active) => this.departPrevu.set(!!active),
        () => undefined,
      ),
    ]);
  }

  /** As the server lists them; views that read it in `live` follow the cache. */
  getAllScreenInCache(): Screen[] {
    return this.screens.allInCache();
  }

  getAllTemplateInCache(): Entity<'template'>[] {
    return this.templates.allInCache();
  }

  getScreen(id: number): Screen | undefined {
    return this.screens.allInCache().find((screen) => screen.id === id);
  }

  getSource(description: string): Source | undefined {
    return this.sources.allInCache().find((source) => source.description === description);
  }

  /** The newest first. */
  getAllSourceDetailBySourceInCache({ id }: Source): SourceDetail[] {
    return this.details.whereInCache({ source_id: id }, 'date_debut desc');
  }

  /** With all that belongs to it: a colleague may have made it since the page was read. */
  async getSourceDetailById(id: number): Promise<SourceDetail | undefined> {
    const [[detail]] = await Promise.all([
      this.details.where({ id }),
      this.links.where({ source_detail_id: id }),
      this.weeks.where({ source_detail_id: id }),
      this.images.getWithParams({ parameters: { sourceDetailId: id } }),
    ]);
    return detail;
  }

  getAllCities(): Promise<City[]> {
    return this.cities.all('nameFr');
  }

  /** A content on these screens. */
  createNewContent({ id }: Source, screens: readonly Screen[]): SourceDetail {
    const looks = { text_color: '#FFF', background_color: '#000' };
    const detail = this.details.create({ source_id: id, periodicite: 1, ...looks });
    for (const screen of screens) this.createSourceDetailScreen(detail, screen);
    return detail;
  }

  createSourceDetailScreen(detail: SourceDetail, screen: Screen): void {
    this.links.create({ source_detail_id: detail.id, screen_id: screen.id });
  }

  removeSourceDetailScreen(detail: SourceDetail, { id }: Screen): void {
    detail.source_detail_screen.filter(({ screen_id }) => screen_id === id).forEach(remove);
  }

  createSourceDetailCalendrier(detail: SourceDetail): void {
    const weeks = detail.source_detail_calendrier;
    const semaine = weeks.length ? 1 + Math.max(1, ...weeks.map((week) => week.semaine ?? 0)) : 1;
    this.weeks.create({ source_detail_id: detail.id, semaine });
  }

  /** The weeks after it move up. */
  removeSourceDetailCalendrier(detail: SourceDetail, week: Week): void {
    remove(week);
    const left = detail.source_detail_calendrier.filter((other) => other !== week);
    for (const [i, other] of inOrder(left, 'semaine').entries()) other.semaine = i + 1;
  }

  /** Shows these installations on a screen, and no others. */
  setInstallations(screen: Screen, ids: readonly number[]): void {
    const shown = [...screen.screen_installation];
    shown.filter(({ installation_id }) => !ids.includes(installation_id!)).forEach(remove);
    const known = shown.map(({ installation_id }) => installation_id);
    for (const installation_id of ids)
      if (!known.includes(installation_id))
        this.shownInstallations.create({ screen_id: screen.id, installation_id });
  }

  deleteScreen(screen: Screen): void {
    [...screen.source_detail_screen].forEach(remove);
    remove(screen);
  }

  deleteSourceDetail(detail: SourceDetail): void {
    const { source_detail_screen, source_detail_image, source_detail_calendrier } = detail;
    [...source_detail_screen, ...source_detail_image, ...source_detail_calendrier].forEach(remove);
    remove(detail);
  }

  removeImage(image: Entity<'source_detail_image'>): void {
    remove(image);
  }

  /** False when the code is taken or unknown. */
  add(
    registerId: string,
    nom: string,
    emplacement: number | null,
    templateId: number | null,
  ): Promise<boolean> {
    return this.ask('add', { registerId, nom, emplacement: emplacement ?? '', templateId: templateId ?? '' });
  }

  /** Gives the settings of a screen to another device. */
  transfert({ register_id }: Screen, newRegisterId: string): Promise<boolean> {
    return this.ask('transfert', { oldRegisterId: register_id ?? '', newRegisterId });
  }

  /** Saves every change of the TV pages. When it fails, the user is told, and the changes stay. */
  commit(): Promise<boolean> {
    return this.unit.commitInProcess();
  }

  /** For what is saved at a tap: a change that can't be saved goes back. */
  async commitOrUndo(): Promise<boolean> {
    const isSaved = await this.commit();
    if (!isSaved) this.unit.rollback();
    return isSaved;
  }

  /** On the way out of an editor. True once it may close: all is saved, or the user gives up what can't be. */
  async leave(): Promise<boolean> {
    const written = this.unsaved.written();
    try {
      await this.unit.commit();
    } catch (error) {
      if (!this.unit.hasChanges()) return true; // the session has ended, and keeps them
      const choice = { message: reasonOf(error), ok: 'LEAVE_UNSAVED', cancel: 'KEEP_EDITING' };
      const isGivenUp = await this.alerts.messageWithAction(choice);
      const isOpen = !!this.edited || written?.page === this.frame.state().activePage;
      if (!isGivenUp && isOpen) return false;
      this.unit.rollback();
      // Its user has gone on meanwhile, and left the save to the background.
      if (!isGivenUp && written) this.unsaved.bringBack(written);
    }
    return true;
  }

  text(key: string): string {
    return String(this.translate.instant(key));
  }

  private ask<T>(name: string, params?: Record<string, string | number>): Promise<T> {
    return this.http.get<T>(`${this.config.hostName}api/tv/${name}`, { params });
  }
}

const remove = (row: object): void => markDeleted(row as Cached);

import { DIALOG_DATA, DialogRef } from '@angular/cdk/dialog';
import { Component, computed, inject, signal } from '@angular/core';
import { MatButton, MatIconButton } from '@angular/material/button';
import { TranslatePipe } from '@ngx-translate/core';
import type { Entity } from '#domain/entities/index';
import { weekdays } from '#domain/rules/cycle';
import { plusMonths } from '#domain/rules/cycle';
import { onPull } from '#kit/page/pull';
import { live } from '#kit/entities/live';
import { writeDate } from '#kit/fields/write';
import { Icon } from '#kit/icons/icon';
import { Dots } from '#kit/loading/dots';
import { today } from '#kit/timing/house';
import { AlertService } from '../../../core/alert.ts';
import { AppConfig } from '../../../core/config.ts';
import { ModalService } from '../../../core/modal.ts';
import { modals } from '../../../core/modals.ts';
import { ModalFrame } from '../../parts/modalFrame.ts';
import type { PictureOptions } from '../../pictures/pictureOptions.ts';
import {
  type End,
  type Screen,
  type SourceDetail,
  endFor,
  endOf,
  ends,
  inOrder,
  isFilled,
  swap,
} from '../tvRules.ts';
import { TvService } from '../tvService.ts';
import { DateTimePickerComponent } from './dayPicker.ts';
import { OrderButtons } from './orderButtons.ts';
import { type Section, days, sections } from './sections.ts';

type Image = Entity<'source_detail_image'>;
type Week = Entity<'source_detail_calendrier'>;

export interface Origin {
  readonly isNew?: boolean;
  /** With what its user had not saved when her session or the page ended. */
  readonly isReturned?: boolean;
}

const endTexts: Record<End, readonly string[]> = {
  nd: ['N_D'],
  oneDay: ['1', 'DAY'],
  oneWeek: ['1', 'WEEK'],
  twoWeeks: ['2', 'WEEKS'],
  oneMonth: ['1', 'MONTH'],
  twoMonths: ['2', 'MONTH'],
};

/**
 * One thing that wall screens show: what, where and how long. Closes with false when its user has left a new one empty,
 * or has emptied it, and with nothing when it could not be loaded.
 */
@Component({
  selector: 'app-content-source-edit',
  imports: [
    DateTimePickerComponent,
    Dots,
    Icon,
    MatButton,
    MatIconButton,
    ModalFrame,
    OrderButtons,
    TranslatePipe,
  ],
  templateUrl: './contentSourceEdit.html',
  styleUrls: ['../tv.scss', './contentSourceEdit.scss'],
})
export class ContentSourceEditComponent {
  private readonly alerts = inject(AlertService);
  private readonly config = inject(AppConfig);
  private readonly dialog = inject<DialogRef<boolean>>(DialogRef);
  private readonly modals = inject(ModalService);
  private readonly tv = inject(TvService);
  protected readonly params = inject<Origin & { id: number; section: Section }>(DIALOG_DATA);
  /** Else it was empty before: a colleague may be about to fill it. */
  private readonly isOwn = signal(!!(this.params.isNew ?? this.params.isReturned));

  protected readonly texts = sections[this.params.section];
  protected readonly detail = signal<SourceDetail | undefined>(undefined);
  protected readonly state = signal<'loading' | 'ready' | 'failed'>('loading');
  protected readonly saving = signal(false);
  protected readonly screens = live(() => this.tv.getAllScreenInCache());

  protected readonly jours = weekdays;
  protected readonly days = days;
  protected readonly inOrder = inOrder;
  protected readonly minStart = yearsFromNow(-2);
  protected readonly maxEnd = yearsFromNow(2);
  protected readonly ends = ends.map((id) => ({
    id,
    text: endTexts[id].map((part) => this.tv.text(part)).join(' '),
  }));
  /** The user wants to choose the last day freely. */
  private readonly allowOtherDate = signal(false);
  protected readonly end = live(() => {
    const detail = this.detail();
    return detail && !this.allowOtherDate()
      ? endFor(detail.date_debut ?? today(), detail.date_fin)
      : undefined;
  });
  protected readonly startsToday = live(() => {
    const start = this.detail()?.date_debut;
    return !!start && writeDate(start) === writeDate(today());
  });
  protected readonly type = computed(() => this.detail()?.source?.type);

  constructor() {
    void this.loadList();
    onPull(() => this.loadList());
  }

  protected async loadList(): Promise<void> {
    this.state.set('loading');
    const detail = await this.tv.getSourceDetailById(this.params.id).catch(() => undefined);
    if (detail) detail.date_debut ??= today();
    if (detail && isFilled(detail)) this.isOwn.set(true);
    this.detail.set(detail);
    this.state.set(detail ? 'ready' : 'failed');
  }

  protected isScreenSelected({ id }: Screen): boolean {
    return !!this.detail()?.source_detail_screen.some(({ screen_id }) => screen_id === id);
  }

  protected toggleScreen(screen: Screen): void {
    const detail = this.detail()!;
    if (this.isScreenSelected(screen)) this.tv.removeSourceDetailScreen(detail, screen);
    else this.tv.createSourceDetailScreen(detail, screen);
    void this.tv.commit();
  }

  protected set(changes: Partial<SourceDetail>): void {
    Object.assign(this.detail()!, changes);
    void this.tv.commit();
  }

  protected setToday(): void {
    if (!this.startsToday()) this.set({ date_debut: today(), date_fin: today() });
  }

  protected setFin(end: End | 'otherDate'): void {
    this.allowOtherDate.set(end === 'otherDate');
    if (end !== 'otherDate') this.set({ date_fin: endOf(this.detail()!.date_debut!, end) });
  }

  protected dateFinChanged(date_fin: Date): void {
    this.allowOtherDate.set(false);
    this.set({ date_fin });
  }

  protected addWeek(): void {
    this.tv.createSourceDetailCalendrier(this.detail()!);
  }

  protected reorderWeek(week: Week, step: 1 | -1): void {
    if (swap(this.detail()!.source_detail_calendrier, 'semaine', week, step)) void this.tv.commit();
  }

  protected async removeWeek(week: Week): Promise<void> {
    if (!(await this.alerts.messageWithActionOKCancel('TV_DELETE_WEEK_MENU', '', 'DELETE'))) return;
    this.tv.removeSourceDetailCalendrier(this.detail()!, week);
    await this.tv.commit();
  }

  protected async addImage(): Promise<void> {
    const orders = this.detail()!.source_detail_image.map(({ order }) => order ?? 0);
    const options: PictureOptions = {
      ret: 'imageId',
      useCropperBrowser: true,
      useCropperImageBank: true,
      useCropperDeviceLibrary: true,
      useCropperCamera: true,
      size: [
        { width: 1920, height: 1080, crop: true },
        { width: 192, height: 108, crop: true },
      ],
      sourceDetailId: this.params.id,
      order: Math.max(0, ...orders) + 1,
    };
    const load = modals.SelectPictureComponent;
    if (await this.modals.openFrom(load, { options }, 'add-modal-box-shadow')) await this.loadList();
  }

  protected reorderImage(image: Image, step: 1 | -1): void {
    if (swap(this.detail()!.source_detail_image, 'order', image, step)) void this.tv.commit();
  }

  protected async removeImage(image: Image): Promise<void> {
    if (!(await this.alerts.messageWithActionOKCancel('TV_DELETE_PHOTO', '', 'DELETE'))) return;
    this.tv.removeImage(image);
    await this.tv.commit();
  }

  protected getTvImage({ id }: Image): string {
    return this.config.getPhotoScreen(id!, 'Thumbnail');
  }

  protected async save(): Promise<void> {
    if (this.saving()) return;
    const detail = this.detail();
    if (!detail) return this.dialog.close();
    const isEmptied = () => this.isOwn() && !isFilled(detail);
    if (isEmptied()) return this.dialog.close(false);
    this.saving.set(true);
    const canClose = await this.tv.leave();
    this.saving.set(false);
    if (canClose) this.dialog.close(!isEmptied());
  }
}

const yearsFromNow = (years: number): Date => plusMonths(today(), 12 * years);

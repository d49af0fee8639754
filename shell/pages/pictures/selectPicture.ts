import { DIALOG_DATA, DialogRef } from '@angular/cdk/dialog';
import { Component, afterNextRender, computed, inject, signal, viewChild } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MatProgressBar } from '@angular/material/progress-bar';
import { TranslatePipe } from '@ngx-translate/core';
import { currentDevice } from '#bridge/device';
import { Cropper } from '#kit/cropper/cropper';
import { Icon } from '#kit/icons/icon';
import { wait } from '#kit/timing/wait';
import { AlertService } from '../../core/alert.ts';
import { choosePicture } from '../../core/device/choosePicture.ts';
import { ModalService } from '../../core/modal.ts';
import { nativePlatform } from '../../core/platform.ts';
import { whyFailed } from '../../core/refusal.ts';
import { ModalFrame } from '../parts/modalFrame.ts';
import { ImageBankService, type ImageItem } from './imageBank.ts';
import { type PictureOptions, type PictureSource, biggestSize, sourcesOf } from './pictureOptions.ts';
import { SelectImageBankComponent } from './selectImageBank.ts';
import {
  type SizedPicture,
  generateImagesFromData,
  loadImage,
  makeDrawable,
  manipulateImage,
  readAddress,
  rotateImage,
  toAddress,
} from './sizing.ts';

/** As large as a phone's picture needs to be. */
const cameraSize = { width: 1920, height: 1080, crop: false };

/** Takes or picks a picture and has it cut; closes with it in the sizes that were asked for, or with false. */
@Component({
  selector: 'app-select-picture',
  templateUrl: './selectPicture.html',
  styleUrl: './selectPicture.scss',
  imports: [Cropper, Icon, MatButton, MatProgressBar, ModalFrame, TranslatePipe],
  host: { '[class.editing]': '!!picture()' },
})
export class SelectPictureComponent {
  private readonly alerts = inject(AlertService);
  private readonly dialog = inject<DialogRef<readonly SizedPicture[] | false>>(DialogRef);
  private readonly imageBank = inject(ImageBankService);
  private readonly modals = inject(ModalService);
  private readonly options = inject<{ options: PictureOptions }>(DIALOG_DATA).options;

  protected readonly sources = sourcesOf(this.options, nativePlatform());
  protected readonly biggest = biggestSize(this.options.size);
  protected readonly ratio = this.options.keepAspect ? this.biggest.width / this.biggest.height : null;

  /** The picture in the cropper, as a data address. */
  protected readonly picture = signal<string | undefined>(undefined);
  /** How many of its pixels are chosen; absent until the cropper shows it. */
  protected readonly bounds = signal<{ readonly width: number; readonly height: number } | undefined>(
    undefined,
  );
  protected readonly isTooSmall = computed(() => {
    const { width = 0, height = 0 } = this.bounds() ?? {};
    return width < this.biggest.width || height < this.biggest.height;
  });
  protected readonly saving = signal(false);
  private readonly cropper = viewChild(Cropper);

  constructor() {
    const [only, ...others] = this.sources;
    if (only && !others.length) afterNextRender(() => void this.choose(only));
  }

  protected async choose(source: PictureSource): Promise<void> {
    try {
      const address = await this.from[source.kind]();
      if (!address) return;
      await loadImage(address);
      if (source.crops) this.loadCanvas(address);
      else await this.finish(address);
    } catch {
      await this.alerts.messageConst('PICTURE_ERROR');
    }
  }

  /** Each gives the picture, or nothing when there is none; without one most of them end the whole. */
  private readonly from: Record<PictureSource['kind'], () => Promise<string | undefined>> = {
    camera: () => this.fromDevice('camera'),
    library: () => this.fromDevice('library'),
    file: async () => {
      const file = await choosePicture('library');
      return file?.type.includes('image') ? makeDrawable(await readAddress(file)) : this.cancel();
    },
    bank: async () => {
      const item = await this.modals.open<ImageItem | false>(
        SelectImageBankComponent,
        {},
        'add-modal-box-shadow',
      );
      if (!item) return undefined;
      this.saving.set(true);
      const image = await this.imageBank.getImage(item.id!).finally(() => this.saving.set(false));
      return image && toAddress(image);
    },
  };

  private async fromDevice(source: 'camera' | 'library'): Promise<string | undefined> {
    const taken = await currentDevice()?.takePicture?.(source);
    if (taken?.permission === 'denied' && source === 'library')
      await this.alerts.messageConst('PHOTO_PERMISSION_ERROR');
    if (!taken?.picture) return this.cancel();
    return toAddress(await manipulateImage(await readAddress(taken.picture), cameraSize));
  }

  private loadCanvas(address: string): void {
    this.bounds.set(undefined);
    this.picture.set(address);
  }

  protected async rotateImage(): Promise<void> {
    this.bounds.set(undefined);
    this.loadCanvas(toAddress(await rotateImage(this.picture()!)));
  }

  protected async addImage(): Promise<void> {
    if (this.saving()) return;
    this.saving.set(true);
    // Cutting a large picture holds the page: what says so must show first.
    await wait(50);
    await this.finish(this.cropper()!.toImage() ?? this.picture()!);
  }

  /** After a refused save the picture is still there, to be tried again. */
  private async finish(address: string): Promise<void> {
    this.saving.set(true);
    try {
      const pictures = await generateImagesFromData(this.options, address);
      const { ret, sourceDetailId, order = 1 } = this.options;
      if (ret === 'imageId' && sourceDetailId && pictures.length === 2)
        await this.imageBank.createPhotos({ sourceDetailId, order }, pictures);
      this.dialog.close(pictures);
    } catch (error) {
      if (!this.picture()) this.loadCanvas(address);
      this.saving.set(false);
      await this.alerts.messageConst(whyFailed(error, 'PICTURE_SAVE_ERROR'));
    }
  }

  protected cancel(): undefined {
    this.dialog.close(false);
  }
}

import { DialogRef } from '@angular/cdk/dialog';
import { Component, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { TranslatePipe } from '@ngx-translate/core';
import type { Entity } from '#domain/entities/index';
import { Icon } from '#kit/icons/icon';
import { Dots } from '#kit/loading/dots';
import { AlertService } from '../../core/alert.ts';
import { messageOf } from '../../core/refusal.ts';
import { ModalFrame } from '../parts/modalFrame.ts';
import { ImageBankService, type ImageItem } from './imageBank.ts';

type Bank = Entity<'image_bank'>;

/** Offers the pictures of the image banks; closes with the chosen one, or with false. */
@Component({
  selector: 'app-select-image-bank',
  imports: [Dots, Icon, MatButton, ModalFrame, TranslatePipe],
  template: `
    <app-modal-frame
      [heading]="bank()?.name ?? ('IMAGE_BANK' | translate)"
      [closable]="false"
      (closed)="cancel()"
    >
      <button start matButton type="button" id="btnCancel" (click)="cancel()">
        {{ 'CANCEL' | translate }}
      </button>
      @if (bank()) {
        <div class="images">
          @for (image of images(); track image.id) {
            <button
              type="button"
              [attr.aria-label]="('IMAGE' | translate) + ' ' + ($index + 1)"
              (click)="select(image)"
            >
              <img alt="" loading="lazy" [src]="image.image_url" />
            </button>
          } @empty {
            <p>{{ 'NO_IMAGE' | translate }}</p>
          }
        </div>
      } @else {
        @for (bank of banks(); track bank.id) {
          <button class="row" type="button" (click)="selectImageBank(bank)">
            <app-icon name="fa-images" />{{ bank.name }}
          </button>
        } @empty {
          @if (banks()) {
            <p>{{ 'NO_IMAGE_BANK' | translate }}</p>
          } @else {
            <app-dots [label]="'LOADING' | translate" />
          }
        }
      }
    </app-modal-frame>
  `,
  styleUrl: '../parts/rows.scss',
  styles: `
    :host {
      --modal-width: 40rem;
    }
    .images {
      display: grid;
      grid-template-columns: repeat(4, 1fr);
      gap: 0.5rem;
    }
    .images button {
      aspect-ratio: 4 / 3;
      padding: 0;
      border-radius: 8px;
      overflow: hidden;
    }
    .images button:hover {
      box-shadow: 0 0 0 3px var(--mat-sys-primary);
    }
    img {
      display: block;
      width: 100%;
      height: 100%;
      object-fit: cover;
      background: var(--app-ground);
    }
    p {
      grid-column: 1 / -1;
      border: 0;
    }
  `,
})
export class SelectImageBankComponent {
  private readonly alerts = inject(AlertService);
  private readonly dialog = inject<DialogRef<ImageItem | false>>(DialogRef);
  private readonly service = inject(ImageBankService);

  /** Absent until the server has answered. */
  protected readonly banks = signal<readonly Bank[] | undefined>(undefined);
  protected readonly bank = signal<Bank | undefined>(undefined);
  protected readonly images = signal<readonly ImageItem[]>([]);
  private readonly asked = signal<Bank | undefined>(undefined);

  constructor() {
    void this.loadList();
  }

  private async loadList(): Promise<void> {
    try {
      this.banks.set(await this.service.getAllImageBanks());
    } catch (failure) {
      this.dialog.close(false);
      await this.alerts.messageConst(messageOf(failure));
    }
  }

  /** The list stays until the pictures are known; after two taps the later one counts. */
  protected async selectImageBank(bank: Bank): Promise<void> {
    this.asked.set(bank);
    try {
      const images = await this.service.getAllImages(bank.id!);
      if (this.asked() !== bank) return;
      this.images.set(images);
      this.bank.set(bank);
    } catch (failure) {
      await this.alerts.messageConst(messageOf(failure));
    }
  }

  protected select(image: ImageItem): void {
    this.dialog.close(image);
  }

  protected cancel(): void {
    if (this.bank()) this.bank.set(undefined);
    else this.dialog.close(false);
  }
}

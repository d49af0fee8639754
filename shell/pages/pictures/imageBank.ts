import { Injectable, inject } from '@angular/core';
import type { Entity, Row } from '#domain/entities/index';
import { AppConfig } from '../../core/config.ts';
import { TvEntityManagerProvider } from '../../core/entities/providers.ts';
import { UnitOfWork } from '../../core/entities/unitOfWork.ts';
import type { SizedPicture } from './sizing.ts';

/** A picture to choose from: what its list needs, without the picture itself. */
export interface ImageItem extends Pick<Row<'image'>, 'id' | 'image_bank_id'> {
  readonly image_url: string;
}

/** The picture becomes one of a TV content: in which content, and in which place there. */
interface PicturePlace {
  readonly sourceDetailId: number;
  readonly order: number;
}

const [large, small] = [1, 2];

/** Pictures to choose from, and the pictures of TV contents; saved apart from the other TV pages. */
@Injectable({ providedIn: 'root' })
export class ImageBankService {
  private readonly config = inject(AppConfig);
  private readonly unit = new UnitOfWork(inject(TvEntityManagerProvider));
  private readonly banks = this.unit.createRepository('image_bank');
  private readonly images = this.unit.createRepository('image');
  private readonly photos = this.unit.createRepository('photo');
  private readonly links = this.unit.createRepository('source_detail_image');

  getAllImageBanks(): Promise<Entity<'image_bank'>[]> {
    return this.banks.all('name');
  }

  async getAllImages(image_bank_id: number): Promise<ImageItem[]> {
    const rows = await this.images.whereWithSelect({ image_bank_id }, ['id', 'image_bank_id']);
    return rows.map((row) => ({ ...row, image_url: this.config.getImage(row.id!) }));
  }

  /** The picture itself, as Base64 text; undefined when the bank has it no more. */
  async getImage(id: number): Promise<string | undefined> {
    const [image] = await this.images.getWithParams({ predicate: { id } });
    return image?.image1 ?? undefined;
  }

  /** Stores a picture and its thumbnail with their content. What the server refuses is forgotten, never sent with the next. */
  async createPhotos(
    { sourceDetailId: source_detail_id, order }: PicturePlace,
    [picture, thumbnail]: readonly SizedPicture[],
  ): Promise<void> {
    await this.unit.prepare();
    const photo = this.photos.create({ photo_size_id: large, photo1: picture.data });
    const photo1 = this.photos.create({ photo_size_id: small, photo1: thumbnail.data });
    this.links.create({ source_detail_id, order, photo_id: photo.id, photo1_id: photo1.id });
    try {
      await this.unit.commit();
    } catch (error) {
      this.unit.rollback();
      throw error;
    }
  }
}

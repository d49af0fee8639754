import type { PictureSize } from './sizing.ts';

/** What a caller of the picture editor asks for. */
export interface PictureOptions {
  readonly size: readonly PictureSize[];
  /** "imageId" also stores the picture with a TV content. */
  readonly ret?: 'imageId' | 'base64';
  readonly sourceDetailId?: number;
  readonly order?: number;
  /** The selection keeps the shape of the largest size. */
  readonly keepAspect?: boolean;
  readonly useFromCamera?: boolean;
  readonly useFromDeviceLibrary?: boolean;
  readonly useFromBrowser?: boolean;
  readonly useFromImageBank?: boolean;
  readonly useCropperCamera?: boolean;
  readonly useCropperDeviceLibrary?: boolean;
  readonly useCropperBrowser?: boolean;
  readonly useCropperImageBank?: boolean;
}

export interface PictureSource {
  readonly kind: 'camera' | 'library' | 'file' | 'bank';
  readonly label: string;
  readonly icon: string;
  /** Its pictures are cut by hand first. */
  readonly crops: boolean;
}

/** Where the picture may come from: a phone has a camera and a library, a computer its files. */
export function sourcesOf(options: PictureOptions, native: boolean): readonly PictureSource[] {
  const { useFromCamera = true, useFromDeviceLibrary = true, useFromBrowser = true } = options;
  const { useFromImageBank = true } = options;
  const { useCropperCamera, useCropperDeviceLibrary, useCropperBrowser, useCropperImageBank } = options;
  return [
    ...source('camera', 'CAMERA', 'fa-camera', native && useFromCamera, useCropperCamera),
    ...source(
      'library',
      'PHOTO_LIBRARY',
      'fa-mobile',
      native && useFromDeviceLibrary,
      useCropperDeviceLibrary,
    ),
    ...source('file', 'CHOOSE_PHOTO', 'fa-folder', !native && useFromBrowser, useCropperBrowser),
    ...source('bank', 'IMAGE_BANK', 'fa-images', useFromImageBank, useCropperImageBank),
  ];
}

const source = (
  kind: PictureSource['kind'],
  label: string,
  icon: string,
  allowed: boolean,
  crops = false,
): PictureSource[] => (allowed ? [{ kind, label, icon, crops }] : []);

/** The one with the most pixels; the earlier of two alike. */
export const biggestSize = (sizes: readonly PictureSize[]): { width: number; height: number } =>
  sizes
    .map(({ width, height }) => ({ width: Number(width), height: Number(height) }))
    .reduce((most, size) => (size.width * size.height > most.width * most.height ? size : most));

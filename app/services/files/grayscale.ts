import type { Entity } from '#domain/entities/index';

/** The same picture in grey, as a data URL: for papers and files. On a screen, `filter: grayscale(1)` does it. */
export async function getPhotoGrayscale({
  photo,
}: Pick<Entity<'documents'>, 'photo'>): Promise<string | null> {
  if (!photo) return null;
  const picture = new Image();
  picture.src = photo;
  await picture.decode();
  const canvas = Object.assign(document.createElement('canvas'), {
    width: picture.naturalWidth,
    height: picture.naturalHeight,
  });
  const surface = canvas.getContext('2d')!;
  surface.drawImage(picture, 0, 0);
  const pixels = surface.getImageData(0, 0, canvas.width, canvas.height);
  const { data } = pixels;
  for (let i = 0; i < data.length; i += 4) {
    data.fill(Math.round((data[i]! + data[i + 1]! + data[i + 2]!) / 3), i, i + 3);
  }
  surface.putImageData(pixels, 0, 0);
  return canvas.toDataURL('image/png');
}

/** A size that a caller asks for, in pixels; callers write them as texts too. */
export interface PictureSize {
  readonly width: number | string;
  readonly height: number | string;
  /** True fills exactly this size and cuts what is too much; false makes the picture fit into it. */
  readonly crop?: boolean;
  readonly type?: unknown;
}

/** A picture in one of the sizes, as Base64 text of a JPEG. */
export interface SizedPicture extends Pick<PictureSize, 'width' | 'height' | 'type'> {
  readonly image: null;
  readonly data: string;
}

interface Box {
  readonly width: number;
  readonly height: number;
}

/** Where a picture is drawn, and on how large a sheet. */
interface Drawing extends Box {
  readonly x: number;
  readonly sheet: Box;
}

const jpeg = 'data:image/jpeg;base64,';
const quality = 0.9;

/** The data address of a Base64 text. */
export const toAddress = (base64: string): string => jpeg + base64;

/** The data address of a file; rejects when it can't be read. */
export const readAddress = (file: Blob): Promise<string> =>
  new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve(reader.result as string);
    reader.onerror = () => reject(reader.error!);
    reader.readAsDataURL(file);
  });

/** A tall picture keeps its top, where faces are; a wide one keeps its middle. */
export function drawingOf({ width: w, height: h }: Box, { width, height, crop }: PictureSize): Drawing {
  const box = { width: Number(width), height: Number(height) };
  const [byWidth, byHeight] = [w / box.width, h / box.height];
  if (crop) {
    if (byWidth < byHeight) return { x: 0, width: box.width, height: (h * box.width) / w, sheet: box };
    const drawn = (w * box.height) / h;
    return { x: (box.width - drawn) / 2, width: drawn, height: box.height, sheet: box };
  }
  const scale = Math.max(byWidth, byHeight, 1);
  const fitted = { width: w / scale, height: h / scale };
  const whole = (length: number) => Math.max(Math.floor(length), 1);
  return { x: 0, ...fitted, sheet: { width: whole(fitted.width), height: whole(fitted.height) } };
}

/** Rejects when the address holds no picture that the browser can read. */
export async function loadImage(address: string): Promise<HTMLImageElement> {
  const image = new Image();
  image.src = address;
  await image.decode();
  return image;
}

/** The picture of a data address in one size. */
export async function manipulateImage(address: string, size: PictureSize): Promise<string> {
  const image = await loadImage(address);
  const { x, width, height, sheet } = drawingOf(naturalSize(image), size);
  return draw(sheet, (canvas) => {
    // Else what is transparent comes out black.
    canvas.fillStyle = '#FFFFFF';
    canvas.fillRect(0, 0, sheet.width, sheet.height);
    canvas.drawImage(image, x, 0, width, height);
  });
}

/** Pixels of the longer side: iPhones before iOS 18 draw nothing on a canvas of more than 4096 × 4096. */
const drawable = 4096;

/** The picture of a data address as large as every browser can turn and cut it. */
export async function makeDrawable(address: string): Promise<string> {
  const { width, height } = naturalSize(await loadImage(address));
  if (Math.max(width, height) <= drawable) return address;
  return toAddress(await manipulateImage(address, { width: drawable, height: drawable }));
}

/** The picture in every size, in their order. */
export const generateImagesFromData = (
  { size }: { readonly size: readonly PictureSize[] },
  address: string,
): Promise<SizedPicture[]> =>
  Promise.all(
    size.map(async (one) => ({
      image: null,
      data: await manipulateImage(address, one),
      width: one.width,
      height: one.height,
      type: one.type,
    })),
  );

/** A quarter turn clockwise. */
export async function rotateImage(address: string): Promise<string> {
  const image = await loadImage(address);
  const { width, height } = naturalSize(image);
  return draw({ width: height, height: width }, (canvas) => {
    canvas.translate(height / 2, width / 2);
    canvas.rotate(Math.PI / 2);
    canvas.drawImage(image, -width / 2, -height / 2);
  });
}

const naturalSize = ({ naturalWidth, naturalHeight }: HTMLImageElement): Box => ({
  width: naturalWidth,
  height: naturalHeight,
});

function draw({ width, height }: Box, paint: (canvas: CanvasRenderingContext2D) => void): string {
  const canvas = Object.assign(document.createElement('canvas'), { width, height });
  const context = canvas.getContext('2d')!;
  context.imageSmoothingQuality = 'high';
  paint(context);
  return canvas.toDataURL('image/jpeg', quality).slice(jpeg.length);
}

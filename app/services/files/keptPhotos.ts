import { currentDevice } from '#bridge/device';

/** Base 64, by person. */
export type Photos = Readonly<Record<string, string>>;

const open = async (): Promise<FileSystemFileHandle | undefined> => {
  const folder = await currentDevice()?.files?.('temporary');
  return folder?.getFileHandle('photos.json', { create: true });
};

/** The photos that a phone keeps between two starts. The system may have emptied its folder; other devices keep none. */
export async function readPhotos(): Promise<Photos> {
  try {
    const file = await (await open())?.getFile();
    return file?.size ? (JSON.parse(await file.text()) as Photos) : {};
  } catch (error) {
    console.error(error);
    return {};
  }
}

/** Photos that can't be kept are loaded again at the next start. */
export async function keepPhotos(photos: Photos): Promise<void> {
  try {
    const stream = await (await open())?.createWritable();
    await stream?.write(JSON.stringify(photos));
    await stream?.close();
  } catch (error) {
    console.error(error);
  }
}

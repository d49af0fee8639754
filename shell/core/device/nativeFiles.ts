import { registerPlugin } from '@capacitor/core';
import { toBase64 } from '#kit/files/base64';

/** What we use of the device layer's plugins for files and for sharing; their web versions are never asked. */
interface FilesystemPlugin {
  writeFile(file: {
    readonly path: string;
    readonly data: string;
    readonly directory: 'CACHE' | 'DOCUMENTS';
    readonly recursive: true;
  }): Promise<{ readonly uri: string }>;
}
interface SharePlugin {
  share(options: { readonly title: string; readonly files: readonly string[] }): Promise<unknown>;
}

const Filesystem = registerPlugin<FilesystemPlugin>('Filesystem');
const Share = registerPlugin<SharePlugin>('Share');

const write = async (file: File, directory: 'CACHE' | 'DOCUMENTS', folder = '') =>
  Filesystem.writeFile({ path: folder + file.name, data: await toBase64(file), directory, recursive: true });

/** Phones hand a file on from a folder of ours: their web views share none by themselves. */
export async function openFile(file: File): Promise<void> {
  const { uri } = await write(file, 'CACHE');
  try {
    await Share.share({ title: file.name, files: [uri] });
  } catch (error) {
    // Whoever closes the list of applications has seen it.
    if (!/cancel/i.test(error instanceof Error ? error.message : '')) throw error;
  }
}

/** Keeps a file where the user finds it with the device's own application for files. */
export async function keepFile(file: File, album?: string): Promise<void> {
  await write(file, 'DOCUMENTS', album ? `${album}/` : '');
}

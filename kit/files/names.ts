import { normalized } from '../text/normalized.ts';

/** Small letters, digits and "_" only: every system can save it. */
export const safeFileName = (name: string): string =>
  normalized(name, 'NFD')
    .replace(/\p{M}/gu, '')
    .replace(/ø/gi, 'o')
    .replace(/[^a-z0-9]/gi, '_')
    .toLowerCase();

/** A downloaded PDF is called as the server says, else as the screen does. */
export function pdfName(headers: Headers, fileName?: string): string {
  const name = headers.get('x-filename') || fileName;
  return name ? `${safeFileName(name.replace('.pdf', ''))}.pdf` : 'Document.pdf';
}

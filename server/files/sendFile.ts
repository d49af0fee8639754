import type { FastifyReply } from 'fastify';
import { notFound } from '../errors.ts';

const types = new Map([
  ['pdf', 'application/pdf'],
  ['jpg', 'image/jpeg'],
  ['png', 'image/png'],
  ['txt', 'text/plain; charset=utf-8'],
  ['xlsx', 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet'],
]);

/** A header holds Latin letters only; the applications take the accents off anyway. */
const inHeader = (text: string): string =>
  text
    .replace(/œ/g, 'oe')
    .replace(/Œ/g, 'Oe')
    .replace(/[^\x20-\x7e\xa0-\xff]/g, '_');

/** Windows keeps no file with one of these signs in its name. */
export const fileName = (text: string): string => text.replace(/[\\/:*?"<>|\s]+/g, ' ').trim();

/** An apostrophe ends the name there, and a browser then takes none of it. */
const encoded = (text: string): string => encodeURIComponent(text).replaceAll("'", '%27');

const fullName = (name: string, extension: string): string =>
  name.toLowerCase().endsWith(`.${extension.toLowerCase()}`) ? name : `${name}.${extension}`;

/** Answers with a file and the headers by which the applications name what they save. */
export function sendFile(reply: FastifyReply, name: string, extension: string, content: Buffer): Buffer {
  reply
    .type(types.get(extension.toLowerCase()) ?? 'application/octet-stream')
    .header('x-filename', inHeader(name))
    .header('x-filetype', inHeader(extension))
    // Browsers name by it what they save from a plain link.
    .header(
      'content-disposition',
      `inline; filename*=UTF-8''${encoded(fileName(fullName(name, extension)))}`,
    );
  return content;
}

/** Answers with a picture that is kept as Base64 text. */
export function sendPicture(reply: FastifyReply, base64: string | null | undefined): Buffer {
  if (!base64) return notFound("Il n'y a pas d'image ici.");
  reply.header('cache-control', 'private, max-age=3600');
  const picture = Buffer.from(base64, 'base64');
  const isPng = picture.subarray(1, 4).toString('latin1') === 'PNG';
  return sendFile(reply, 'photo', isPng ? 'png' : 'jpg', picture);
}

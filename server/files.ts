import type { FastifyReply } from 'fastify';

const types: Record<string, string> = {
  pdf: 'application/pdf',
  jpg: 'image/jpeg',
  png: 'image/png',
  txt: 'text/plain; charset=utf-8',
  xlsx: 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet',
};

/** A header holds Latin letters only; the applications take the accents off anyway. */
const inHeader = (text: string): string => text.replace(/[^\x20-\x7e\xa0-\xff]/g, '_');

/** Answers with a file and the headers by which the applications name what they save. */
export function sendFile(reply: FastifyReply, name: string, extension: string, content: Buffer): Buffer {
  reply
    .type(types[extension.toLowerCase()] ?? 'application/octet-stream')
    .header('x-filename', inHeader(name))
    .header('x-filetype', inHeader(extension));
  return content;
}

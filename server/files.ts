import type { FastifyReply } from 'fastify';

const types: Record<string, string> = {
  pdf: 'application/pdf',
  jpg: 'image/jpeg',
  png: 'image/png',
  txt: 'text/plain; charset=utf-8',
  xlsx: 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet',
};

/** Answers with a file and the headers by which the applications name what they save. */
export function sendFile(reply: FastifyReply, name: string, extension: string, content: Buffer): Buffer {
  reply
    .type(types[extension.toLowerCase()] ?? 'application/octet-stream')
    // A header holds Latin letters only; the applications take the accents off anyway.
    .header('x-filename', name.replace(/[^\x20-\xff]/g, '_'))
    .header('x-filetype', extension);
  return content;
}

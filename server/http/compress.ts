import type { FastifyReply, FastifyRequest } from 'fastify';
import { promisify } from 'node:util';
import { gzip } from 'node:zlib';

const gzipped = promisify<string, { level: number }, Buffer>(gzip);
/** Below it, an answer fits into one packet either way. */
const shortest = 1000;

/** Answers leave compressed, as from any server on the Internet. */
export async function compress(
  { headers }: FastifyRequest,
  reply: FastifyReply,
  body: unknown,
): Promise<unknown> {
  if (typeof body !== 'string' || body.length < shortest) return body;
  if (!String(headers['accept-encoding']).includes('gzip')) return body;
  void reply
    .header('content-encoding', 'gzip')
    .header('vary', 'accept-encoding')
    .removeHeader('content-length');
  return gzipped(body, { level: 4 });
}

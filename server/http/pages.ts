import type { FastifyInstance, FastifyReply, FastifyRequest } from 'fastify';
import { readFile, stat } from 'node:fs/promises';
import { extname, join, normalize } from 'node:path';
import { promisify } from 'node:util';
import { brotliCompress, constants, gzip } from 'node:zlib';

const built = join(import.meta.dirname, '..', '..', 'dist');
const types: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.json': 'application/json; charset=utf-8',
  '.txt': 'text/plain; charset=utf-8',
  '.svg': 'image/svg+xml',
  '.wasm': 'application/wasm',
  '.woff2': 'font/woff2',
  '.ttf': 'font/ttf',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.webp': 'image/webp',
  '.ico': 'image/x-icon',
  '.mp3': 'audio/mpeg',
};
const compressible = new Set(['.html', '.js', '.css', '.json', '.txt', '.svg', '.wasm']);

const brotli = promisify(brotliCompress);
const encoders = {
  br: (body: Buffer) => brotli(body, { params: { [constants.BROTLI_PARAM_QUALITY]: 6 } }),
  gzip: promisify<Buffer, Buffer>(gzip),
};

interface Page {
  readonly body: Buffer;
  readonly changed: number;
  readonly encoded: Map<string, Promise<Buffer>>;
}
const pages = new Map<string, Page>();

/** Both applications as they were built: the shell at the root, the management application in its frame's address. */
export function addPages(app: FastifyInstance, hubPort: () => number): void {
  app.get('/assets/environment.json', async (request, reply) => {
    const page = await load(join(built, 'shell', 'assets', 'environment.json'));
    const environment = JSON.parse(page?.body.toString() ?? '{}') as { hubHostName?: string };
    const own = environment.hubHostName === '/' && {
      hubHostName: `http://${request.hostname}:${hubPort()}/`,
    };
    return reply.header('cache-control', 'no-cache').send({ ...environment, ...own });
  });
  app.get('/assets/sub/*', (request, reply) => sendPage(request, reply, join(built, 'app'), '/assets/sub'));
  app.get('/assets/sub', (_request, reply) => reply.redirect('/assets/sub/'));
  app.get('/*', (request, reply) =>
    /^\/(api|breeze|signalr|token)\b/i.test(request.url)
      ? reply.callNotFound()
      : sendPage(request, reply, join(built, 'shell'), ''),
  );
}

async function sendPage(request: FastifyRequest, reply: FastifyReply, folder: string, base: string) {
  const path = normalize(`/${decodeURIComponent(request.url.split('?')[0]!).slice(base.length)}`);
  const type = extname(path);
  // The shell's own routes have no file: its page reads them from the address.
  const file = join(folder, type ? path : 'index.html');
  const page = await load(file);
  if (!page) return reply.callNotFound();

  const hashed = !path.startsWith('/assets/') && /-[\w-]{8}\.\w+$/.test(path);
  const etag = `"${page.changed.toString(36)}-${page.body.length.toString(36)}"`;
  void reply
    .type(types[extname(file)] ?? 'application/octet-stream')
    .header('cache-control', hashed ? 'public, max-age=31536000, immutable' : 'no-cache')
    .header('etag', etag);
  if (request.headers['if-none-match'] === etag) return reply.code(304).send();
  if (!compressible.has(extname(file))) return reply.send(page.body);
  void reply.header('vary', 'accept-encoding');
  const accepted = String(request.headers['accept-encoding'] ?? '');
  const encoding = (['br', 'gzip'] as const).find((name) => accepted.includes(name));
  if (!encoding) return reply.send(page.body);
  const body = page.encoded.get(encoding) ?? encoders[encoding](page.body);
  page.encoded.set(encoding, body);
  return reply.header('content-encoding', encoding).send(await body);
}

/** Files stay in memory until a new build replaces them. */
async function load(file: string): Promise<Page | undefined> {
  const found = await stat(file).catch(() => undefined);
  if (!found?.isFile()) return undefined;
  let page = pages.get(file);
  if (page?.changed !== found.mtimeMs) {
    page = { body: await readFile(file), changed: found.mtimeMs, encoded: new Map() };
    pages.set(file, page);
  }
  return page;
}

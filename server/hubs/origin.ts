import type { FastifyInstance } from 'fastify';

/** The pages come from this same machine, but from another port, which browsers count as a stranger. */
export function allowPages(app: FastifyInstance): void {
  app.addHook('onRequest', async (request, reply) => {
    const { origin } = request.headers;
    if (!origin || URL.parse(origin)?.hostname !== request.hostname) return;
    reply.header('access-control-allow-origin', origin);
    reply.header('vary', 'origin');
    if (request.method !== 'OPTIONS') return;
    reply.header('access-control-allow-headers', 'authorization, privatekey, content-type');
    reply.header('access-control-max-age', '86400');
    await reply.code(204).send();
  });
}

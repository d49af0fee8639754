import type { FastifyReply, FastifyRequest } from 'fastify';
import addresses from './addresses.json' with { type: 'json' };

/** Every call that the applications make, so that one without an endpoint is seen at once. */
const known = addresses.map((address) => {
  const [method, path] = address.split(' ') as [string, string];
  return { method, path, matches: new RegExp(`^${path.replace(/\{\w+\}/g, '[^/]+')}$`, 'i') };
});

export function answerUnknown(request: FastifyRequest, reply: FastifyReply) {
  const path = request.url.split('?')[0]!;
  const found = known.find(({ method, matches }) => method === request.method && matches.test(path));
  const Message = found
    ? `${found.path} n'est pas encore offert par ce serveur.`
    : `Adresse inconnue : ${request.method} ${path}`;
  return reply.code(found ? 501 : 404).send({ Message });
}

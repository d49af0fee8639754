import type { FastifyInstance, FastifyReply, FastifyRequest } from 'fastify';
import { holderOf, withRoles } from './accounts/profiles.ts';
import type { Api, Call, OpenCall, Routes } from './api.ts';
import type { Databases } from './databases.ts';
import { Html } from './html.ts';
import type { Outbox } from './outbox.ts';
import { holdersOnly, noParents, type Session, sessionOf, staffOnly } from './session.ts';

type Run<C> = (request: FastifyRequest, reply: FastifyReply, handler: (call: C) => unknown) => unknown;
const methods = ['get', 'post', 'put', 'delete'] as const;

/** The `app` that the files of `api/` get. */
export function apiOf(
  app: FastifyInstance,
  { common, databases }: Databases,
  outbox: Outbox,
  address: () => string,
): Api {
  const openCall = (request: FastifyRequest, reply: FastifyReply): OpenCall => ({
    body: request.body,
    query: request.query,
    params: request.params as Record<string, string>,
    common,
    databases,
    outbox,
    address: address(),
    request,
    reply,
  });
  const routes = <C>(run: Run<C>) =>
    Object.fromEntries(
      methods.map((method) => [
        method,
        (path: string, handler: (call: C) => unknown) =>
          app[method](path, async (request, reply) => answered(reply, await run(request, reply, handler))),
      ]),
    ) as unknown as Routes<C>;

  const routesFor = (admit: (user: Session) => void) =>
    routes<Call>((request, reply, handler) => {
      const session = sessionOf(request.raw, common);
      const db = databases[session.client];
      const user = session.signIn ? withRoles(db, session) : holderOf(db, session);
      admit(user);
      return db.atomic(() => handler({ ...openCall(request, reply), db, user }), user);
    });

  return {
    ...routesFor(staffOnly),
    for: (...roles) => routesFor((user) => holdersOnly(user, roles)),
    staffAndProviders: routesFor(noParents),
    everyone: routesFor(() => undefined),
    open: routes<OpenCall>((request, reply, handler) => handler(openCall(request, reply))),
  } as Api;
}

/** Markup is answered as a page, all else as JSON, also texts, numbers and nothing, unless the handler has named another type. */
function answered(reply: FastifyReply, answer: unknown): unknown {
  if (answer instanceof Html) return reply.type('text/html; charset=utf-8').send(answer.text);
  const plain = answer === null || answer === undefined || typeof answer !== 'object';
  if (!plain || reply.sent || reply.hasHeader('content-type')) return answer;
  return reply.type('application/json; charset=utf-8').send(JSON.stringify(answer ?? null));
}

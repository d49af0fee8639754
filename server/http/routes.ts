import type { FastifyInstance, FastifyReply, FastifyRequest, RouteShorthandOptions } from 'fastify';
import { holderOf, withRoles } from '../accounts/profiles.ts';
import type { Api, Call, OpenCall, Routes } from '../api.ts';
import type { Databases } from '../databases.ts';
import type { Db } from '../db.ts';
import type { Answer, FirstAnswers } from './firstAnswers.ts';
import { Html } from '../html.ts';
import type { Outbox } from '../outbox.ts';
import {
  holdersOnly,
  isParent,
  needsRole,
  noParents,
  providersToo,
  type Session,
  sessionOf,
} from '../session.ts';

type Run<C> = (
  request: FastifyRequest,
  reply: FastifyReply,
  handler: (call: C) => unknown,
) => Answer | Promise<Answer>;
/** Who has no token sends a few fields at most, or a signature. */
const fromStrangers: RouteShorthandOptions = {
  config: { open: true, multipartOptions: { limits: { files: 0, fieldSize: 50_000 } } },
  bodyLimit: 1024 * 1024,
};
const methods = ['get', 'post', 'put', 'delete'] as const;

/** The `app` that the `.api.ts` files get. */
export function apiOf(
  app: FastifyInstance,
  { common, databases }: Databases,
  outbox: Outbox,
  firstAnswers: FirstAnswers,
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
  const routes = <C>(run: Run<C>, options: RouteShorthandOptions = {}) =>
    Object.fromEntries(
      methods.map((method) => [
        method,
        (path: string, handler: (call: C) => unknown) =>
          app[method](path, options, async (request, reply) => {
            const { headers, body } = await run(request, reply, handler);
            return reply.sent ? reply : reply.headers(headers).send(body);
          }),
      ]),
    ) as unknown as Routes<C>;

  const routesFor = (admit: (user: Session) => void) =>
    routes<Call>((request, reply, handler) => {
      const session = sessionOf(request.raw, common);
      const db = databases[session.client];
      const user = session.signIn ? withRoles(db, session) : holderOf(db, session);
      admit(user);
      const work = () => {
        const result = handler({ ...openCall(request, reply), db, user });
        // Rules have notices too, and whoever asks again because the answer got lost must read them.
        if (!(result instanceof Promise)) db.settle();
        tellNotices(db, reply);
        return answerOf(reply, result);
      };
      const answer = db.atomic(() => firstAnswers.of(request, db.raw, user.key, work), user);
      tellNotices(db, reply);
      return answer;
    });

  return {
    for: (...roles) => routesFor((user) => holdersOnly(user, roles)),
    forHomes: (...roles) => routesFor((user) => providersToo(user, roles)),
    forFamilies: (...roles) => routesFor((user) => isParent(user) || needsRole(user, roles)),
    everyEmployee: routesFor(noParents),
    everyone: routesFor(() => undefined),
    open: routes<OpenCall>(
      (request, reply, handler) =>
        firstAnswers.of(request, common, '', () => answerOf(reply, handler(openCall(request, reply)))),
      fromStrangers,
    ),
  };
}

/** Nobody reads more lines, and some gateways refuse an answer with a longer header. */
const mostNotices = 25;

/** A header takes no accents. */
export function tellNotices({ notices }: Pick<Db, 'notices'>, reply: Pick<FastifyReply, 'header'>): void {
  if (!notices.size) return;
  const lines = [...notices];
  const more = lines.length - mostNotices;
  if (more > 0) {
    // A sentence may say where to look for a child: it matters more than the end of a list of names.
    lines.sort((a, b) => Number(b.endsWith('.')) - Number(a.endsWith('.')));
    lines.splice(mostNotices, more, `(et ${more} de plus)`);
  }
  reply.header('x-notice', encodeURIComponent(lines.join('\n')));
}

function answerOf(reply: FastifyReply, result: unknown): Answer | Promise<Answer> {
  // A handler that redirects gives the reply itself, which leaves a moment later.
  const isWaitedFor = result instanceof Promise || result === reply;
  return isWaitedFor
    ? Promise.resolve(result).then((value) => written(reply, value))
    : written(reply, result);
}

/** Markup is answered as a page, all else as JSON, also texts, numbers and nothing, unless the handler has named another type. */
function written(reply: FastifyReply, result: unknown): Answer {
  if (reply.sent) return { headers: {}, body: '' };
  const isPlain = reply.hasHeader('content-type') && (typeof result === 'string' || result instanceof Buffer);
  if (result instanceof Html) void reply.type('text/html; charset=utf-8');
  else if (!isPlain) void reply.type('application/json; charset=utf-8');
  return {
    headers: reply.getHeaders(),
    body: isPlain ? result : result instanceof Html ? result.text : JSON.stringify(result ?? null),
  };
}

import type { FastifyInstance, FastifyRequest } from 'fastify';
import { withRoles } from '../accounts/profiles.ts';
import type { Databases } from '../databases.ts';
import { Refusal } from '../errors.ts';
import { tellNotices } from '../http/routes.ts';
import { sessionOf } from '../session.ts';
import { metadataOf } from './metadata.ts';
import { types, type ServiceName, type Type } from './model.ts';
import { badQuery, parseQuery } from './odata.ts';
import { read, sourceOf } from './read.ts';
import type { RuleBook } from './rule-book.ts';
import { save } from './save.ts';
import { Sight } from './sight.ts';
import { takenOf } from './taken.ts';

const json = 'application/json; charset=utf-8';

/** The three entity services: metadata, queries and saves. */
export function addEntityServices(
  app: FastifyInstance,
  { common, databases }: Databases,
  rules: RuleBook,
): void {
  const userOf = (request: FastifyRequest) => {
    const session = sessionOf(request.raw, common);
    return withRoles(databases[session.client], session);
  };
  for (const service of ['Breeze', 'BreezeTV', 'BreezeJira'] as const) {
    const resources = resourcesOf(service);
    const metadata = JSON.stringify(metadataOf(service));
    app.get(`/breeze/${service}/Metadata`, (request, reply) => {
      sessionOf(request.raw, common);
      return reply.type(json).send(metadata);
    });
    app.post(`/breeze/${service}/SaveChanges`, (request, reply) => {
      const user = userOf(request);
      const db = databases[user.client];
      const answer = save(db, request.body, user);
      tellNotices(db, reply);
      return reply.type(json).send(answer);
    });

    const answer = (request: FastifyRequest<{ Params: { resource: string } }>, options: URLSearchParams) => {
      const user = userOf(request);
      const db = databases[user.client];
      const name = request.params.resource;
      const type = resources.get(name.toLowerCase());
      if (!type) throw new Refusal(404, `Ressource inconnue : ${service}/${name}`);
      const query = parseQuery(options);
      const rows = rules.ruleFor(name)?.({ parameters: query.parameters, db, user });
      const source = sourceOf(type, rows);
      const isForOffline = query.parameters['offline'] === 'true';
      return read(
        db,
        type,
        isForOffline ? takenOf(db, type, source, user) : source,
        query,
        new Sight(db, user),
      );
    };
    const path = `/breeze/${service}/:resource`;
    app.get<{ Params: { resource: string } }>(path, (request) =>
      answer(request, new URL(request.url, 'http://localhost').searchParams),
    );
    // The same options as a form, for queries that no address can hold.
    app.post<{ Params: { resource: string } }>(path, (request) =>
      answer(
        request,
        new URLSearchParams(
          Object.entries(request.body ?? {}).map(([name, value]) => [name, written(value)]),
        ),
      ),
    );
  }
}

/** Lists of plain values come as one text. */
const written = (value: unknown): string =>
  [value]
    .flat()
    .map((one) =>
      one !== null && typeof one === 'object' ? badQuery('un objet parmi les paramètres') : String(one),
    )
    .join();

function resourcesOf(service: ServiceName): ReadonlyMap<string, Type> {
  const own = [...types.values()].filter((type) => type.service === service);
  return new Map(own.flatMap((type) => type.resources.map((name) => [name.toLowerCase(), type] as const)));
}

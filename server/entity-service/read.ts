import { days, toColumns, type Db } from '../db.ts';
import { join, quote, Sql, sql, type SqlValue } from '../sql.ts';
import { asAnswer, type Node } from './answer.ts';
import type { Relation, Type } from './model.ts';
import { badQuery, type Path, type Query } from './odata.ts';
import { relationOf, Select } from './select.ts';
import type { Sight } from './sight.ts';
import { fromColumn } from './values.ts';

type Columns = Record<string, SqlValue>;
/** Relations to follow, each with those to follow from there. */
type Tree = Map<string, Tree>;

/** Where a query reads: the whole table, or the rows that a rule selects or makes. */
export function sourceOf(type: Type, selection: Sql | object[] | undefined): Sql {
  const table = new Sql(quote(type.name));
  if (!selection) return table;
  if (selection instanceof Sql) return sql`(SELECT * FROM ${table} WHERE ${selection})`;
  const columns = [...type.fields.keys()].map((field) => sql`value ->> ${field} AS ${new Sql(quote(field))}`);
  const rows = JSON.stringify(selection.map((row) => toColumns(type, row)));
  return sql`(SELECT ${join(columns, ', ')} FROM json_each(${rows}))`;
}

/** Answers a query as the entity client reads it: rows of the model, or plain rows for a projection. */
export function read(db: Db, type: Type, source: Sql, query: Query, sight: Sight): unknown {
  const select = new Select(type, sight);
  const where = query.filter ? select.where(query.filter) : sql`TRUE`;
  const order = query.order.map(({ path, descending }) => select.order(path, descending));
  const keys = type.key.map((field) => select.column([field]).sql);
  const projection = query.select.map((path) => ({ name: path.join('_'), ...select.column(path) }));
  const columns = projection.map((column) => sql`${column.sql} AS ${new Sql(quote(column.name))}`);

  const from = sql`FROM ${sight.narrow(type, source)} ${new Sql(select.alias)} ${select.joins} WHERE ${where}`;
  const rows = all(
    db,
    sql`SELECT ${columns.length ? join(columns, ', ') : new Sql(`${select.alias}.*`)} ${from}
      ORDER BY ${join([...order, ...keys], ', ')} LIMIT ${query.top ?? -1} OFFSET ${query.skip}`,
  );
  const results = projection.length
    ? rows.map((row) =>
        Object.fromEntries(projection.map(({ name, kind }) => [name, fromColumn(kind, row[name]!)])),
      )
    : asAnswer(expand(db, type, rows, query.expand, sight));
  if (!query.count) return results;
  return { Results: results, InlineCount: all(db, sql`SELECT count(*) AS n ${from}`)[0]!['n'] };
}

function all(db: Db, { text, values }: Sql): Columns[] {
  try {
    return db.prepare(text).all(...values) as Columns[];
  } catch (error) {
    // What names and values can't do wrong any more: SQLite has limits for a statement's size.
    if (/^(Expression tree is too large|too many |at most )/.test((error as Error).message))
      badQuery('trop de conditions');
    throw error;
  }
}

/** Makes the rows into nodes and reads what was asked to come with them: one statement a relation. */
function expand(db: Db, type: Type, rows: readonly Columns[], paths: readonly Path[], sight: Sight): Node[] {
  const tree: Tree = new Map();
  for (const path of paths) {
    let branch = tree;
    for (const name of path) {
      const next = branch.get(name) ?? new Map();
      branch.set(name, next);
      branch = next;
    }
  }
  // The same row is the same node wherever it is reached.
  const known = new Map<Type, Map<unknown, Node>>();
  const nodesOf = (type: Type, rows: readonly Columns[]) => {
    const nodes = known.get(type) ?? new Map<unknown, Node>();
    known.set(type, nodes);
    return rows.map((row) => {
      const key =
        type.key.length === 1
          ? same(row[type.key[0]!])
          : type.key.map((field) => same(row[field])).join('\0');
      let node = nodes.get(key);
      if (!node) nodes.set(key, (node = { type, row, links: undefined }));
      return node;
    });
  };
  const grow = (nodes: readonly Node[], tree: Tree) => {
    for (const [name, branch] of tree) {
      if (!nodes.length) return;
      const relation = relationOf(nodes[0]!.type, name);
      // Years of a whole house would come at once: who wants many people's days asks for the days.
      if (relation.many && relation.to.name in days && nodes.length > 1)
        badQuery(`« ${name} » de plusieurs lignes à la fois`);
      const near = nodesOf(relation.to, related(db, relation, nodes, sight));
      link(relation, nodes, near);
      grow(near, branch);
    }
  };
  const nodes = nodesOf(type, rows);
  grow(nodes, tree);
  return nodes;
}

function related(db: Db, { to, from, target }: Relation, nodes: readonly Node[], sight: Sight): Columns[] {
  const wanted = [...new Set(nodes.map(({ row }) => row[from]))].filter((value) => value !== null);
  const keys = new Sql(to.key.map(quote).join());
  return all(
    db,
    sql`SELECT * FROM ${sight.narrow(to)} WHERE ${new Sql(quote(target))} IN ${wanted} ORDER BY ${keys}`,
  );
}

function link({ name, from, target, many }: Relation, nodes: readonly Node[], near: readonly Node[]) {
  const groups = new Map<unknown, Node[]>();
  for (const node of near) {
    const value = same(node.row[target]);
    const group = groups.get(value);
    if (group) group.push(node);
    else groups.set(value, [node]);
  }
  for (const node of nodes) {
    const group = groups.get(same(node.row[from])) ?? [];
    (node.links ??= {})[name] = many ? group : (group[0] ?? null);
  }
}

/** Keys compare without case, as in the database. */
const same = (value: unknown) => (typeof value === 'string' ? value.toLowerCase() : value);

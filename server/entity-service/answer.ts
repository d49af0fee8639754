import { namespace } from '#domain/entities/index';
import type { SqlValue } from '../sql.ts';
import type { Type } from './model.ts';
import { fromColumns } from './values.ts';

/** A row with what was expanded from it. */
export interface Node {
  readonly type: Type;
  readonly row: Record<string, SqlValue>;
  links: Record<string, Node | readonly Node[] | null> | undefined;
}

/** Writes nodes as the entity client reads them: each row once, with a number, and by that number wherever it returns. */
export function asAnswer(nodes: readonly Node[]): object[] {
  const numbers = new Map<Node, string>();
  const write = (node: Node): object => {
    const number = numbers.get(node);
    if (number) return { $ref: number };
    const $id = String(numbers.size + 1);
    numbers.set(node, $id);
    // Completed in place: copies of ten thousand rows would take longer than reading them.
    const answer = fromColumns(node.type, node.row);
    answer['$id'] = $id;
    answer['$type'] = typeText(node.type);
    for (const name in node.links) {
      const link = node.links[name]!;
      answer[name] = link === null ? null : Array.isArray(link) ? link.map(write) : write(link as Node);
    }
    return answer;
  };
  return nodes.map(write);
}

const typeText = (type: Type) => `${namespace}.${type.name}, ${namespace}`;

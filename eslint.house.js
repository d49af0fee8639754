import { globSync, readFileSync } from 'node:fs';
import { dirname, join, relative } from 'node:path';

const root = import.meta.dirname;

/** The rooms of the house and what each may import besides itself. */
const rooms = {
  domain: [],
  bridge: [],
  kit: [],
  shell: ['domain', 'bridge', 'kit'],
  'app/common': ['domain', 'bridge', 'kit'],
  'app/services': ['app/common', 'domain', 'bridge', 'kit'],
  'app/layout': ['app/services', 'app/common', 'domain', 'bridge', 'kit'],
  'app/controllers': ['app/layout', 'app/services', 'app/common', 'domain', 'bridge', 'kit'],
  app: ['app/controllers', 'app/layout', 'app/services', 'app/common', 'domain', 'bridge', 'kit'],
  server: ['domain', 'bridge', 'kit'],
  e2e: ['server', 'domain', 'bridge', 'kit'],
};
const roomOf = (path) => Object.keys(rooms).find((room) => path.startsWith(`${room}/`));

/** Folders of the back-end that run it: areas stand on them, and hang into them by themselves. */
const engine = /^server\/(accounts|demo|entity-service|files|http|hubs|paper)\//;
/** `app/controllers/enfants/modal/x.ts` stands in the area `enfants`. */
const areaOf = (path) =>
  engine.test(path) ? undefined : /^(?:app\/controllers|server)\/([^/]+)\//.exec(path)?.[1];

/** The path from the root of what a file imports by this name; packages have none. */
const targetOf = (file, name) =>
  name.startsWith('#') ? `${name.slice(1)}.ts` : name.startsWith('.') ? join(dirname(file), name) : undefined;

/** Which files each file of the back-end and of the screens needs at run time: types alone make no circle. */
let needed;
function graph() {
  if (needed) return needed;
  needed = new Map();
  const statement = /^(?:import|export)\s+(?!type\s)([^'";]*?)\s*from\s+'([^']+)'/gm;
  const typesOnly = /^\{(\s*type\s[^,}]*,?)*\s*\}$/;
  for (const file of globSync('{domain,bridge,kit,shell,app,server}/**/*.ts', { cwd: root })) {
    const targets = readFileSync(join(root, file), 'utf8')
      .matchAll(statement)
      .filter(([, names]) => !typesOnly.test(names.trim()))
      .map(([, , name]) => targetOf(file, name))
      .filter(Boolean);
    needed.set(file, [...targets]);
  }
  return needed;
}

/** The way from a file back to itself. */
function circleOf(start) {
  const cameFrom = new Map();
  const waiting = [start];
  for (const file of waiting) {
    for (const next of graph().get(file) ?? []) {
      if (next === start) {
        const way = [start];
        for (let at = file; at !== start; at = cameFrom.get(at)) way.unshift(at);
        return [start, ...way];
      }
      if (cameFrom.has(next)) continue;
      cameFrom.set(next, file);
      waiting.push(next);
    }
  }
  return undefined;
}

/** Whether a file of one area needs one of the other. */
function needs(area, other, room) {
  return [...graph()].some(
    ([file, targets]) =>
      roomOf(file) === room && areaOf(file) === area && targets.some((target) => areaOf(target) === other),
  );
}

export const houseRule = {
  create(context) {
    const file = relative(root, context.filename);
    const check = (node) => {
      const name = node.source?.value;
      const target = typeof name === 'string' ? targetOf(file, name) : undefined;
      if (!target) return;
      const [from, to] = [roomOf(file), roomOf(target)];
      if (from && to && from !== to && !rooms[from].includes(to)) {
        context.report({
          node,
          message: `${from} must not import ${to}: imports go upwards in the house only.`,
        });
      }
      const [area, other] = [areaOf(file), areaOf(target)];
      if (!area || !other || area === other || from !== to) return;
      if (from === 'app/controllers' && !target.startsWith(`app/controllers/${other}/service/`)) {
        context.report({ node, message: `Use the area ${other} through its service/ folder.` });
      }
      if (!/\.(test|spec)\.ts$/.test(file) && needs(other, area, from)) {
        context.report({
          node,
          message: `${area} and ${other} need each other: move what both use to a third place.`,
        });
      }
    };
    return {
      Program(node) {
        const circle = graph().has(file) && circleOf(file);
        if (circle)
          context.report({ node, message: `Files that need each other at run time: ${circle.join(' → ')}` });
      },
      ImportDeclaration: check,
      ImportExpression: check,
      ExportNamedDeclaration: check,
      ExportAllDeclaration: check,
    };
  },
};

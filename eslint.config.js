import js from '@eslint/js';
import angular from 'angular-eslint';
import { defineConfig } from 'eslint/config';
import { dirname, relative, resolve } from 'node:path';
import ts from 'typescript-eslint';

const view = 'ClassDeclaration:has(> Decorator[expression.callee.name=/^(Component|Directive)$/])';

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
/** `app/controllers/enfants/modal/x.ts` stands in the area `enfants`. */
const areaOf = (path) => /^app\/controllers\/([^/]+)\//.exec(path)?.[1];

const houseRule = {
  create(context) {
    const file = relative(import.meta.dirname, context.filename);
    const check = (node) => {
      const name = node.source?.value;
      if (typeof name !== 'string' || !/^[.#]/.test(name)) return;
      const target = name.startsWith('#')
        ? name.slice(1)
        : relative(import.meta.dirname, resolve(dirname(context.filename), name));
      const [from, to] = [roomOf(file), roomOf(target)];
      if (from && to && from !== to && !rooms[from].includes(to)) {
        context.report({
          node,
          message: `${from} must not import ${to}: imports go upwards in the house only.`,
        });
      }
      const [area, other] = [areaOf(file), areaOf(target)];
      if (area && other && area !== other && !target.startsWith(`app/controllers/${other}/service/`)) {
        context.report({ node, message: `Use the area ${other} through its service/ folder.` });
      }
    };
    return {
      ImportDeclaration: check,
      ImportExpression: check,
      ExportNamedDeclaration: check,
      ExportAllDeclaration: check,
    };
  },
};

export default defineConfig(
  { ignores: ['dist/', '.angular/', 'node_modules/'] },
  {
    files: ['**/*.ts'],
    extends: [js.configs.recommended, ts.configs.recommended, angular.configs.tsRecommended],
    processor: angular.processInlineTemplates,
    plugins: { house: { rules: { imports: houseRule } } },
    rules: {
      'house/imports': 'error',
      '@typescript-eslint/no-unused-vars': ['error', { argsIgnorePattern: '^_', ignoreRestSiblings: true }],
      'no-restricted-syntax': [
        'error',
        {
          selector: `${view} > ClassBody > :matches(PropertyDefinition, AccessorProperty)[readonly!=true][declare!=true], ${view} TSParameterProperty[readonly!=true]`,
          message: 'State of a view lives in signals: make the field readonly.',
        },
      ],
    },
  },
  {
    files: ['**/*.html'],
    extends: [angular.configs.templateRecommended, angular.configs.templateAccessibility],
  },
);

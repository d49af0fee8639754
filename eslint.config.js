import js from '@eslint/js';
import angular from 'angular-eslint';
import { defineConfig } from 'eslint/config';
import ts from 'typescript-eslint';
import { houseRule } from './eslint.house.js';

const view = 'ClassDeclaration:has(> Decorator[expression.callee.name=/^(Component|Directive)$/])';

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
    // A promise that nobody awaits hides its failure. Tests await what they look at.
    files: ['**/*.ts'],
    ignores: ['**/*.{test,spec}.ts'],
    languageOptions: { parserOptions: { projectService: true, tsconfigRootDir: import.meta.dirname } },
    rules: {
      '@typescript-eslint/no-floating-promises': 'error',
      '@typescript-eslint/no-misused-promises': 'error',
    },
  },
  {
    files: ['**/*.html'],
    extends: [angular.configs.templateRecommended, angular.configs.templateAccessibility],
  },
);

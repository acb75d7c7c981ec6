import angular from 'angular-eslint';
import { defineConfig } from 'eslint/config';
import tseslint from 'typescript-eslint';
import { floors } from './scripts/floors.mjs';

const plugins = {
  group: ['@capacitor/*', '@capacitor-*/*', '@capawesome/*'],
  message: 'Call a wrapper of base/device.',
};
const http = { group: ['@angular/common/http'], message: 'Requests go through the API service.' };

export default defineConfig(
  { ignores: ['dist/', '.angular/', '.dev/', 'android/', 'ios/', 'test-results/', 'playwright-report/'] },
  {
    files: ['**/*.ts'],
    extends: [tseslint.configs.recommended],
    rules: {
      '@typescript-eslint/no-unused-vars': ['error', { argsIgnorePattern: '^_', varsIgnorePattern: '^_' }],
    },
  },
  {
    files: ['src/**/*.ts'],
    extends: [angular.configs.tsRecommended],
    processor: angular.processInlineTemplates,
    rules: {
      '@typescript-eslint/no-restricted-imports': [
        'error',
        {
          paths: [
            {
              name: '@ionic/angular',
              message:
                "Import each part from its own entry point: '@ionic/angular/ion-button'. The start loads the rest.",
              allowTypeImports: true,
            },
            {
              name: '@ionic/angular/ion-tabs',
              message: 'It loads all of Ionic that any page uses. `TabsComponent` does without.',
            },
          ],
        },
      ],
      '@angular-eslint/component-selector': 'off',
      '@angular-eslint/prefer-on-push-component-change-detection': 'off',
      'no-restricted-syntax': [
        'error',
        {
          // Pages work on shared, changing model objects, which on-demand checking would miss.
          selector:
            "Decorator > CallExpression[callee.name='Component'] > ObjectExpression:not(:has(> Property[key.name='changeDetection']))",
          message: 'State `changeDetection: ChangeDetectionStrategy.Eager`.',
        },
        {
          selector: 'ClassDeclaration[superClass.callee.name=/^(model|extended)$/] PropertyDefinition[static=false]',
          message: 'A field of a model belongs into its table of fields.',
        },
      ],
    },
  },
  {
    files: ['src/**/*.ts'],
    ignores: ['**/*.spec.ts', 'src/testing/**'],
    rules: {
      'no-restricted-properties': [
        'error',
        ...['toSorted', 'toReversed', 'toSpliced', 'with'].map(property => ({
          property,
          message: 'iOS 15 has no such method: change a copy.',
        })),
      ],
    },
  },
  { files: ['src/**/*.html'], extends: [angular.configs.templateRecommended] },
  {
    files: ['src/app/{pages,components}/**/*.ts'],
    rules: { 'no-restricted-imports': ['error', { patterns: [plugins, http] }] },
  },
  {
    files: ['src/app/**/*.ts'],
    ignores: ['**/*.spec.ts'],
    plugins: { floors },
    rules: { 'floors/no-way-up': 'error' },
  },
  {
    // The development host and the journeys read records of any form.
    files: ['dev/**/*.ts', 'e2e/**/*.ts'],
    rules: { '@typescript-eslint/no-explicit-any': 'off' },
  },
);

/*
 * Sets the lint rules for the TypeScript and the templates, and enforces which folders of src/app
 * may import from which. The folder lists are turned into element types by one helper and into
 * import permissions by the other. Since everything not permitted is disallowed, a new folder has
 * to be added to one of the lists before its imports are governed as intended.
 */
import angular from 'angular-eslint';
import boundaries from 'eslint-plugin-boundaries';
import { defineConfig, globalIgnores } from 'eslint/config';
import typescript from 'typescript-eslint';

/** The layers of src/app, lowest first. Each may import from those before it. Modules may import from all, but not each other. */
const LAYERS = [
  'photos',
  'people',
  'places',
  'orders',
  'records',
  'permits',
  'confined-work',
  'high-risk-work',
  'offline-store',
  'sign-in',
];
const MODULES = ['home', 'confined-space', 'high-risk', 'compliance', 'site-checklists', 'offline'];

/**
 * The folder name doubles as the type: photos stands for src/app/photos.
 */
const types = (folders) => folders.map((type) => ({ type, pattern: `src/app/${type}` }));
/**
 * Builds one permission. A layer gets core, the layers up to its own index and so itself: places,
 * at index 2, may import from core, photos, people and places.
 */
const allow = (from, to) => ({
  from: { element: { type: from } },
  allow: { to: { element: { types: to } } },
});

/**
 * Names starting with an underscore may stay unused, and a parameter may be an empty pattern, as
 * in tests that need no fixture.
 */
export default defineConfig(
  globalIgnores(['dist', '.angular', 'android', 'ios', 'test-results']),
  {
    files: ['**/*.ts'],
    extends: [typescript.configs.recommended],
    languageOptions: { parserOptions: { projectService: true } },
    rules: {
      '@typescript-eslint/no-floating-promises': 'error',
      '@typescript-eslint/no-unused-vars': ['error', { varsIgnorePattern: '^_' }],
      'no-empty-pattern': ['error', { allowObjectPatternsAsParameters: true }],
      '@typescript-eslint/no-restricted-imports': [
        'error',
        {
          name: '@ionic/angular',
          allowTypeImports: true,
          message:
            'Import each part from its own path, such as "@ionic/angular/ion-icon": all parts load together here.',
        },
      ],
    },
  },
  {
    files: ['src/**/*.ts'],
    extends: [angular.configs.tsRecommended],
    processor: angular.processInlineTemplates,
    rules: {
      '@angular-eslint/component-selector': 'off',
      '@angular-eslint/directive-selector': 'off',
      '@angular-eslint/component-class-suffix': ['error', { suffixes: ['Component', 'Page'] }],
    },
  },
  {
    files: ['src/**/*.html'],
    extends: [angular.configs.templateRecommended, angular.configs.templateAccessibility],
  },
  {
    files: ['src/app/**/*.ts'],
    plugins: { boundaries },
    settings: {
      'import/resolver': { node: { extensions: ['.ts', '.js', '.json'] } },
      'boundaries/elements': types(['core', ...LAYERS, ...MODULES]),
    },
    rules: {
      'boundaries/dependencies': [
        'error',
        {
          default: 'disallow',
          message: '{{ from.element.types.[0] }} must not know {{ to.element.types.[0] }}',
          policies: [
            allow('core', ['core']),
            ...LAYERS.map((layer, index) => allow(layer, ['core', ...LAYERS.slice(0, index + 1)])),
            ...MODULES.map((module) => allow(module, ['core', ...LAYERS, module])),
          ],
        },
      ],
    },
  },
);

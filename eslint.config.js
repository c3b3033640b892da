import vue from 'eslint-plugin-vue'
import tseslint from 'typescript-eslint'

export default tseslint.config(
  { ignores: ['dist', 'components.d.ts', 'test-results'] },
  ...tseslint.configs.recommended,
  ...vue.configs['flat/essential'],
  {
    files: ['**/*.vue'],
    languageOptions: { parserOptions: { parser: tseslint.parser } },
    rules: {
      // A screen has the name of its route.
      'vue/multi-word-component-names': 'off',
      'vue/block-order': ['error', { order: ['script', 'template', 'style'] }],
      'vue/block-lang': ['error', { script: { lang: 'ts' } }],
      'vue/no-v-html': 'error',
      'vue/no-unused-emit-declarations': 'error',
      'vue/prefer-true-attribute-shorthand': 'error',
      'vue/v-on-event-hyphenation': ['error', 'always'],
    },
  },
  { rules: { '@typescript-eslint/no-unused-expressions': 'off', '@typescript-eslint/only-throw-error': 'off', '@typescript-eslint/no-unused-vars': ['error', { argsIgnorePattern: '^_' }] } },
)

/*
 * Lints short snippets as if they stood at the given paths and expects a certain complaint about
 * each. The path matters as much as the text, because it decides which rules apply and where
 * relative imports lead. The rows only prove that a rule strikes, not that it spares correct code.
 */
import { ESLint } from 'eslint'
import { expect, it } from 'vitest'

/**
 * Without options, ESLint loads the project's own config, so the rows test the real rules. All
 * rows share this instance.
 */
const eslint = new ESLint()

/**
 * Vue pages need a block around the code, or the parser wouldn't see it as script. The text goes
 * in unescaped.
 */
const script = (text: string) => `<script setup lang="ts">\n${text}\n</script>\n`
const template = (text: string) => `<template>\n  ${text}\n</template>\n`

/**
 * The depth of this path counts: from here, `../../composables` is `src/composables`, and
 * `../../../sandbox` leaves `src`.
 */
const servicesFile = 'src/services/payment/some.ts'
/**
 * From here, `../venues` is another feature, while `../../utils` is `src/utils`.
 */
const featureFile = 'src/features/fees/some.ts'
const pageFile = 'src/features/fees/pages/SomeBill.vue'

// Each row holds a path, the code and a part of the expected message. The first two fill the
// test's name.
it.each([
  [servicesFile, 'import MeEmpty from \'@/components/MeEmpty.vue\'', 'services/ lies below'],
  [servicesFile, 'export * from \'../../composables/useLoader.ts\'', 'services/ lies below'],
  [servicesFile, 'export const load = () => import(\'@/features/fees/api/bills\')', 'services/ lies below'],
  [servicesFile, 'export { allRoutes } from \'@/routes\'', 'services/ lies below'],
  [servicesFile, 'export * from \'../../../sandbox/http.ts\'', 'The app is built without this'],
  [servicesFile, 'export * from \'~/sandbox/http\'', 'The app is built without this'],
  [featureFile, 'export * from \'@/features/venues/api/venue\'', 'Features don\'t know each other'],
  [featureFile, 'export * from \'../venues/api/venue.ts\'', 'Features don\'t know each other'],
  [featureFile, 'export const load = () => import(\'@/features/home/routes\')', 'Features don\'t know each other'],
  [featureFile, 'export type Venue = import(\'@/features/venues/api/venue\').Venue', 'Features don\'t know each other'],
  ['src/features/orders/some.ts', 'export * from \'@/features/home/routes\'', 'Features don\'t know each other'],
  [featureFile, 'import { sendOnce } from \'@/services/sendOnce\'', 'Use useSend'],
  [featureFile, 'export * from \'../../utils/money\'', 'Further away'],
  ['src/features/fees/pages/older/some.ts', 'export * from \'../../api/bills\'', 'Further away'],

  [featureFile, 'export const start = new Date()', 'The phone\'s own'],
  [pageFile, template('<p>{{ Date.now() }}</p>'), 'The phone\'s own'],
  [featureFile, 'export { default } from \'dayjs\'', 'Import it from @/platform/dayjs'],
  [pageFile, script('export const rules = [{ required: true, message: \'请填写\' }]'), 'Use required(…)'],
  [pageFile, template('<van-field :rules="[{ required: true, message: \'请填写\' }]" />'), 'Use required(…)'],
  [pageFile, template('<li @click="open">账单</li>'), 'Use press-area'],
  [pageFile, template('<van-field type="digit" />'), 'Use number-field'],
  [featureFile, 'export const sorted = [2, 1].toSorted()', 'Too new for some browsers'],
  [featureFile, 'export const found = await Promise.try(ask)', '\'Promise.try\''],

  [pageFile, script('async function open() {\n  await pay()\n  push(\'/pages/home/home\')\n}'), 'The user may have left'],
  [pageFile, script('const open = () => pay().then(() => push(\'/pages/home/home\'))'), 'The user may have left'],
  [pageFile, script('const open = () => pay().then(back)'), 'The user may have left'],
  [pageFile, script('async function load() {\n  address.value ??= await findDefault()\n}'), 'wait first'],

  ['sandbox/some.ts', 'export const some = { a: 1, a: 2 }', 'Duplicate key'],
  [pageFile, template('<div v-html="text" />'), '\'v-html\''],
  [pageFile, template('<MeEmpty />'), 'Component name "MeEmpty" is not kebab-case'],
])('complains about %s: %s', async (filePath, text, complaint) => {
  // One text gives one result, so the first entry holds all messages.
  const [{ messages }] = await eslint.lintText(`${text}\n`, { filePath })
  // Further complaints about a snippet don't matter, but without a message that contains the
  // expected words, the test fails.
  expect(messages.map(({ message }) => message)).toContainEqual(expect.stringContaining(complaint))
})

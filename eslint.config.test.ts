import { ESLint } from 'eslint'
import { expect, it } from 'vitest'

const eslint = new ESLint()

const script = (text: string) => `<script setup lang="ts">\n${text}\n</script>\n`
const template = (text: string) => `<template>\n  ${text}\n</template>\n`

const ground = 'src/services/payment/some.ts'
const helper = 'src/features/fees/some.ts'
const screen = 'src/features/fees/pages/SomeBill.vue'

/** Forbidden code, with the beginning of the linter's message. */
it.each([
  [ground, 'import MeEmpty from \'@/components/MeEmpty.vue\'', 'services/ lies below'],
  [ground, 'export * from \'../../composables/useLoader.ts\'', 'services/ lies below'],
  [ground, 'export const load = () => import(\'@/features/fees/api/bills\')', 'services/ lies below'],
  [ground, 'export { allRoutes } from \'@/routes\'', 'services/ lies below'],
  [ground, 'export * from \'../../../sandbox/http.ts\'', 'The app is built without this'],
  [helper, 'export * from \'@/features/venues/api/venue\'', 'Features don\'t know each other'],
  [helper, 'export * from \'../venues/api/venue.ts\'', 'Features don\'t know each other'],
  [helper, 'export const load = () => import(\'@/features/home/routes\')', 'Features don\'t know each other'],
  [helper, 'export type Venue = import(\'@/features/venues/api/venue\').Venue', 'Features don\'t know each other'],
  ['src/features/orders/some.ts', 'export * from \'@/features/home/routes\'', 'Features don\'t know each other'],
  [helper, 'import { sendOnce } from \'@/services/sendOnce\'', 'Use useSend'],
  [helper, 'export * from \'../../utils/money\'', 'Further away'],
  ['src/features/fees/pages/older/some.ts', 'export * from \'../../api/bills\'', 'Further away'],

  [helper, 'export const start = new Date()', 'The phone\'s own'],
  [screen, template('<p>{{ Date.now() }}</p>'), 'The phone\'s own'],
  [helper, 'export { default } from \'dayjs\'', 'Import it from @/platform/dayjs'],
  [screen, script('export const rules = [{ required: true, message: \'请填写\' }]'), 'Use required(…)'],
  [screen, template('<van-field :rules="[{ required: true, message: \'请填写\' }]" />'), 'Use required(…)'],
  [screen, template('<li @click="open">账单</li>'), 'Use press-area'],
  [screen, template('<van-field type="digit" />'), 'Use number-field'],
  [helper, 'export const sorted = [2, 1].toSorted()', 'Too new for some browsers'],
  [helper, 'export const found = await Promise.try(ask)', '\'Promise.try\''],

  [screen, script('async function open() {\n  await pay()\n  push(\'/pages/home/home\')\n}'), 'The user may have left'],
  [screen, script('const open = () => pay().then(() => push(\'/pages/home/home\'))'), 'The user may have left'],
  [screen, script('const open = () => pay().then(back)'), 'The user may have left'],
  [screen, script('const { data, load } = useLoader(getBill)') + template('<load-status @retry="load" />'), 'Nobody calls load() first'],

  ['sandbox/some.ts', 'export const some = { a: 1, a: 2 }', 'Duplicate key'],
  [screen, template('<div v-html="text" />'), '\'v-html\''],
  [screen, template('<MeEmpty />'), 'Component name "MeEmpty" is not kebab-case'],
])('complains about %s: %s', async (filePath, text, complaint) => {
  const [{ messages }] = await eslint.lintText(`${text}\n`, { filePath })
  expect(messages.map(({ message }) => message)).toContainEqual(expect.stringContaining(complaint))
})

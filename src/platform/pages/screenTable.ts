import type { Component } from 'vue'

export type Screens = Record<string, (() => Promise<{ default: Component }>) | undefined>

/** Screens have lower-case names; a capital names a part of a screen, but for these few routes. */
export const screens = {
  ...import.meta.glob('/src/packages/**/[a-z]*.vue'),
  ...import.meta.glob([
    '/src/packages/pagespropertyServices/{PropertyRecords,RentalBorrow}/**/*.vue',
    '/src/packages/wflow/{my/UserAgent,submit/InitiateProcess,components/form/sub/ProcessSelect}.vue',
  ]),
} as Screens

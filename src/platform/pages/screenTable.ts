import type { Component } from 'vue'

export type Screens = Record<string, (() => Promise<{ default: Component }>) | undefined>

/** A folder with a capital holds the parts of the screen beside it. */
export const screens = import.meta.glob(['/src/features/*/pages/**/*.vue', '!/src/features/*/pages/**/[A-Z]*/**']) as Screens

import type { Connect, Plugin } from 'vite'
import { createSandbox as create } from './http.ts'
import { account } from './account.ts'
import { agreements } from './agreements.ts'
import { dictionary } from './dictionaries.ts'
import { catalogue } from './catalogue.ts'
import { houses } from './houses.ts'
import { healthyDiet } from './healthyDiet.ts'
import { pictures } from './pictures.ts'

/** A new world of its own. */
export const createSandbox = () => create([
  account,
  houses,
  catalogue,
  dictionary,
  pictures,
  agreements,
  healthyDiet,
])

/** The sandbox in the same process and port as the app. */
export function sandboxPlugin(sandbox = createSandbox()): Plugin {
  const serve = (server: { middlewares: Connect.Server }) => void server.middlewares.use(sandbox.handle)
  return { name: 'welmo-sandbox', configureServer: serve, configurePreviewServer: serve }
}

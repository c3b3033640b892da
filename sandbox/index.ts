import type { Connect, Plugin } from 'vite'
import * as families from './families.ts'
import { createSandbox as create } from './http.ts'

/** A new world of its own. */
export const createSandbox = () => create(Object.values(families))

/** The sandbox in the same process and port as the app. */
export function sandboxPlugin(sandbox = createSandbox()): Plugin {
  const serve = (server: { middlewares: Connect.Server }) => void server.middlewares.use(sandbox.handle)
  return { name: 'welmo-sandbox', configureServer: serve, configurePreviewServer: serve }
}

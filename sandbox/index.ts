import { setDefaultResultOrder } from 'node:dns'
import type { Connect, Plugin } from 'vite'
// The sandbox uses the communities' time zone, wherever it runs.
import '../src/platform/dayjs.ts'
import * as modules from './modules.ts'
import type { AnswerVariation } from './guarantees.ts'
import { createSandbox as create } from './http.ts'

// The partners' sites are at 127.0.0.1. On some machines, "localhost" would be another address.
setDefaultResultOrder('ipv4first')

/** Makes a sandbox with a new world. It gives all guarantees, unless `variation` switches some off. */
export const createSandbox = (variation?: AnswerVariation) => create(Object.values(modules), variation)

/** Serves the sandbox from the app's own server and port. */
export function sandboxPlugin(sandbox = createSandbox()): Plugin {
  const serve = (server: { middlewares: Connect.Server }) => void server.middlewares.use(sandbox.handle)
  return { name: 'welmo-sandbox', configureServer: serve, configurePreviewServer: serve }
}

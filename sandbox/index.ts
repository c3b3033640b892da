import { setDefaultResultOrder } from 'node:dns'
import type { Connect, Plugin } from 'vite'
// This import makes dayjs use China's time, wherever the sandbox runs.
import '../src/platform/dayjs.ts'
import * as modules from './modules.ts'
import type { AnswerVariation } from './guarantees.ts'
import { createSandbox as create } from './http.ts'

// The partners' sites are at 127.0.0.1, on the same server. Without this line, the server would listen only at another address on some
// machines.
setDefaultResultOrder('ipv4first')

/** Makes a sandbox with a new world. It gives all guarantees, unless `variation` switches some off. */
export const createSandbox = (variation?: AnswerVariation) => create(Object.values(modules), variation)

/** Serves the sandbox from the app's own server and port. */
export function sandboxPlugin(sandbox = createSandbox()): Plugin {
  const serve = (server: { middlewares: Connect.Server }) => void server.middlewares.use(sandbox.handle)
  return { name: 'welmo-sandbox', configureServer: serve, configurePreviewServer: serve }
}

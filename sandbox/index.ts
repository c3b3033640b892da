import { setDefaultResultOrder } from 'node:dns'
import type { Connect, Plugin } from 'vite'
// This import makes dayjs use China's time, wherever the sandbox runs.
import '../src/platform/dayjs.ts'
import * as modules from './modules.ts'
import type { AnswerVariation } from './guarantees.ts'
import { createSandbox as create } from './http.ts'

// Without this line, some machines would serve only ::1, but the partners' simulated sites open at 127.0.0.1.
setDefaultResultOrder('ipv4first')

/** Makes a sandbox with a new world. `variation` makes its answers vary like those of real servers. */
export const createSandbox = (variation?: AnswerVariation) => create(Object.values(modules), variation)

/** Serves the sandbox from the app's own server and port. */
export function sandboxPlugin(sandbox = createSandbox()): Plugin {
  const serve = (server: { middlewares: Connect.Server }) => void server.middlewares.use(sandbox.handle)
  return { name: 'welmo-sandbox', configureServer: serve, configurePreviewServer: serve }
}

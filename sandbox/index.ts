import { setDefaultResultOrder } from 'node:dns'
import type { Connect, Plugin } from 'vite'
// This import makes dayjs use China's time, wherever the sandbox runs.
import '../src/platform/dayjs.ts'
import * as modules from './modules.ts'
import type { AnswerVariation } from './guarantees.ts'
import { createSandbox as create } from './http.ts'

// Without this line, some machines would serve only ::1, but the partners' simulated sites open at 127.0.0.1.
setDefaultResultOrder('ipv4first')

export const createSandbox = (variation?: AnswerVariation) => create(Object.values(modules), variation)

export function sandboxPlugin(sandbox = createSandbox()): Plugin {
  const serve = (server: { middlewares: Connect.Server }) => void server.middlewares.use(sandbox.handle)
  return { name: 'welmo-sandbox', configureServer: serve, configurePreviewServer: serve }
}

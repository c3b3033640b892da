import { setDefaultResultOrder } from 'node:dns'
import type { Connect, Plugin } from 'vite'
// Its dates are the communities' too, wherever it runs.
import '../src/platform/dayjs.ts'
import * as families from './families.ts'
import type { Gone } from './habits.ts'
import { createSandbox as create } from './http.ts'

// The partners are at 127.0.0.1, where a server of "localhost" isn't on every machine.
setDefaultResultOrder('ipv4first')

/** A new world of its own, kind unless some of its habits are gone. */
export const createSandbox = (gone?: Gone) => create(Object.values(families), gone)

/** The sandbox in the same process and port as the app. */
export function sandboxPlugin(sandbox = createSandbox()): Plugin {
  const serve = (server: { middlewares: Connect.Server }) => void server.middlewares.use(sandbox.handle)
  return { name: 'welmo-sandbox', configureServer: serve, configurePreviewServer: serve }
}

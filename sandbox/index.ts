import { setDefaultResultOrder } from 'node:dns'
import type { Connect, Plugin } from 'vite'
// The sandbox uses the communities' time zone, wherever it runs.
import '../src/platform/dayjs.ts'
import * as families from './families.ts'
import type { Gone } from './habits.ts'
import { createSandbox as create } from './http.ts'

// The partners' sites are at 127.0.0.1. On some machines, "localhost" would be another address.
setDefaultResultOrder('ipv4first')

/** Makes a sandbox with a new world. It has all its good habits, unless `gone` switches some off. */
export const createSandbox = (gone?: Gone) => create(Object.values(families), gone)

/** Serves the sandbox from the app's own server and port. */
export function sandboxPlugin(sandbox = createSandbox()): Plugin {
  const serve = (server: { middlewares: Connect.Server }) => void server.middlewares.use(sandbox.handle)
  return { name: 'welmo-sandbox', configureServer: serve, configurePreviewServer: serve }
}

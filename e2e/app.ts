import { test as base } from '@playwright/test'
import type { AddressInfo } from 'node:net'
import { preview } from 'vite'
import { createSandbox, sandboxPlugin } from '../sandbox/index.ts'

/** Each test has the built app and a sandbox of its own, at an own address. */
export const test = base.extend<{ sandbox: ReturnType<typeof createSandbox> }>({
  sandbox: async ({}, use) => use(createSandbox()),
  baseURL: async ({ sandbox }, use) => {
    const server = await preview({ configFile: false, plugins: [sandboxPlugin(sandbox)], preview: { port: 0 }, logLevel: 'error' })
    await use(`http://localhost:${(server.httpServer.address() as AddressInfo).port}`)
    await server.close()
  },
})

export { expect } from '@playwright/test'

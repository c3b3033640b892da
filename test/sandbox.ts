/** The sandbox of this test file: a real server on a free port, with its own world. */
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { createSandbox } from '../sandbox'

export const sandbox = createSandbox()

const server = createServer((request, response) => {
  void sandbox.handle(request, response, () => response.writeHead(404).end())
})
await new Promise<void>(resolve => server.listen(0, 'localhost', resolve))
server.unref()

export const origin = `http://localhost:${(server.address() as AddressInfo).port}`

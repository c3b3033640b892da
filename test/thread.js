/*
 * Runs the worker source at the path in `workerData` in a Node thread, giving it a browser
 * worker's `self` and `postMessage`.
 */
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { pathToFileURL } from 'node:url'
import { parentPort, workerData } from 'node:worker_threads'
import { transformWithOxc } from 'vite'

Object.assign(globalThis, { self: globalThis, postMessage: message => parentPort.postMessage(message) })
parentPort.on('message', data => self.onmessage({ data }))

const { code } = await transformWithOxc(readFileSync(workerData, 'utf8'), workerData)
const folder = `${import.meta.dirname}/../node_modules/.cache`
mkdirSync(folder, { recursive: true })
/**
 * From inside node_modules, the code's package imports still resolve. The process id keeps
 * parallel processes apart.
 */
const file = `${folder}/worker-${process.pid}.mjs`
writeFileSync(file, code)
await import(pathToFileURL(file))

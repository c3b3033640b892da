/**
 * Runs what whoever made a form has written, in a thread of its own, which is ended when a script takes too long. Each call has
 * an interpreter of its own that sees nothing of this thread, and only texts pass its border.
 */
import variant from '@jitl/quickjs-singlefile-browser-release-sync'
import { newQuickJSWASMModuleFromVariant } from 'quickjs-emscripten-core'

const limits = { memoryLimitBytes: 8 << 20, maxStackSizeBytes: 256 << 10 }
/** In ms. Ended with its thread, a loop without end would go on in Safari all the same. */
const timeLimit = 500

/** Runs inside. What is no number stays none: as `null` it would count as 0. */
const frame = `(names, body, given) => {
  const { parse, stringify } = JSON
  const args = parse(given)
  try {
    return stringify({ args, answer: Function(...names, body)(...args) })
  } catch (error) {
    return stringify({ args, failure: String(error) })
  }
}`

const interpreter = newQuickJSWASMModuleFromVariant(variant)

self.onmessage = async ({ data: call }) => {
  try {
    const ready = await interpreter
    const end = performance.now() + timeLimit
    postMessage(String(ready.evalCode(`(${frame})(${call})`, { ...limits, shouldInterrupt: () => performance.now() > end })))
  } catch (error) {
    postMessage(JSON.stringify({ aborted: String(Object(error).message ?? error) }))
  }
}

void interpreter.then((ready) => {
  // The first call takes long, which no script is to blame for.
  ready.evalCode('0')
  postMessage('ready')
})

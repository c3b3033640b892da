/**
 * The thread that runs the scripts of forms. The app ends it when a script takes too long. Each call gets a new interpreter, which
 * sees nothing of this thread: only texts go in and out.
 */
import variant from '@jitl/quickjs-singlefile-browser-release-sync'
import { newQuickJSWASMModuleFromVariant } from 'quickjs-emscripten-core'

const limits = { memoryLimitBytes: 8 << 20, maxStackSizeBytes: 256 << 10 }
/** In ms. Ending the thread alone isn't enough: in Safari an endless loop would still go on. */
const timeLimit = 500

/** This function runs inside the interpreter. */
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
  // The first call is slow. This one takes the time, so that no script has to.
  ready.evalCode('0')
  postMessage('ready')
})

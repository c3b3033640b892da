/**
 * This worker runs the scripts of forms. The app stops it if a script takes too long. Each script runs in a new interpreter. The script
 * can't reach anything outside it: only texts go in and out.
 */
import variant from '@jitl/quickjs-singlefile-browser-release-sync'
import { newQuickJSWASMModuleFromVariant } from 'quickjs-emscripten-core'

const limits = { memoryLimitBytes: 8 << 20, maxStackSizeBytes: 256 << 10 }
/** In ms. The interpreter stops a script after this time. In Safari, an endless loop would go on even after the app stops the worker. */
const timeLimit = 500

/** The code that runs inside the interpreter. It calls the script and returns the result as text. */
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
  // The interpreter's first script is slow. So it runs this trivial one now, and the first real script is fast.
  ready.evalCode('0')
  postMessage('ready')
})

/** Each script has its own interpreter, so that no script can reach anything outside. */
import variant from '@jitl/quickjs-singlefile-browser-release-sync'
import { newQuickJSWASMModuleFromVariant } from 'quickjs-emscripten-core'

const limits = { memoryLimitBytes: 8 << 20, maxStackSizeBytes: 256 << 10 }
/**
 * The time limit of a script in ms. The interpreter must stop endless loops, because in Safari they go on after the app has stopped the
 * worker.
 */
const timeLimit = 500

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
  // The interpreter runs this trivial script now, because its first script is always slow.
  ready.evalCode('0')
  postMessage('ready')
})

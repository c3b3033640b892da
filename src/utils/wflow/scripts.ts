/**
 * Scripts that whoever made a form has written. Each call has an interpreter of its own, and only texts pass its border: a
 * script works on copies of what it is given, and its caller reads back what became of them.
 */
import type { QuickJSWASMModule } from 'quickjs-emscripten-core'
import type { WflowModelDetail } from '@/api/wflowForm'
import { mapItems } from './formItems'

/** In ms: so long nobody can type. */
const timeLimit = 250
const limits = { memoryLimitBytes: 8 << 20, maxStackSizeBytes: 256 << 10 }

let interpreter: QuickJSWASMModule | undefined

async function loadInterpreter() {
  const [{ newQuickJSWASMModuleFromVariant }, { default: variant }] = await Promise.all([
    import('quickjs-emscripten-core'), import('@jitl/quickjs-singlefile-browser-release-sync'),
  ])
  interpreter ??= await newQuickJSWASMModuleFromVariant(variant)
  // The first call takes long, which no script is to blame for.
  interpreter.evalCode('0')
}

const scripted = ['CalcFormula', 'SelectPlus']
/** To be called before a form is shown: the interpreter comes with the first one that has scripts. */
export async function loadScripts({ formItems, formConfig }: Partial<Pick<WflowModelDetail, 'formItems' | 'formConfig'>>) {
  if (formConfig?.ruleJs || [...mapItems(formItems).values()].some(({ name }) => scripted.includes(name))) await loadInterpreter()
}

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
const withoutNaN = (_key: string, value: unknown) => Number.isNaN(value) ? undefined : value
/** Assigned, this key would change what an object is. */
const withoutPrototype = (key: string, value: unknown) => key === '__proto__' ? undefined : value

/** How often each script had to be stopped: it would take its time again with every letter that is typed. */
const stopped = new Map<string, number>()
const mostStops = 3

interface Called<Args> {
  /** The arguments as the script has left them, also when it failed. */
  args: Args
  /** Nothing when it failed. */
  answer?: unknown
}

/** Calls a function with these parameters and this body. A failure is logged, and is nobody else's. */
export function callScript<Args extends unknown[]>(names: string[], body: string, args: Args): Called<Args> {
  const stops = stopped.get(body) ?? 0
  if (stops >= mostStops) return { args }
  const until = Date.now() + timeLimit
  const call = [names, body, JSON.stringify(args, withoutNaN)].map(part => JSON.stringify(part)).join()
  try {
    const text = interpreter!.evalCode(`(${frame})(${call})`, { ...limits, shouldInterrupt: () => Date.now() > until })
    const { failure, ...called } = JSON.parse(String(text), withoutPrototype) as Called<Args> & { failure?: string }
    if (failure) console.warn(`at wflow/scripts: a form's script failed with ${failure}`)
    return called
  } catch (error) {
    stopped.set(body, stops + 1)
    console.warn('at wflow/scripts: a form\'s script was stopped', error)
    return { args }
  }
}

/** What a script has changed in a record that it was given. */
export function changesOf<Values extends object>(before: Values, after: Values): Partial<Values> {
  const text = (value: unknown) => JSON.stringify(value, withoutNaN)
  const keys = Object.keys({ ...before, ...after }) as (keyof Values)[]
  return Object.fromEntries(keys.filter(key => text(before[key]) !== text(after[key])).map(key => [key, after[key]])) as Partial<Values>
}

/** Runs the scripts that belong to a form. Their results must be checked before they are used. */
import type { WflowModelDetail } from './api/wflowForm'
import { asRecord } from '@/utils/shapes'
import { mapItems } from './formItems'
import Interpreter from './interpreter?worker'

/** The time in ms after which the app stops the worker, because the interpreter itself can't stop all scripts. */
const timeLimit = 2000

let interpreter: Promise<Worker> | undefined

function startInterpreter() {
  const started = new Promise<Worker>((resolve, reject) => {
    const worker = new Interpreter()
    worker.onmessage = () => resolve(worker)
    worker.onerror = () => reject(new Error('the interpreter did not load'))
  })
  started.catch(() => (interpreter = undefined))
  return started
}

const scriptedTypes = ['CalcFormula', 'SelectPlus']
/** Call this before the form is shown. */
export async function loadInterpreter({ formItems, formConfig }: Partial<Pick<WflowModelDetail, 'formItems' | 'formConfig'>>) {
  if (formConfig?.ruleJs || [...mapItems(formItems).values()].some(({ name }) => scriptedTypes.includes(name))) {
    await (interpreter ??= startInterpreter())
  }
}

const mostAdded = { letters: 300_000, values: 10_000 }
const valuesIn = (text: string) => text.split(',').length
const isTooMuch = (answer: string, given: string) =>
  answer.length > 2 * given.length + mostAdded.letters || valuesIn(answer) > 2 * valuesIn(given) + mostAdded.values

const run = (worker: Worker, call: string) => new Promise<string>((resolve, reject) => {
  function endThread() {
    worker.terminate()
    interpreter = undefined
    reject(new Error('it took too long'))
  }
  // These 20 ms give the app time to read an answer that has arrived while the app was busy.
  let limit = setTimeout(() => (limit = setTimeout(endThread, 20)), timeLimit)
  worker.onmessage = ({ data }) => {
    clearTimeout(limit)
    resolve(data)
  }
  worker.postMessage(call)
})

/** JSON would turn NaN into `null`, and scripts would compute with that as 0. */
const withoutNaN = (_key: string, value: unknown) => Number.isNaN(value) ? undefined : value
/** Assigning the key "__proto__" would change the prototype of the object. */
const withoutPrototype = (key: string, value: unknown) => key === '__proto__' ? undefined : value

/** A script that has been stopped `mostStops` times doesn't run again, because it would slow down typing. */
const stopped = new Map<string, number>()
const mostStops = 3

interface Called<Args> {
  /** The arguments as the script has changed them, even if it failed later. */
  args: Args
  /** The result of the script. It is missing if the script failed. */
  answer?: unknown
}

const kindOf = (value: unknown) => Array.isArray(value) ? 'list' : typeof (value ?? undefined)

interface Reply { args: unknown[], answer: unknown, failure: string, aborted: string }

async function call<Args extends unknown[]>(body: string, text: string, args: Args): Promise<Called<Args>> {
  const stops = stopped.get(body) ?? 0
  const worker = stops < mostStops && await (interpreter ??= startInterpreter()).catch(() => undefined)
  if (!worker) return { args }
  try {
    const reply = await run(worker, text)
    if (isTooMuch(reply, text)) throw new Error('its answer is too long')
    const { args: changed, answer, failure, aborted } = asRecord<Reply>(JSON.parse(reply, withoutPrototype))
    if (aborted) throw new Error(aborted)
    if (failure) console.warn(`at wflow/scripts: a form's script failed with ${failure}`)
    const kept = (given: unknown, place: number) => kindOf(changed?.[place]) === kindOf(given) ? changed![place] : given
    return { args: args.map(kept) as Args, answer }
  } catch (error) {
    stopped.set(body, stops + 1)
    console.warn('a form\'s script was stopped', error)
    return { args }
  }
}

let lastCall: Promise<unknown> = Promise.resolve()

/** Failures of the script are only logged. */
export function callScript<Args extends unknown[]>(names: string[], body: string, args: Args) {
  const text = [names, body, JSON.stringify(args, withoutNaN)].map(part => JSON.stringify(part)).join()
  const called = lastCall.then(() => call(body, text, args))
  lastCall = called
  return called
}

export function changesOf<Values extends object>(before: Values, after: Values): Partial<Values> {
  const text = (value: unknown) => JSON.stringify(value, withoutNaN)
  const keys = Object.keys({ ...before, ...after }) as (keyof Values)[]
  return Object.fromEntries(keys.filter(key => text(before[key]) !== text(after[key])).map(key => [key, after[key]])) as Partial<Values>
}

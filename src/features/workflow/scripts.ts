/**
 * Runs the scripts that the designer of a form has written. They run in a thread of their own and only get copies. Whatever they
 * hand back has to be checked before it is used.
 */
import type { WflowModelDetail } from './api/wflowForm'
import { asRecord } from '@/utils/shapes'
import { mapItems } from './formItems'
import Interpreter from './interpreter?worker'

/** In ms. It is much longer than the limit in the interpreter itself, so that a busy phone ends no good script. */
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

const scripted = ['CalcFormula', 'SelectPlus']
/** Loads the interpreter if the form has scripts. Call it before the form is shown. */
export async function loadScripts({ formItems, formConfig }: Partial<Pick<WflowModelDetail, 'formItems' | 'formConfig'>>) {
  if (formConfig?.ruleJs || [...mapItems(formItems).values()].some(({ name }) => scripted.includes(name))) {
    await (interpreter ??= startInterpreter())
  }
}

/** A script may add this many letters and values to what it was given. More of them would freeze the page. */
const mostAdded = { letters: 300_000, values: 10_000 }
const valuesIn = (text: string) => text.split(',').length
const isTooMuch = (answer: string, given: string) =>
  answer.length > 2 * given.length + mostAdded.letters || valuesIn(answer) > 2 * valuesIn(given) + mostAdded.values

const run = (worker: Worker, call: string) => new Promise<string>((resolve, reject) => {
  /** Only this stops a script that hangs inside a built-in function. */
  function endThread() {
    worker.terminate()
    interpreter = undefined
    reject(new Error('it took too long'))
  }
  // The app itself may have been busy: an answer that has already come is read within these 20 ms.
  let limit = setTimeout(() => (limit = setTimeout(endThread, 20)), timeLimit)
  worker.onmessage = ({ data }) => {
    clearTimeout(limit)
    resolve(data)
  }
  worker.postMessage(call)
})

const withoutNaN = (_key: string, value: unknown) => Number.isNaN(value) ? undefined : value
/** Assigning this key would change the prototype of the object. */
const withoutPrototype = (key: string, value: unknown) => key === '__proto__' ? undefined : value

/** How often each script was stopped. After `mostStops` it isn't run any more: it would delay the form with every typed letter. */
const stopped = new Map<string, number>()
const mostStops = 3

interface Called<Args> {
  /** The arguments with the script's changes, also when it failed. A list is still a list, and a record still a record. */
  args: Args
  /** Missing when the script failed. */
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

/** The latest script. The next one waits for it. */
let lastCall: Promise<unknown> = Promise.resolve()

/** Runs a function with these parameters and this body. A failure is only logged. */
export function callScript<Args extends unknown[]>(names: string[], body: string, args: Args) {
  const text = [names, body, JSON.stringify(args, withoutNaN)].map(part => JSON.stringify(part)).join()
  const called = lastCall.then(() => call(body, text, args))
  lastCall = called
  return called
}

/** Returns the fields of a record that a script has changed. */
export function changesOf<Values extends object>(before: Values, after: Values): Partial<Values> {
  const text = (value: unknown) => JSON.stringify(value, withoutNaN)
  const keys = Object.keys({ ...before, ...after }) as (keyof Values)[]
  return Object.fromEntries(keys.filter(key => text(before[key]) !== text(after[key])).map(key => [key, after[key]])) as Partial<Values>
}

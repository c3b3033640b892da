/**
 * Scripts that whoever made a form has written. They run in a thread of their own and work on copies of what they are given;
 * their caller reads back what became of these, and believes none of it.
 */
import type { WflowModelDetail } from './api/wflowForm'
import { asRecord } from '@/utils/shapes'
import { mapItems } from './formItems'
import Interpreter from './interpreter?worker'

/** In ms: more than the interpreter itself takes for one, also on a busy phone. */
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
/** To be called before a form is shown: the interpreter comes with the first one that has scripts. */
export async function loadScripts({ formItems, formConfig }: Partial<Pick<WflowModelDetail, 'formItems' | 'formConfig'>>) {
  if (formConfig?.ruleJs || [...mapItems(formItems).values()].some(({ name }) => scripted.includes(name))) {
    await (interpreter ??= startInterpreter())
  }
}

/** As many letters and values a script may add to what it was given: with more, the page that shows them stands still. */
const most = { letters: 300_000, values: 10_000 }
const valuesIn = (text: string) => text.split(',').length
const isTooMuch = (answer: string, given: string) =>
  answer.length > 2 * given.length + most.letters || valuesIn(answer) > 2 * valuesIn(given) + most.values

const run = (worker: Worker, call: string) => new Promise<string>((resolve, reject) => {
  /** Nothing else would end a script that one built-in function keeps busy. */
  function end() {
    worker.terminate()
    interpreter = undefined
    reject(new Error('it took too long'))
  }
  // An answer that has come while the app itself was busy is heard first.
  let limit = setTimeout(() => (limit = setTimeout(end, 20)), timeLimit)
  worker.onmessage = ({ data }) => {
    clearTimeout(limit)
    resolve(data)
  }
  worker.postMessage(call)
})

const withoutNaN = (_key: string, value: unknown) => Number.isNaN(value) ? undefined : value
/** Assigned, this key would change what an object is. */
const withoutPrototype = (key: string, value: unknown) => key === '__proto__' ? undefined : value

/** How often each script had to be stopped: others would wait for it again with every letter that is typed. */
const stopped = new Map<string, number>()
const mostStops = 3

interface Called<Args> {
  /** The arguments as the script has left them, also when it failed: a list stays one, and a record. */
  args: Args
  /** Nothing when it failed. */
  answer?: unknown
}

const kindOf = (value: unknown) => Array.isArray(value) ? 'list' : typeof (value ?? undefined)

interface Told { args: unknown[], answer: unknown, failure: string, aborted: string }

async function call<Args extends unknown[]>(body: string, text: string, args: Args): Promise<Called<Args>> {
  const stops = stopped.get(body) ?? 0
  const worker = stops < mostStops && await (interpreter ??= startInterpreter()).catch(() => undefined)
  if (!worker) return { args }
  try {
    const told = await run(worker, text)
    if (isTooMuch(told, text)) throw new Error('its answer is too long')
    const { args: left, answer, failure, aborted } = asRecord<Told>(JSON.parse(told, withoutPrototype))
    if (aborted) throw new Error(aborted)
    if (failure) console.warn(`at wflow/scripts: a form's script failed with ${failure}`)
    const kept = (given: unknown, place: number) => kindOf(left?.[place]) === kindOf(given) ? left![place] : given
    return { args: args.map(kept) as Args, answer }
  } catch (error) {
    stopped.set(body, stops + 1)
    console.warn('a form\'s script was stopped', error)
    return { args }
  }
}

/** One script at a time. */
let last: Promise<unknown> = Promise.resolve()

/** Calls a function with these parameters and this body. A failure is logged, and is nobody else's. */
export function callScript<Args extends unknown[]>(names: string[], body: string, args: Args) {
  const text = [names, body, JSON.stringify(args, withoutNaN)].map(part => JSON.stringify(part)).join()
  const called = last.then(() => call(body, text, args))
  last = called
  return called
}

/** What a script has changed in a record that it was given. */
export function changesOf<Values extends object>(before: Values, after: Values): Partial<Values> {
  const text = (value: unknown) => JSON.stringify(value, withoutNaN)
  const keys = Object.keys({ ...before, ...after }) as (keyof Values)[]
  return Object.fromEntries(keys.filter(key => text(before[key]) !== text(after[key])).map(key => [key, after[key]])) as Partial<Values>
}

import { computed, nextTick, ref, watch, type Ref } from 'vue'
import type { FieldPerm, FormRecord, WflowFormConfig, WflowFormItem, WflowFormRule } from '@/features/workflow/api/wflowForm'
import { calculate, type Formula } from '@/features/workflow/calculate'
import { isSame } from '@/features/workflow/conditions'
import { flattenItems, mapItems, withNumbers } from '@/features/workflow/formItems'
import { simpleRules } from '@/features/workflow/rules'
import { callScript, changesOf } from '@/features/workflow/scripts'
import { asList, asRecord, valueIn } from '@/utils/shapes'

/** More than any form needs in which one field follows from another. */
const mostTurns = 20

type Write = () => void

/** Every computed field with the record in which its value stands: the form's, or that of a row. */
const findComputed = (items: unknown, record: FormRecord, index = 0): { item: WflowFormItem, record: FormRecord, index: number }[] =>
  flattenItems(items).flatMap((item) => {
    if (item.name === 'CalcFormula') return [{ item, record, index }]
    if (item.name !== 'TableList') return []
    return asList<FormRecord>(valueIn(record, item.id)).flatMap((row, place) => findComputed(item.props?.columns, row, place + 1))
  })

/** What a script may change of a field; it can be anything by then. */
const checks: Partial<Record<keyof WflowFormItem, (value: unknown) => boolean>> = {
  perm: value => ['E', 'R', 'H'].includes(value as FieldPerm),
  title: value => typeof value === 'string',
  props: value => Boolean(value) && typeof value === 'object' && !Array.isArray(value),
}
const readChanges = (changes: Partial<WflowFormItem>) => Object.fromEntries(
  Object.entries(changes).filter(([key, value]) => checks[key as keyof WflowFormItem]?.(value)))

/**
 * Keeps a form in step with its record. Its rules act on its fields and on the record, and its computed fields follow from the
 * others, whoever sees them. Scripts take a moment: `settled` waits until nothing more follows.
 */
export function useFormRules(
  items: Ref<WflowFormItem[]>, config: () => WflowFormConfig | undefined, record: Ref<FormRecord>, hasDraft = () => false,
) {
  const fields = computed(() => mapItems(items.value))
  const permsNow = () => Object.fromEntries([...fields.value].map(([id, { perm }]) => [id, perm]))
  /** The permissions with which the form came. One that comes anew, as when its process is back with the user, has others. */
  let first: Record<string, FieldPerm> = {}
  let came: WflowFormItem[] | undefined

  /** Simple rules answer at once: nothing shows that they hide. */
  function followRules(rules: WflowFormRule[]): Write | undefined {
    const after = simpleRules(rules, first)({ record: record.value, perms: permsNow() })
    for (const [id, item] of fields.value) item.perm = after.perms[id]
    return writing(after.record)
  }

  function writing(after: FormRecord, before = record.value): Write | undefined {
    const changes = changesOf(before, after)
    return Object.keys(changes).length ? () => Object.assign(record.value, changes) : undefined
  }

  async function runScript(ruleJs: string): Promise<Write[]> {
    const given = withNumbers(items.value, record.value)
    const { args: [after, left] } = await callScript(
      ['$record', '$items'], `return (function () { ${ruleJs}\r\nreturn doChange })()($record, new Map($items))`,
      [given, [...fields.value]],
    )
    // A table holds its columns, which stand beside it too: what has changed is told apart before anything is set.
    const changed = asList<unknown[]>(left).filter(Array.isArray).flatMap(([id, item]) => {
      const field = fields.value.get(String(id))
      const changes = field ? readChanges(changesOf(field, { ...field, ...asRecord<WflowFormItem>(item) })) : {}
      return Object.keys(changes).length ? () => Object.assign(field!, changes) : []
    })
    return [...changed, writing(after, given) ?? []].flat()
  }

  /** All of them from the same record: a sum follows its rows in the next turn. One that never comes to rest can't be told. */
  async function compute(isLast: boolean) {
    const given = withNumbers(items.value, record.value)
    return (await Promise.all(findComputed(items.value, record.value).map(async ({ item, record: holder, index }) => {
      const result = await calculate((item.props ?? {}) as Partial<Formula>, given, index)
      const isKnown = Object.is(result, holder[item.id]) || isSame(result, holder[item.id])
      return isKnown ? [] : () => void (holder[item.id] = isLast ? NaN : result)
    }))).flat()
  }

  /** Only the latest run writes: before it, the user has gone on. */
  let latest = 0
  /** A record that was loaded has its results, unless a draft has changed it: who reads it may not see all that they follow from. */
  let isChanged = hasDraft()
  /** The record as it was left here: its own writing wakes nothing. */
  let left = ''
  const textOf = () => JSON.stringify(record.value)

  const configNow = () => {
    const { ruleType, rules = [], ruleJs = '' } = config() ?? {}
    const hasScript = ruleType ? ruleType !== 'SIMPLE' : Boolean(ruleJs)
    return hasScript ? { rules: [], ruleJs } : { rules, ruleJs: '' }
  }

  /** `before`: the run before this one, whose script may still be at work. */
  async function settle(before: Promise<void>) {
    const own = ++latest
    if (!fields.value.size) return
    if (came !== items.value) first = permsNow()
    came = items.value
    const { rules, ruleJs } = configNow()
    const isComputed = () => isChanged && findComputed(items.value, record.value).length > 0

    async function askScripts(isLast: boolean) {
      await before
      const writes = ruleJs && own === latest ? await runScript(ruleJs) : []
      return !writes.length && own === latest && isComputed() ? compute(isLast) : writes
    }

    for (let turn = 1; turn <= mostTurns; turn++) {
      const write = rules.length ? followRules(rules) : undefined
      if (!write && !ruleJs && !isComputed()) return
      const writes = write ? [write] : await askScripts(turn >= mostTurns - 1)
      if (own !== latest || !writes.length) return
      for (const write of writes) write()
      left = textOf()
    }
    console.warn('rules that never come to rest were stopped')
  }

  let settling = Promise.resolve()
  /** False until a script has said for the first time what shows. */
  const isReady = ref(false)
  function start() {
    settling = settle(settling).catch(error => console.error('the form stays as it is', error))
    if (!configNow().ruleJs) isReady.value = true
    else void settling.then(() => (isReady.value = true))
  }
  watch([fields, config], start, { immediate: true })
  watch(record, (now, before) => {
    if (now === before && textOf() === left) return
    isChanged = now === before || hasDraft()
    start()
  }, { deep: true })

  return {
    isReady,
    async settled() {
      await nextTick()
      for (let awaited; awaited !== settling;) await (awaited = settling)
    },
  }
}

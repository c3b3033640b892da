import { computed, nextTick, ref, watch, type Ref } from 'vue'
import type { FieldPerm, FormRecord, WflowFormConfig, WflowFormItem, WflowFormRule } from '@/features/workflow/api/wflowForm'
import { calculate, type Formula } from '@/features/workflow/calculate'
import { isSame } from '@/features/workflow/conditions'
import { flattenItems, mapItems, withNumbers } from '@/features/workflow/formItems'
import { fieldPerms, simpleRules } from '@/features/workflow/rules'
import { callScript, changesOf } from '@/features/workflow/scripts'
import { asList, asRecord, getOwnValue } from '@/utils/shapes'

/** The rules run again until they change nothing more, but at most this many times. */
const mostTurns = 20

type Write = () => void

const findComputed = (items: unknown, record: FormRecord, index = 0): { item: WflowFormItem, record: FormRecord, index: number }[] =>
  flattenItems(items).flatMap((item) => {
    if (item.name === 'CalcFormula') return [{ item, record, index }]
    if (item.name !== 'TableList') return []
    return asList<FormRecord>(getOwnValue(record, item.id)).flatMap((row, place) => findComputed(item.props?.columns, row, place + 1))
  })

/** A script may change only these parts of a field. */
const checks: Partial<Record<keyof WflowFormItem, (value: unknown) => boolean>> = {
  perm: value => Object.values<unknown>(fieldPerms).includes(value),
  title: value => typeof value === 'string',
  props: value => Boolean(value) && typeof value === 'object' && !Array.isArray(value),
}
const readChanges = (changes: Partial<WflowFormItem>) => Object.fromEntries(
  Object.entries(changes).filter(([key, value]) => checks[key as keyof WflowFormItem]?.(value)))

export function useFormRules(
  items: Ref<WflowFormItem[]>, config: () => WflowFormConfig | undefined, record: Ref<FormRecord>, hasDraft = () => false,
) {
  const fields = computed(() => mapItems(items.value))
  const permsNow = () => Object.fromEntries([...fields.value].map(([id, { perm }]) => [id, perm]))
  let firstPerms: Record<string, FieldPerm> = {}
  let firstItems: WflowFormItem[] | undefined

  /** Sets the permissions immediately, so that a field that should be hidden doesn't appear for a moment. */
  function runSimpleRules(rules: WflowFormRule[]): Write | undefined {
    const after = simpleRules(rules, firstPerms)({ record: record.value, perms: permsNow() })
    for (const [id, item] of fields.value) item.perm = after.perms[id]
    return prepareWrite(after.record)
  }

  function prepareWrite(after: FormRecord, before = record.value): Write | undefined {
    const changes = changesOf(before, after)
    return Object.keys(changes).length ? () => Object.assign(record.value, changes) : undefined
  }

  async function runScript(ruleJs: string): Promise<Write[]> {
    const given = withNumbers(items.value, record.value)
    const { args: [after, itemsAfter] } = await callScript(
      ['$record', '$items'], `return (function () { ${ruleJs}\r\nreturn doChange })()($record, new Map($items))`,
      [given, [...fields.value]],
    )
    const changed = asList<unknown[]>(itemsAfter).filter(Array.isArray).flatMap(([id, item]) => {
      const field = fields.value.get(String(id))
      const changes = field ? readChanges(changesOf(field, { ...field, ...asRecord<WflowFormItem>(item) })) : {}
      return Object.keys(changes).length ? () => Object.assign(field!, changes) : []
    })
    return [...changed, prepareWrite(after, given) ?? []].flat()
  }

  /** A value that changes even in the final run becomes NaN, because its formula would never stop changing it. */
  async function computeFields(isLast: boolean) {
    const given = withNumbers(items.value, record.value)
    return (await Promise.all(findComputed(items.value, record.value).map(async ({ item, record: holder, index }) => {
      const result = await calculate((item.props ?? {}) as Partial<Formula>, given, index)
      const isUnchanged = Object.is(result, holder[item.id]) || isSame(result, holder[item.id])
      return isUnchanged ? [] : () => void (holder[item.id] = isLast ? NaN : result)
    }))).flat()
  }

  /** Only the latest run may write its results, because earlier runs don't know what the user has typed since. */
  let latestRun = 0
  /**
   * Until the user changes the record, computed fields keep the server's values, because the app may lack fields that the formulas need.
   */
  let isChanged = hasDraft()
  /** The record as JSON, as the rules left it. If the record differs from it, the user has changed something. */
  let writtenText = ''
  const textOf = () => JSON.stringify(record.value)

  const configNow = () => {
    const { ruleType, rules = [], ruleJs = '' } = config() ?? {}
    const hasScript = ruleType ? ruleType !== 'SIMPLE' : Boolean(ruleJs)
    return hasScript ? { rules: [], ruleJs } : { rules, ruleJs: '' }
  }

  async function settle(earlierRun: Promise<void>) {
    const thisRun = ++latestRun
    if (!fields.value.size) return
    if (firstItems !== items.value) firstPerms = permsNow()
    firstItems = items.value
    const { rules, ruleJs } = configNow()
    const needsComputing = () => isChanged && findComputed(items.value, record.value).length > 0

    async function askScripts(isLast: boolean) {
      await earlierRun
      const writes = ruleJs && thisRun === latestRun ? await runScript(ruleJs) : []
      return !writes.length && thisRun === latestRun && needsComputing() ? computeFields(isLast) : writes
    }

    for (let turn = 1; turn <= mostTurns; turn++) {
      const write = rules.length ? runSimpleRules(rules) : undefined
      if (!write && !ruleJs && !needsComputing()) return
      const writes = write ? [write] : await askScripts(turn >= mostTurns - 1)
      if (thisRun !== latestRun || !writes.length) return
      for (const write of writes) write()
      writtenText = textOf()
    }
    console.warn('rules that never come to rest were stopped')
  }

  let settling = Promise.resolve()
  /** False until the form's script, if there is one, has decided which fields are visible. */
  const isReady = ref(false)
  function start() {
    settling = settle(settling).catch(error => console.error('the form stays as it is', error))
    if (!configNow().ruleJs) isReady.value = true
    else void settling.then(() => (isReady.value = true))
  }
  watch([fields, config], start, { immediate: true })
  watch(record, (now, before) => {
    if (now === before && textOf() === writtenText) return
    isChanged = now === before || hasDraft()
    start()
  }, { deep: true })

  return {
    isReady,
    async settled() {
      await nextTick()
      // While this waits for one run, the next may begin.
      let awaited: typeof settling | undefined
      while (awaited !== settling) {
        awaited = settling
        await awaited
      }
    },
  }
}

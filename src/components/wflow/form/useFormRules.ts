import { computed, watch, type Ref } from 'vue'
import type { FieldPerm, FormRecord, WflowFormConfig, WflowFormItem, WflowFormRule } from '@/api/wflowForm'
import { mapItems } from '@/utils/wflow/formItems'
import { simpleRules } from '@/utils/wflow/rules'
import { callScript, changesOf } from '@/utils/wflow/scripts'
import { useTurns } from './useTurns'

/** Lets a form's rules act on its fields and its record, with every change of this one. */
export function useFormRules(items: Ref<WflowFormItem[]>, config: () => WflowFormConfig | undefined, record: Ref<FormRecord>) {
  const fields = computed(() => mapItems(items.value))
  const permsNow = () => Object.fromEntries([...fields.value].map(([id, { perm }]) => [id, perm]))

  /** The permissions with which the form came. */
  let first: Record<string, FieldPerm> | undefined
  const mayGoOn = useTurns()

  function evaluate() {
    if (!fields.value.size) return
    first ??= permsNow()
    const { ruleType = 'SIMPLE', rules, ruleJs } = config() ?? {}
    const wanted = ruleType === 'SIMPLE' ? rules?.length && followRules(rules) : ruleJs && runScript(ruleJs)
    if (!wanted) return

    const changes = changesOf(record.value, wanted)
    if (!Object.keys(changes).length) return
    if (mayGoOn()) Object.assign(record.value, changes)
    else console.warn('at wflow/useFormRules: rules that never come to rest were stopped')
  }

  /** Both set who may see and change what, and answer the record as they want it. */
  function followRules(rules: WflowFormRule[]): FormRecord {
    const after = simpleRules(rules, first!)({ record: record.value, perms: permsNow() })
    for (const [id, item] of fields.value) item.perm = after.perms[id]
    return after.record
  }

  function runScript(ruleJs: string): FormRecord {
    const { args: [after, items] } = callScript(
      ['$record', '$items'], `return (function () { ${ruleJs}\r\nreturn doChange })()($record, new Map($items))`,
      [record.value, [...fields.value]],
    )
    // A table holds its columns, which stand beside it too: what has changed is told apart before anything is set.
    const changes = items.filter(entry => fields.value.has(entry?.[0]))
      .map(([id, item]) => [id, changesOf(fields.value.get(id)!, item)] as const)
    for (const [id, change] of changes) Object.assign(fields.value.get(id)!, change)
    return after
  }

  watch([fields, config], evaluate, { immediate: true })
  watch(record, evaluate, { deep: true })
}

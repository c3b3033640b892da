/*
 * Looks up labels, and gives '……' for a truthy value without a label while its dictionary loads.
 */
import { dictUtil } from '@/api/dictUtil'

export const useDictLabels = (type: string) => (value: unknown) =>
  dictUtil.findLabel(type, value) ?? (value && dictUtil.isLoading(type) ? '……' : undefined)

import { path, requestData, requestPage, requestRecord, type PageRequest } from '@/api/request'

/** Amounts are in ten thousand yuan. */
export interface AnnualIncomeSummary {
  id: string
  year: string
  communityId: string
  communityName?: string
  initialBalance?: number | null
  annualIncome?: number | null
  annualUsage?: number | null
  incomeUsageBalance?: number | null
  annualBalance?: number | null
}

/** Amounts are in ten thousand yuan. */
export interface QuarterlyIncomeItem {
  id: string
  year: string
  /** A value of the dictionary "quarterly_type". */
  quarter: string
  communityName?: string
  projectName: string
  receivable?: number | null
  received?: number | null
  maintenanceExpense?: number | null
  propertyShare?: number | null
  receivableBalance?: number | null
  receivedBalance?: number | null
  totalReceived?: number | null
}

interface IncomeQuery {
  year: string
  communityId: string
}

/** Returns nothing if there is no summary for the year yet. */
export const getAnnualIncomeByYear = (params: IncomeQuery) =>
  requestData<AnnualIncomeSummary>({ url: '/app/communityAnnualSummary/getByYear', params })
export const getAnnualIncome = (id: string) => requestRecord<AnnualIncomeSummary>({ url: path`/app/communityAnnualSummary/${id}` })

export const listQuarterlyIncome = (params: PageRequest & IncomeQuery) =>
  requestPage<QuarterlyIncomeItem>({ url: '/app/communityQuarterlyDetail/list', params })
export const getQuarterlyIncome = (id: string) => requestRecord<QuarterlyIncomeItem>({ url: path`/app/communityQuarterlyDetail/${id}` })

/*
 * Opens the page of the public income as a signed-in owner and checks the balance of a year, the
 * details of one contract, and that old amounts go when the chosen year has no data.
 */
import { fireEvent, waitFor } from '@testing-library/dom'
import { beforeAll, expect, test } from 'vitest'
import { openApp, page, signIn, tap } from '~/test/app'

beforeAll(async () => {
  await openApp()
  await signIn()
})

/**
 * The page opens with last year, so the tests reckon from the clock.
 */
const lastYear = new Date().getFullYear() - 1

test('owners read the balance of a year, and the income of each contract', async () => {
  await openApp('/pagesProperty/public-resources/public-resources')
  await waitFor(() => page().getByText(new RegExp(`截止${lastYear}年12月31日`)))
  await tap('电梯广告(第四季度)')
  await waitFor(() => page().getByText(`${lastYear}年第四季度收益详情`))
  expect(document.title).toBe('电梯广告收益')
  // Counts the texts that consist of nothing but an amount with two decimals, such as "12.50万元".
  expect(page().getAllByText(/^\d+\.\d\d万元$/)).toHaveLength(7)
})

test('if the user chooses a year without a summary, the amounts of the earlier year disappear', async () => {
  await openApp('/pagesProperty/public-resources/public-resources')
  await waitFor(() => page().getByText('电梯广告(第四季度)'))
  await tap(`${lastYear}年`)
  await tap(`${lastYear + 1}年`)
  fireEvent.click(page().getByText('确认'))
  await waitFor(() => page().getByText(`按合同约定，扣除相关成本，截止${lastYear + 1}年12月31日，归属全体业主公共收益结余:`))
  expect(page().queryByText('电梯广告(第四季度)')).toBeNull()
  // The unit has an element of its own, so the parent is read to get the amount with it.
  await waitFor(() => expect(page().getByText('万元').parentElement!.textContent).toBe('0万元'))
  await waitFor(() => page().getByText('暂无数据'))
})

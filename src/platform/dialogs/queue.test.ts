/*
 * Asks three questions at once without awaiting them, then answers them in order. Before each
 * answer, exactly one dialog may be in the page, so the others must still be waiting.
 */
import { expect, test } from 'vitest'
import { openApp, dialogs, tap } from '../../../test/app'
import { askInTurn, modal } from '.'

test('questions of the app itself wait for the answers to those before them', async () => {
  await openApp()
  const asked = ['位置', '签到', '支付密码'].map(title => askInTurn(() => modal({ title })))
  for (const title of ['位置', '签到', '支付密码']) {
    await tap(title, dialogs)
    expect(document.querySelectorAll('.dialog-host .van-dialog')).toHaveLength(1)
    await tap('确定', dialogs)
  }
  expect(await Promise.all(asked)).toHaveLength(3)
})

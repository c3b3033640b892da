/*
 * Adds, changes and deletes skills through the pages, and compares the results with `skills`, the
 * sandbox's own array. Both tests work on this one array: the first puts a new skill at its front,
 * the second takes the skill with the id "2" and alters it in place. `choose` works the pickers,
 * one entry for each column.
 */
import { fireEvent, waitFor, within } from '@testing-library/dom'
import { beforeAll, beforeEach, expect, test } from 'vitest'
import { skillsOf } from '~/sandbox/features/property/userSkills'
import { dialogs, openApp, page, signIn, tap, type } from '~/test/app'
import { sandbox } from '~/test/sandbox'

const skills = skillsOf(sandbox.world)
const list = '/pagesProperty/person-skill/index'

beforeAll(async () => {
  await openApp()
  await signIn()
})
beforeEach(() => openApp(list))

/**
 * Closed popups may stay in the page with `display: none`, so they are left out.
 */
const openPickers = () =>
  [...document.querySelectorAll<HTMLElement>('.page.top .van-popup')].filter(popup => popup.style.display !== 'none')

async function choose(field: string, ...entries: string[]) {
  // The name of the button must end with `field`, right after a blank or from its start. So "请选择"
  // doesn't match "请选择技能分类".
  fireEvent.click(await waitFor(() => page().getByRole('button', { name: new RegExp(`(^| )${field}$`) })))
  const columns = await waitFor(() => {
    const columns = openPickers()[0].querySelectorAll<HTMLElement>('.van-picker-column')
    expect(columns).toHaveLength(entries.length)
    return columns
  })
  for (const [index, entry] of entries.entries()) await tap(entry, () => within(columns[index]))
  await tap('确认', () => within(openPickers()[0]))
  await waitFor(() => expect(openPickers()).toHaveLength(0))
}

test('a new skill keeps its weekdays in the order of the taps, and needs a certificate only if its category requires one', async () => {
  await tap('新增个人技能')
  await choose('请选择技能分类', '维修安装', '水电维修')
  await waitFor(() => page().getByText(/电工证/))
  for (const choice of ['熟练', '周六', '周三', '是']) await tap(choice)
  await type('请填写工作经验', '6')
  await choose('请选择开始时间', '09', '00')
  // 08:30 is before the start at 09:00 and brings up the message. The same time as the start is
  // accepted, as the stored "09:00-09:00" shows below.
  await choose('请选择结束时间', '08', '30')
  await waitFor(() => dialogs().getByText('结束时间不能早于开始时间'))
  await choose('请选择结束时间', '09', '00')
  await choose('请选择', '本小区')
  expect(page().getByPlaceholderText<HTMLInputElement>('请填写联系方式').value).toBe('13800000001')
  await type('请填写联系方式', '12800000001')
  await tap('提 交')
  // `getByText` throws if it finds nothing, so the wait ends only when both messages are there.
  await waitFor(() => page().getByText('请填写正确的联系方式格式') && page().getByText('请上传证书或资质'))

  await type('请填写联系方式', '13800000001')
  // After a choice, the button bears the chosen category, so this now names the field.
  await choose('水电维修', '维修安装', '家具安装')
  await waitFor(() => expect(page().queryByText(/电工证/)).toBeNull())
  await tap('提 交')
  await waitFor(() => page().getByText('家具安装'))
  // Saturday was tapped before Wednesday, hence "6,3" and not "3,6".
  expect(skills[0]).toMatchObject({
    categoryId: '302', serviceDate: '6,3', serviceTime: '09:00-09:00', workExperience: 6, communityId: '101',
  })
})

test('a stored skill shows as it was saved, and can be changed and deleted', async () => {
  // The stored record gets an empty weekday and a number where the type says text. After saving,
  // the number has become the text "3".
  const skill = Object.assign(skills.find(({ id }) => id === '2')!, { serviceDate: '2,,4', proficiencyType: 3 })
  await tap('作业辅导')
  await type('请填写备注', '只教数学')
  await tap('提 交')
  await waitFor(() => page().getByText('新增个人技能'))
  expect(skill).toMatchObject({ proficiencyType: '3', remark: '只教数学', serviceTime: '18:30-20:30' })

  await tap('作业辅导')
  await waitFor(() => page().getByDisplayValue('只教数学'))
  await tap('删除')
  await tap('确定', dialogs)
  await waitFor(() => expect(page().queryByText('作业辅导')).toBeNull())
  expect(skills).not.toContain(skill)
})

import type { Page } from '@playwright/test'
import { tokenOf } from '../sandbox/world.ts'
import { expect, photo, topPage, signInAs, test } from './app.ts'

const countPhotos = () => new Promise<number>((resolve) => {
  const opening = indexedDB.open('keyval-store')
  opening.onsuccess = () => {
    const reading = opening.result.transaction('keyval').objectStore('keyval').getAllKeys()
    reading.onsuccess = () => {
      opening.result.close()
      resolve(reading.result.filter(key => key !== 'waitingFiles').length)
    }
  }
})

test('on one phone, a parent orders a school pick-up, a manager assigns it, a carer does it, and other families don\'t see it', async ({
  page,
}) => {
  const top = topPage(page)
  const carer = { id: 'QA1', userId: '6', status: 'approved', name: '孙阿姨', phone: '13800000006', category: '育儿', title: '育婴师' }
  async function useAs(phone: string, address: string) {
    await page.evaluate(([token, careQualifications]) => {
      const { pickupServices } = localStorage
      localStorage.clear()
      Object.assign(localStorage, { pickupServices, careQualifications, 'App-Token': JSON.stringify(token), 'notifications_asked': 'true' })
    }, [tokenOf(phone), JSON.stringify([carer])])
    // The phone number in the address makes the browser load a new document, so the app starts again.
    await page.goto(`/?${phone}#/${address}`)
  }

  await signInAs(page, '13800000001')
  await page.goto('/?1#/pagespropertyServices/pick-drop-child/pick-drop-child')
  await top.getByText('发布上下学代接送').last().click()
  await top.getByPlaceholder('请输入儿童姓名').fill('圆圆')
  await top.getByText('提交申请').click()
  await expect(page.getByText('请完善必填信息')).toBeVisible()
  await top.getByPlaceholder('请输入年龄').fill('8')
  await top.getByRole('button', { name: '请选择学校' }).click()
  await top.getByRole('button', { name: '确认' }).click()
  await top.getByPlaceholder('如：二年级').fill('二年级')
  await top.getByPlaceholder('如：3班').fill('3班')
  await top.getByPlaceholder('请输入学校地址').fill('学校南门')
  await top.getByRole('button', { name: '请选择接送时间' }).click()
  await expect(page.getByText(/^\d{4}年$/).first()).toBeVisible()
  await top.getByRole('button', { name: '下一步' }).click()
  await top.getByRole('button', { name: '确认' }).click()
  await top.getByPlaceholder('如：班主任姓名').fill('张老师')
  await top.getByPlaceholder('请输入联系电话').first().fill('13900000001')
  await top.getByPlaceholder('请输入详细地址').fill('滨江花园1幢')
  await top.getByText('《上下学代接送服务协议》').click()
  await expect(top.getByRole('checkbox')).not.toBeChecked()
  await top.getByText('我已阅读并同意').click({ position: { x: 9, y: 9 } })
  await top.getByText('提交申请').click()
  await expect(top.getByText('才会有人去接孩子')).toBeVisible()
  await top.getByText('我知道了').click()
  await expect(top.locator('article').first()).toContainText('圆圆')
  await expect(top.getByText('才会有人去接孩子')).toBeVisible()
  await top.getByText('圆圆').click()
  await top.getByRole('button', { name: '拨打 0571-86660110' }).click()
  await expect(page.getByText('057186660110')).toBeVisible()

  await useAs('13800000005', 'pagesSub/propertyManage/assignTask/childPickupList')
  await top.getByText('学校南门').click()
  await top.getByRole('button', { name: '请选择指派人员' }).click()
  await top.getByRole('button', { name: '确认', exact: true }).click()
  await top.getByRole('button', { name: '确认派单' }).click()
  await expect(top.getByText('请打电话告诉孙阿姨')).toBeVisible()

  await useAs('13800000006', 'pagespropertyServices/order-accept/accept-pick-drop/accept-pick-drop')
  for (const [tab, step] of [['待接单', '开始工作'], ['进行中', '确认送达']]) {
    await top.getByRole('tab', { name: tab }).click()
    await top.getByText('滨江花园1幢').click()
    await top.getByRole('button', { name: step }).click()
    await top.getByPlaceholder('请填写当前地址').fill('学校南门')
    await top.getByRole('button', { name: '请选择送达时间' }).click()
    await top.getByRole('button', { name: '下一步' }).click()
    await top.getByRole('button', { name: '确认' }).click()
    await top.locator('input[type=file]').setInputFiles(photo)
    await top.getByRole('button', { name: '确定' }).click()
    await expect(top).toHaveAttribute('data-page', /detail/)
    await page.goBack()
  }

  await useAs('13800000002', 'pagespropertyServices/pick-drop-child/pick-drop-child')
  await expect(top.getByText('果果')).toBeVisible()
  await expect(top.getByText('圆圆')).toHaveCount(0)

  await useAs('13800000001', 'pagespropertyServices/pick-drop-child/pick-drop-child')
  await top.getByText('圆圆').click()
  await expect(top.getByText('已安全送达')).toBeVisible()
  await expect(top.getByText('送达照片')).toBeVisible()
  expect(await page.evaluate(countPhotos)).toBe(2)

  await page.goto('/?0#/pagesSub/mime/cancelAccountVerify')
  await top.getByRole('button', { name: '获取验证码' }).click()
  await top.getByPlaceholder('请输入验证码').fill('123456')
  await top.getByRole('button', { name: '确认注销' }).click()
  await expect(page.getByText('账号注销成功')).toBeVisible()
  await expect.poll(() => page.evaluate(countPhotos)).toBe(0)
})

test('private entries and pictures survive a reload, but if the phone ends the app for good, the next start removes them', async ({
  page, context,
}) => {
  await signInAs(page, '13800000006')
  await page.goto('/#/pagesSub/store/certificationApplication/apply')
  const top = topPage(page)
  const idNumber = top.getByPlaceholder('请输入您的身份证号')
  const pictures = top.locator('.van-uploader__preview')
  await idNumber.fill('330106199001011233')
  await top.locator('input[type=file]').last().setInputFiles([photo, photo])
  await expect(pictures).toHaveCount(2)
  const stored = (opened: Page) => opened.evaluate(async () => {
    const database = await new Promise<IDBDatabase>((resolve) => {
      const request = indexedDB.open('keyval-store')
      request.onsuccess = () => resolve(request.result)
    })
    const files = await new Promise<Record<string, { files: File[] }> | undefined>((resolve) => {
      const request = database.transaction('keyval').objectStore('keyval').get('waitingFiles')
      request.onsuccess = () => resolve(request.result)
    })
    return {
      entries: Object.keys(localStorage).filter(key => key.includes('kept:')),
      pictures: Object.values(files ?? {}).flatMap(kept => kept.files.map(({ name }) => name)),
    }
  })
  await expect.poll(() => stored(page)).toMatchObject({ pictures: [photo.name, photo.name] })
  await page.reload()
  await expect(idNumber).toHaveValue('330106199001011233')
  await expect(pictures).toHaveCount(2)

  await page.close()
  const next = await context.newPage()
  await next.goto('/#/pages/mime/mime')
  await expect.poll(() => stored(next)).toEqual({ entries: [], pictures: [] })
})

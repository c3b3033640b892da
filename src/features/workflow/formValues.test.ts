/*
 * Checks how form values are read and shown: numbers, server addresses, file icons, visibility and
 * display texts.
 */
import { expect, test } from 'vitest'
import { getFileTypeIcon, getFormValueText, parseNumber, showItem, toServerUrl } from './formValues'

// Without decimals the number is cut toward zero, so -3.9 gives -3. With decimals, toFixed works
// on the stored binary value: 1.005 lies slightly below its text and gives 1.00, which is 1.
test.each([
  ['12.7', 0, 12], ['-3.9', 0, -3], ['1.005', 2, 1], ['2.345', 1, 2.3], ['+7', 2, 7], ['1e3', 0, undefined], ['', 0, undefined],
  [5, 0, 5], ['6222020200112233445', 0, '6222020200112233445'],
])('%j is read with %i decimals as %j', (text, precision, number) => {
  expect(parseNumber(text, precision)).toBe(number)
})

test('a path becomes an address on the server, and each type of file has its icon', () => {
  expect(toServerUrl('HTTPS://a.cn/b')).toBe('HTTPS://a.cn/b')
  expect(toServerUrl('file/1')).toMatch(/\/app-api\/file\/1$/)
  // The ending is compared with its case, so a.PDF gets the general icon. A name without a dot
  // counts as its own ending.
  expect(['a.pdf', 'a.tar.zip', 'a.PDF', 'docx'].map(name => getFileTypeIcon(name).split('/').at(-1)))
    .toEqual(['pdf.png', 'zip.png', 'file.png', 'word.png'])
})

test('hidden and empty read-only fields don\'t show, and the user reads the values of the others as text', () => {
  expect([
    showItem({ perm: 'H' }, 1), showItem({ perm: 'R' }, []), showItem({ perm: 'R' }, ' '), showItem({ perm: 'R' }, 0),
    showItem({ perm: 'E' }, ''),
  ])
    .toEqual([false, false, true, true, true])
  expect(getFormValueText({ type: 'UserPicker', value: [{ name: '王晓梅' }, { name: '陈建国' }] })).toBe('王晓梅、陈建国')
  expect(getFormValueText({ type: 'ProcessIndex', value: [{ name: '请假', startUser: { name: '周明' } }] })).toBe('周明-请假')
  // The null row isn't counted.
  expect(getFormValueText({ type: 'TableList', value: [{ goods: '打印纸' }, null] })).toBe('共1项')
  expect(getFormValueText({ type: 'SelectPlus' })).toBe('')
  expect(getFormValueText({ type: 'TextInput', value: '三天' })).toBe('三天')
})

/*
 * Describes the pickup form as data: `groups` holds the fields in the order of the form, and
 * `checks` holds the stricter rules with their messages. The paths in both must match the shape of
 * `PickupRequest`, because `fieldAt` follows them key by key.
 */
import { mobileCheck, type Check, type FieldGroup } from '@/features/care/fields'
import { pickupSchoolList } from '@/features/care/pickups'

/**
 * A field without `optional` must be filled before `isComplete` is true. Here that spares only the
 * special wishes.
 */
export const groups: FieldGroup[] = [
  {
    title: '儿童信息',
    fields: [
      { label: '姓名', path: 'childInfo.name', placeholder: '请输入儿童姓名', max: 20 },
      { label: '年龄', path: 'childInfo.age', control: 'count', placeholder: '请输入年龄', max: 2 },
      { label: '性别', path: 'childInfo.gender', control: 'one', options: ['男', '女'] },
      { label: '学校', path: 'childInfo.school', control: 'picker', placeholder: '请选择学校', options: pickupSchoolList },
      { label: '年级', path: 'childInfo.grade', placeholder: '如：二年级', max: 10 },
      { label: '班级', path: 'childInfo.class', placeholder: '如：3班', max: 10 },
    ],
  },
  {
    title: '接送信息',
    fields: [
      { label: '接送地址', path: 'pickupInfo.address', placeholder: '请输入学校地址' },
      { label: '接送时间', path: 'pickupInfo.time', control: 'time', placeholder: '请选择接送时间' },
      { label: '学校联系人', path: 'pickupInfo.contact', placeholder: '如：班主任姓名', max: 20 },
      { label: '联系电话', path: 'pickupInfo.phone', control: 'phone', placeholder: '请输入联系电话' },
    ],
  },
  {
    title: '送达信息',
    fields: [
      { label: '送达地址', path: 'dropoffInfo.address', placeholder: '请输入详细地址' },
      { label: '接收人', path: 'dropoffInfo.contact', placeholder: '请输入接收人姓名', max: 20 },
      { label: '联系电话', path: 'dropoffInfo.phone', control: 'phone', placeholder: '请输入联系电话' },
      { label: '特殊要求', path: 'requirements', control: 'long', placeholder: '如有特殊要求请说明（选填）', max: 200, optional: true },
    ],
  },
]

/**
 * The order counts, because `findMistake` returns the first message: with a blank name and a wrong
 * phone number, the user reads about the name. A name of three spaces counts as filled in `groups`
 * but fails here. Age, gender, school and time have no entry, so `mistakesIn` builds their message
 * from the label, such as 请填写年龄.
 */
export const checks: Check[] = [
  ['childInfo.name', '请输入儿童姓名'],
  ['childInfo.grade', '请输入年级'],
  ['childInfo.class', '请输入班级'],
  ['pickupInfo.address', '请输入接送地址'],
  ['pickupInfo.contact', '请输入学校联系人'],
  mobileCheck('pickupInfo.phone', '请输入正确的学校联系电话'),
  ['dropoffInfo.address', '请输入送达地址'],
  ['dropoffInfo.contact', '请输入接收人姓名'],
  mobileCheck('dropoffInfo.phone', '请输入正确的接收人电话'),
]

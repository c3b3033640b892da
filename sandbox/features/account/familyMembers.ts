/*
 * Keeps the family members of all users of a world in one list and lets each user read, add,
 * change and remove their own. Adding and changing go through the same form check, which returns
 * only the fields a user may set. The handlers change the list in place, because they all hold the
 * same array.
 */
import type { FamilyMember, NewFamilyMember } from '../../../src/features/account/api/familyMember.ts'
import { isMobilePhone } from '../../../src/utils/phoneNumber.ts'
import { dictionariesOf } from '../../ground/dictionaries.ts'
import { filesOf } from '../../ground/oss.ts'
import { addPhotos } from '../../ground/pictures.ts'
import { findOwn, nextId } from '../../ground/records.ts'
import { FullAnswer, Refusal, type Call, type Sandbox } from '../../http.ts'
import { perWorld } from '../../world.ts'

export const familyMembersOf = perWorld((world): (FamilyMember & { userId: string })[] => [
  { id: '1', userId: '1', name: '李志远', phone: '13912345678', relation: '1', avatar: addPhotos(world, 'man') },
  { id: '2', userId: '1', name: '李想', phone: '13700002233', relation: '3', avatar: addPhotos(world, 'boy') },
  { id: '3', userId: '1', name: '王建平', phone: '13588001122', relation: '2', avatar: '' },
])

export function familyMembers({ world, get, post, put, delete: remove }: Sandbox) {
  const members = familyMembersOf(world)
  const base = '/app/userFamilyMember'
  // The keys are the values that a member's `relation` may have, and the form check looks them up
  // here.
  Object.assign(dictionariesOf(world), { relation_type: { 1: '配偶', 2: '父母', 3: '子女', 4: '兄弟姐妹', 5: '祖父母', 6: '其他亲属' } })

  const findMember = (call: Call, id: unknown) => findOwn(members, call, id, '家庭成员不存在')

  // Throws on the first problem. The result leaves out `id`, so a change cannot overwrite the id
  // or the owner of the record.
  function readForm({ user }: Call, { id, name, phone, relation, avatar }: NewFamilyMember) {
    if (!name?.trim() || !isMobilePhone(phone)) throw new Refusal('请填写姓名和手机号码')
    if (!dictionariesOf(world).relation_type[relation]) throw new Refusal('请选择关系')
    // The member being changed is left out, or saving it unchanged would count as a duplicate. A
    // new member has no id, so 'undefined' is compared and nobody is left out.
    const others = members.filter(member => member.userId === user.userId && member.id !== String(id))
    // Both name and phone must match, so two relatives may share one phone.
    if (others.some(member => member.phone === phone && member.name === name)) throw new Refusal('该家庭成员已添加')
    return { name, phone, relation, avatar }
  }

  // The stored avatar is a file id, and the address is looked up for each answer. Without a file
  // the address is ''.
  get(`${base}/list`, ({ user }) => new FullAnswer({
    rows: members.filter(({ userId }) => userId === user.userId)
      .map(member => ({ ...member, avatarUrl: filesOf(world).get(member.avatar ?? '')?.url ?? '' })),
  }))
  post(base, (call) => {
    // The form is read while the new record is still being built, so a refusal adds nothing.
    members.push({ id: nextId(members), userId: call.user.userId, ...readForm(call, call.body) })
  })
  // The member is looked up before the form is read, so an unknown id is refused first.
  put(base, call => void Object.assign(findMember(call, call.body.id), readForm(call, call.body)))
  remove(`${base}/:id`, call => void members.splice(members.indexOf(findMember(call, call.params.id)), 1))
}

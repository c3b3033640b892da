import { path, request, requestPage, requireRecord } from '@/api/request'

export interface FamilyMember {
  id: string
  name: string
  phone: string
  /** A value of the dictionary `relation_type`. */
  relation: string
  /** The file id of a photo. */
  avatar?: string
  avatarUrl?: string
}

export type NewFamilyMember = Omit<FamilyMember, 'id' | 'avatarUrl'> & { id?: string }

const url = '/app/userFamilyMember'

/** The server returns all family members in one answer. */
export const listFamilyMembers = async () => (await requestPage<FamilyMember>({ url: `${url}/list`, params: { delFlag: '0' } })).rows
async function getFamilyMember(id: string) {
  const { name, phone, relation, avatar = '' } = requireRecord((await listFamilyMembers()).find(member => member.id === id), url)
  return { name, phone, relation, avatar }
}
export const saveFamilyMember = (data: Partial<NewFamilyMember>) =>
  request({ url, method: data.id ? 'put' : 'post', data, latest: getFamilyMember })
export const deleteFamilyMember = (id: string) => request({ url: path`/app/userFamilyMember/${id}`, method: 'delete' })

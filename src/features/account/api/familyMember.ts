import { path, request, requestPage } from '@/api/request'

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
export const saveFamilyMember = (data: NewFamilyMember) => request({ url, method: data.id ? 'put' : 'post', data })
export const deleteFamilyMember = (id: string) => request({ url: path`/app/userFamilyMember/${id}`, method: 'delete' })

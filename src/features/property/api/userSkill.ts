import { path, request, requestList, requestPage, requestRecord, type PageRequest } from '@/api/request'

export interface UserSkill {
  id?: string
  categoryId: string
  categoryName: string
  proficiencyType: string
  /** In years. */
  workExperience: number
  /** Values of the dictionary "week", joined by commas. */
  serviceDate: string
  /** "HH:mm-HH:mm" */
  serviceTime: string
  serviceRange: string
  /** "1": the resident brings their own tools. "0": they don't. */
  isOwn: string
  phone: string
  /** The file ids of the certificate's pictures, joined by commas. */
  certificate: string
  remark: string
  communityId: string
}

/** A skill, or a group of skills. */
export interface SkillCategory {
  id: string
  parentId: string
  categoryName: string
  /** "1": the skill needs a certificate. `remark` says which one. */
  certificateRequired?: string
  remark?: string
  children?: SkillCategory[]
}

const url = '/app/userSkill'

export const listUserSkills = (params: PageRequest) => requestPage<UserSkill>({ url: `${url}/list`, params })
export const getUserSkill = (id: string) => requestRecord<UserSkill>({ url: path`/app/userSkill/${id}` })
export const saveUserSkill = (data: Partial<UserSkill>) => request({ url, method: data.id ? 'put' : 'post', data, latest: getUserSkill })
export const deleteUserSkill = (id: string) => request({ url: path`/app/userSkill/${id}`, method: 'delete' })

export const listSkillCategories = () => requestList<SkillCategory>({ url: `${url}/categoryList` })
export const getSkillCategory = (id: string) => requestRecord<SkillCategory>({ url: path`/app/skillCategory/${id}` })

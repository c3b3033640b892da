import { path, request, requestList, requestPage, requestRecord, type PageRequest } from '@/api/request'

/** What a resident offers to do for the neighbours. */
export interface UserSkill {
  id?: string
  categoryId: string
  categoryName: string
  proficiencyType: string
  /** In years. */
  workExperience: number
  /** Weekdays of the dictionary, joined by commas. */
  serviceDate: string
  /** "HH:mm-HH:mm" */
  serviceTime: string
  serviceRange: string
  /** Whether the tools are the resident's own: "1" or "0". */
  isOwn: string
  phone: string
  /** Ids of pictures, joined by commas. */
  certificate: string
  remark: string
  communityId: string
}

/** A field of skills, or a skill in it. */
export interface SkillCategory {
  id: string
  parentId: string
  categoryName: string
  /** 1: only with a certificate; `remark` says which. */
  certificateRequired?: string
  remark?: string
  children?: SkillCategory[]
}

const url = '/app/userSkill'

export const listUserSkills = (params: PageRequest) => requestPage<UserSkill>({ url: `${url}/list`, params })
export const getUserSkill = (id: string) => requestRecord<UserSkill>({ url: path`/app/userSkill/${id}` })
export const saveUserSkill = (data: UserSkill) => request({ url, method: data.id ? 'put' : 'post', data, latest: getUserSkill })
export const deleteUserSkill = (id: string) => request({ url: path`/app/userSkill/${id}`, method: 'delete' })

/** Fields and skills in one list. */
export const listSkillCategories = () => requestList<SkillCategory>({ url: `${url}/categoryList` })
export const getSkillCategory = (id: string) => requestRecord<SkillCategory>({ url: path`/app/skillCategory/${id}` })

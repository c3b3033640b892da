/*
 * Serves the skills that residents offer to each other: a fixed category tree, a seeded list of
 * skills and the routes that list, read, add, change and delete them. A create or update passes
 * through readSkill, which checks the body against the tree and the shared dictionaries and builds
 * the fields to store. The handlers then add the identity fields or merge the result into the
 * stored record. Single skills are looked up through findOwn with the current call, and a refusal
 * is thrown before the list is touched.
 */
import type { SkillCategory, UserSkill } from '../../../src/features/property/api/userSkill.ts'
import { isMobilePhone } from '../../../src/utils/phoneNumber.ts'
import { addPhotos } from '../../ground/pictures.ts'
import { pageOf, Refusal, type Call, type Sandbox } from '../../http.ts'
import { perWorld } from '../../world.ts'
import { dictionariesOf } from '../../ground/dictionaries.ts'
import { fileIdsIn } from '../../ground/oss.ts'
import { findOrRefuse, findOwn, nextId } from '../../ground/records.ts'

const skillGroups: Record<string, [categoryName: string, certificateHint?: string][]> = {
  生活帮手: [['家常烹饪'], ['理发'], ['缝补改衣'], ['宠物照看']],
  学习陪伴: [['作业辅导', '请上传教师资格证或学历证明'], ['绘本阅读'], ['乐器陪练']],
  维修安装: [['水电维修', '请上传电工证，复印件不予通过'], ['家具安装'], ['手机电脑']],
  健康照护: [['测量血压', '请上传护士或医师执业证书'], ['陪同就医']],
}

/**
 * Ids come from positions, so reordering the groups or their skills changes them. The second group
 * gets id 2 and its first skill 201, the categoryId that the first seeded skill below uses. A hint
 * beside a skill name also makes its certificate required.
 */
const skillCategories = Object.entries(skillGroups).flatMap(([name, skills], group): SkillCategory[] => {
  const id = String(group + 1)
  return [
    { id, parentId: '0', categoryName: name, certificateRequired: '0' },
    ...skills.map(([categoryName, remark], index) =>
      ({ id: `${id}0${index + 1}`, parentId: id, categoryName, certificateRequired: remark ? '1' : '0', remark })),
  ]
})

export const skillsOf = perWorld((world): (UserSkill & { id: string, userId: string })[] => {
  const common = { userId: '1', communityId: '101', phone: '13800000001', isOwn: '1' }
  return [
    {
      ...common, id: '2', categoryId: '201', categoryName: '作业辅导', proficiencyType: '3', workExperience: 8, serviceDate: '2,4',
      serviceTime: '18:30-20:30', serviceRange: '1', certificate: addPhotos(world, 'graduation-cap'),
      remark: '小学语文、数学，可以几个孩子一起',
    },
    {
      ...common, id: '1', categoryId: '101', categoryName: '家常烹饪', proficiencyType: '2', workExperience: 15, serviceDate: '6,7',
      serviceTime: '10:00-18:00', serviceRange: '2', isOwn: '0', certificate: '', remark: '',
    },
  ]
})

export function userSkills({ world, get, post, put, delete: remove }: Sandbox) {
  const skills = skillsOf(world)
  const base = '/app/userSkill'
  const dictionaries = dictionariesOf(world)
  Object.assign(dictionaries, {
    proficiency_type: { 1: '入门', 2: '熟练', 3: '精通' },
    week: { 1: '周一', 2: '周二', 3: '周三', 4: '周四', 5: '周五', 6: '周六', 7: '周日' },
    service_range: { 1: '本小区', 2: '周边 3 公里', 3: '全市' },
  })

  const findCategory = (id: unknown) => findOrRefuse(skillCategories, id, '技能分类不存在')
  const findSkill = (call: Call, id: unknown) => findOwn(skills, call, id, '技能不存在')

  function readSkill({ body }: Call) {
    const { proficiencyType, workExperience, serviceDate = '', serviceTime, serviceRange, isOwn, phone, remark = '' } = body as UserSkill
    const category = findCategory(body.categoryId)
    // Groups have parentId 0 and are only headings, so a skill must name one of their children.
    if (category.parentId === '0') throw new Refusal('请选择具体的技能')
    const certificate = fileIdsIn(world, body.certificate).join()
    if (category.certificateRequired === '1' && !certificate) throw new Refusal('请上传证书或资质')
    const areChoicesValid = dictionaries.proficiency_type[proficiencyType] && dictionaries.service_range[serviceRange]
      && dictionaries.yes_no[isOwn]
    // Without a match the array is empty and start stays undefined, which the next line refuses.
    // The hours are zero padded, so comparing the strings orders them by time: 18:30-20:30 passes
    // and 20:30-18:30 does not.
    const [start, end] = /^([012]\d:[0-5]\d)-([012]\d:[0-5]\d)$/.exec(serviceTime)?.slice(1) ?? []
    // The negated comparison also catches a missing or non-numeric workExperience, which a plain
    // test for less than zero would let through.
    if (!areChoicesValid || !(workExperience >= 0) || !start || start > end || !isMobilePhone(phone)) throw new Refusal('技能信息不完整')
    // Only these fields leave the body, so an update cannot change the id or userId of a record,
    // and categoryName follows the category instead of the client.
    return {
      categoryId: category.id, categoryName: category.categoryName, proficiencyType, workExperience, serviceDate, serviceTime, serviceRange,
      isOwn, phone, certificate, remark, communityId: body.communityId,
    }
  }

  get(`${base}/categoryList`, () => skillCategories)
  get('/app/skillCategory/:id', ({ params }) => findCategory(params.id))
  get(`${base}/list`, ({ user, query }) => pageOf(skills.filter(({ userId }) => userId === user.userId), query))
  get(`${base}/:id`, call => findSkill(call, call.params.id))

  post(base, call => void skills.unshift({ ...readSkill(call), userId: call.user.userId, id: nextId(skills) }))
  // Both arguments are evaluated before the merge, so a refusal from either leaves the stored
  // skill unchanged.
  put(base, call => void Object.assign(findSkill(call, call.body.id), readSkill(call)))
  remove(`${base}/:id`, call => void skills.splice(skills.indexOf(findSkill(call, call.params.id)), 1))
}

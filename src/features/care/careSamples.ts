/*
 * Supplies the example requests that fill the pages until the user has a real one. `careRequests`
 * hands these functions to its stores, and only if `canSimulate` is set. The phone numbers contain
 * asterisks, so that the app refuses to dial them, and the ids begin with the same letters as the
 * real ids of their store.
 */
import type { CareRequest } from './careRequests'

/**
 * Builds new objects on each call, so a change to one set can't reach the next. One request is in
 * progress, and the other is completed with a rating, so that both states can be seen.
 */
export const elderSamples = (): CareRequest[] => [
  {
    id: 'EC20250301001', status: 'processing', createTime: '2025-03-01 09:20', startTime: '2025-03-01 14:00',
    elderInfo: {
      name: '周奶奶', age: 75, gender: '女', healthStatus: ['半自理', '需要拐杖'], medicalHistory: ['高血压', '关节炎'], medications: ['降压药', '钙片'],
    },
    serviceInfo: {
      time: '2025-03-01 14:00-16:00', duration: '2小时', location: '滨江花园3幢502室', serviceItems: ['生活照料', '陪同散步', '用药提醒'],
      requirements: '散步时请走平路，晚饭前提醒吃药',
    },
    contactInfo: { name: '周先生', phone: '139****0031', relation: '儿子' },
    agreement: true,
    nurseInfo: {
      id: 'N001', name: '吴阿姨', age: 46, gender: '女', experience: 8, certificates: ['养老护理员证', '急救员证'], phone: '139****0041',
    },
    serviceRecords: [{ time: '14:00', type: '日常记录', content: '已到家，量过血压，精神很好。' }],
  },
  {
    id: 'EC20250220002', status: 'completed', createTime: '2025-02-20 10:05',
    startTime: '2025-02-21 09:00', completeTime: '2025-02-21 11:00',
    elderInfo: {
      name: '郑爷爷', age: 82, gender: '男', healthStatus: ['半自理', '需要轮椅'], medicalHistory: ['糖尿病', '骨质疏松'], medications: ['二甲双胍'],
    },
    serviceInfo: {
      time: '2025-02-21 09:00-11:00', duration: '2小时', location: '滨江花园8幢1201室', serviceItems: ['陪同就医', '康复护理', '心理慰藉'],
      requirements: '去社区医院复查，请带上病历',
    },
    contactInfo: { name: '郑女士', phone: '139****0032', relation: '女儿' },
    agreement: true,
    nurseInfo: {
      id: 'N002', name: '冯师傅', age: 50, gender: '男', experience: 10, certificates: ['养老护理员证', '康复理疗证'], phone: '139****0042',
    },
    serviceRecords: [],
    evaluation: { score: 4.9, content: '很细心，一路都推着轮椅，还帮忙取了药。', time: '2025-02-21 12:30' },
  },
]

/**
 * This sample has a schedule and a backup contact, which the elder samples lack. `careNeeds`
 * therefore lists meals and activities, and names the father instead of the mother as the
 * emergency contact.
 */
export const childSamples = (): CareRequest[] => [
  {
    id: 'CC20250301001', status: 'processing', createTime: '2025-03-01 08:40', startTime: '2025-03-01 14:00',
    childInfo: { name: '豆豆', age: 8, gender: '男', allergies: ['花生'], habits: ['午睡一小时', '饭前洗手'], interests: ['画画', '积木'] },
    serviceInfo: {
      time: '2025-03-01 14:00-16:00', duration: '2小时', location: '滨江花园5幢301室', serviceItems: ['辅导作业', '陪伴游戏', '饮食照料'],
      requirements: '先写作业再玩', schedule: { meals: ['水果', '酸奶'], activities: ['写作业', '搭积木'], homework: true },
    },
    contactInfo: {
      name: '何女士', phone: '139****0033', relation: '母亲', emergencyContact: { name: '何先生', phone: '139****0034', relation: '父亲' },
    },
    agreement: true,
    nurseInfo: {
      id: 'N003', name: '许老师', age: 32, gender: '女', experience: 5, certificates: ['育婴员证', '保育员证'], phone: '139****0043',
    },
    serviceRecords: [{ time: '14:00', type: '日常记录', content: '开始写语文作业，状态不错。' }],
  },
]

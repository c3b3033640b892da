/*
 * Gives replies that need no dialogue. Fixed facts are looked up by pattern and come back as plain
 * text, while the other functions build a complete Answer from the frame helpers, with no state
 * and no next text. The choices they offer carry whole sentences such as 我想约个保洁 behind a shorter
 * label.
 */
import { settings } from '../../settings.ts'
import { card, offer, offers, say, type Answer, type FlowContext } from './flow.ts'

export const dailyQuestions = [
  '"我想约个保洁"', '"小区礼堂怎么预约？"', '"周末有朋友来，怎么邀请？"', '"垃圾应该怎么分类？"', '"物业服务中心几点上班？"',
]

/**
 * The first matching row wins, so the order counts: 垃圾几点投放 also matches 几点 in the second row, but
 * gets the answer about rubbish. The greeting is tied to the start of the text and stands last, so
 * 你好，停车怎么收费 still gets the parking answer.
 */
const facts: [pattern: RegExp, answer: string][] = [
  [/垃圾|分类/, '杭州的生活垃圾分四类：\n\n| 类别 | 例子 | 桶 |\n|---|---|---|\n| 易腐垃圾 | 剩菜、果皮、茶渣 | 绿 |\n| 可回收物 | 纸箱、塑料瓶、旧衣 | 蓝 |\n| 有害垃圾 | 电池、灯管、过期药 | 红 |\n| 其他垃圾 | 尘土、脏纸巾 | 灰 |\n\n投放时间是早上 **6:30-9:00** 和晚上 **18:00-21:00**。大件垃圾请提前联系物业。'],
  [/几点|上班|营业|电话|物业服务中心/, '物业服务中心每天 **8:30-18:00** 有人值班，夜间请打值班电话：[0571-86660110](tel:0571-86660110)。'],
  [/停水/, '二次供水水箱清洗，**本周六 09:00 至 12:00** 1 至 6 幢停水，请提前储水。恢复供水后先放几分钟水，水清了再用。'],
  [/物业费|缴费/, '物业费可以在 [物业缴费](/pagesSub/pfp/index) 里查询和缴纳，支持微信、支付宝和余额。'],
  [/停车/, '访客停车前两小时免费，之后每小时 5 元，每天最多 30 元。'],
  [/天气/, '我看不到实时天气。出门前看一眼窗外，带把伞总没错。'],
  [/谢谢|感谢|辛苦/, '不客气！还有什么需要，随时叫我。'],
  [/你是谁|你叫|名字/, '我是小区的智能助手，会帮您约服务、订场地、邀请访客，也能回答小区里的常见问题。'],
  [/无聊|聊天|笑话/, '讲一个：物业问，电梯为什么总停在一楼？电梯说，因为大家都盼着我下班。'],
  [/^(你好|您好|嗨|在吗|早上好|晚上好|hi|hello)/i, '您好！想约服务、订场地、邀请访客，或者随便聊聊，都可以直接说。'],
]

export const findFixedAnswer = (text: string) => facts.find(([pattern]) => pattern.test(text))?.[1]

export const humanServiceAnswer = (): Answer => ({
  frames: [card('human_service', {
    title: '人工客服', content: '可以在线聊，也可以直接打电话。',
    fieldConfig: { enterpriseId: settings.VITE_SERVICE_CORP_ID, customerServiceLink: settings.VITE_SERVICE_CHAT_URL },
  })],
})

const offerHumanService = offer('联系人工客服', '人工客服', { interactiveMode: 'guidance' })

export const fallbackAnswer = (): Answer => ({
  frames: [
    say('这个问题我还答不上来。我能帮您做这些：'),
    offers(
      '您可以试试', offer('预约上门服务', '我想约个保洁'), offer('预约小区场地', '预约小区礼堂'), offer('邀请访客', '邀请朋友来家里'),
      offer('物业报修', '我要报修'), offerHumanService,
    ),
  ],
})

/**
 * A request without images counts as zero pictures.
 */
export const aboutPictures = ({ request: { images = [] } }: FlowContext): Answer => ({
  frames: [
    say(`收到 ${images.length} 张图片。我还看不懂画面，请告诉我需要什么：`),
    offers('', offer('报修图片里的问题', '我要报修，见图片'), offer('找人上门服务', '我想约个保洁'), offerHumanService),
  ],
})

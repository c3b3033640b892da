/*
 * Serves news lists and single articles under two base addresses with the same code. `publish`
 * turns a table of texts into one sorted list, with a copy of each article for each of the first
 * two communities. `communityNews` adds a menu entry, then registers a list call and a detail call
 * for each base, and these only read the published lists. The two bases differ in their table and
 * in the query field that holds the community id.
 */
import type { CommunityNews } from '../../../src/features/news/api/communityNews.ts'
import { photoOf } from '../../ground/pictures.ts'
import { findOrRefuse } from '../../ground/records.ts'
import { pageOf, type Sandbox } from '../../http.ts'
import { perWorld, type World } from '../../world.ts'
import { inHours } from '../../ground/times.ts'
import { addResidentMenus } from '../../ground/mine.ts'
import { fromArticle, fromWebEditor, fromWord } from './pastedTexts.ts'

/**
 * The key becomes `newsType`, and each row holds a title, the icons for its cover and the HTML of
 * the article.
 */
type Texts = Record<string, [title: string, icons: string[], content: string][]>

/**
 * A row's place in its list decides both the id and the age of the article, so a row inserted at
 * the top changes the ids of the rows below it.
 */
const texts: Texts = {
  1: [
    ['本周六二次供水水箱清洗', ['pipe', 'hand-soap'], `
      <h2 class="ql-align-center">停水通知</h2><p>各位业主、住户：</p>
      <p>　　为保证用水安全，本周六将清洗二次供水水箱。期间 <strong style="color: #e60000">1 至 6 幢停水</strong>，请提前储水。</p>
      <table style="width: 900px"><tr><th>楼栋</th><th>停水时间</th></tr><tr><td>1 至 3 幢</td><td>09:00 至 10:30</td></tr><tr><td>4 至 6 幢</td><td>10:30 至 12:00</td></tr></table>
      <h3>恢复供水后</h3><ol><li class="ql-list" data-list="bullet">先打开水龙头放水两三分钟。</li><li class="ql-list" data-list="bullet">热水器请等水清后再开。</li></ol>
      <blockquote>家里有老人和婴幼儿需要送水的，请致电客服中心。</blockquote>
      <p class="ql-align-right">物业服务中心</p>`],
    ['元旦假期物业服务安排', ['calendar-check'], '<p>假期期间客服中心 08:30 至 17:30 值班，报修和门岗全天有人。</p>'],
    ['电动自行车请到指定区域充电', ['charging-station'], '<p>为了大家的安全，请勿将电池带入楼道和电梯。南门车棚新增 24 个充电位。</p>'],
    ['地下车库照明改造完成', ['lightbulb'], '<p>B 区灯具已全部更换为感应 LED，感谢您的耐心。</p>'],
    ['电梯年检停梯安排', ['elevator'], fromWord],
    ['冬季用电用气提醒', ['fire-extinguisher'], fromArticle],
  ],
  2: [
    ['社区长桌宴，三百位邻居一起过冬至', ['bowl-steam', 'cooking-pot'], '<p>  周日傍晚，中心花园摆开了三十张长桌。</p><p>  饺子是各楼栋一起包的，最年长的张奶奶已经九十二岁。</p>'],
    ['南门口袋公园开放了', ['tree'], '<p>  原来的旧车棚变成了有树荫和长椅的小公园，每天 06:00 至 22:00 开放。</p>'],
    ['我们小区的垃圾分类得了全区第二', ['recycle'], '<p>  分类准确率 <span class="ql-size-large">96%</span>，谢谢每一位认真投放的邻居。</p>'],
  ],
  3: [
    ['社区卫生服务中心流感疫苗到苗', ['syringe'], '<p class="ql-align-center"><strong>周一至周五 08:30 至 11:00</strong></p><p>请带身份证，在一楼大厅取号。60 岁以上老人免费。</p>'],
    ['小区门口新增公交接驳', ['bus'], '<p>接驳 7 号线每 12 分钟一班，直达地铁江陵路站，首班 06:30，末班 22:00。</p>'],
    ['磨刀修伞师傅本周日来小区', ['umbrella'], '<p>周日 09:00 至 16:00，南门凉亭。磨刀 5 元，修伞 10 元起。</p>'],
    ['周末急救课欢迎旁听', ['first-aid'], fromWebEditor],
  ],
  4: [
    ['旧衣回收：让温暖继续', ['hoodie'], '<p>洗净打包后投入 3 幢旁的绿色回收箱，每月 15 日由公益机构统一清运。</p>'],
    ['周末陪伴计划招募志愿者', ['first-aid'], '<p>每周六下午陪独居老人聊天、散步，每次两小时，提供岗前培训。</p>'],
  ],
}

/**
 * An empty icon list, as in the third row, gives an empty `coverImageUrl`. Three icons give three
 * addresses joined by commas.
 */
const stories: Texts = {
  1: [
    ['老街面馆的二十年', ['bowl-steam', 'fork-knife'], '<p>凌晨四点半，和面的声音准时响起。</p><p>“老邻居的口味我都记得，<strong>3 幢的李阿姨不要葱</strong>。”老板说。</p>'],
    ['江边步道全线贯通', ['bridge', 'person-simple-run', 'bicycle'], '<p>从江畔云庭到听澜雅苑，沿江 4.2 公里，步行约一小时，沿途有六处饮水点。</p>'],
    ['街道图书角换新书啦', [], '<p>本月上架 120 本，凭手机号即可借阅，每次两本，三周归还。</p>'],
  ],
  2: [
    ['周末市集：把闲置换成故事', ['shopping-bag', 'lego-smiley'], '<p>周六 14:00 至 18:00，滨文路步行街。摊位免费，现场登记。</p>'],
    ['邻里羽毛球赛报名', ['racquet', 'trophy'], '<p>四个小区组队参赛，每队六人，至少两位女队员。</p>'],
  ],
}

/**
 * `index` starts again at 0 for each type. In a community with id 101, the third row of type 1
 * gets the id 101102 and a time 160 hours ago (-20 - 2 * 70). The sort then mixes types and
 * communities, newest first. It compares times as text, so the format from `inHours` must sort in
 * time order.
 */
const publish = ({ communities }: World, texts: Texts) => communities.slice(0, 2).flatMap(({ id: communityId, communityName }) =>
  Object.entries(texts).flatMap(([newsType, rows]) => rows.map(([title, icons, content], index) => ({
    id: `${communityId}${newsType}0${index}`, communityId, communityName, newsType, title, content,
    coverImageUrl: icons.map(icon => photoOf(icon)).join(','), publishTime: inHours(-20 - index * 70),
  }) satisfies CommunityNews & { newsType: string, communityId: unknown })))
  .sort((a, b) => b.publishTime.localeCompare(a.publishTime))
export const newsOf = perWorld(world => publish(world, texts))
const storiesOf = perWorld(world => publish(world, stories))

export function communityNews({ world, get }: Sandbox) {
  addResidentMenus(world, '邻里生活', [['邻里新鲜事', 'newspaper', '/pagesneighborhood/neighborhoodNews/list?title=邻里新鲜事']])

  function serve(base: string, all: ReturnType<typeof newsOf>, place: string) {
    // `place` names the query field that is compared with `communityId`. Without `newsType` the
    // articles of every type are kept, but without a community id nothing matches and the page is
    // empty.
    get(`${base}/list`, ({ query }) => pageOf(all.filter(({ communityId, newsType }) =>
      communityId === query[place] && (!query.newsType || newsType === query.newsType)), query))
    // The search covers both communities, because the article id already contains the community
    // id.
    get(`${base}/:id`, ({ params }) => findOrRefuse(all, params.id, '内容不存在或已下架'))
  }
  serve('/app/communityNews', newsOf(world), 'communityId')
  serve('/app/neighborhoodNews', storiesOf(world), 'neighborhoodId')
}

/** Texts as an office pastes them. They have sizes for a wide page, and pictures and videos in the ways of other sites. */

const word = `margin:0cm;text-indent:32.0pt;line-height:28.0pt;mso-line-height-rule:exactly`
/**
 * Six cells of 107 pixels make 642, which nearly fills the table's 643. The same holds in points:
 * 6 * 80.3 is 481.8 of 482.
 */
const wordCell = (text: string) => `
  <td width="107" valign="top" style="width:80.3pt;border:solid windowtext 1.0pt;padding:0cm 5.4pt 0cm 5.4pt;height:28.35pt">
    <p class="MsoNormal" align="center" style="text-align:center"><span style="font-size:10.5pt;font-family:宋体">${text}<o:p></o:p></span></p>
  </td>`
/**
 * The first row holds the headings, but it goes through `wordCell` like the others, so the table
 * has no `th` cells. Keep six texts in each row, or the widths no longer add up.
 */
const wordRows = [
  ['楼栋', '电梯', '停梯时间', '恢复时间', '值守', '联系电话'],
  ['1 幢', '东梯', '周二 09:00', '周二 11:30', '王师傅', '0571-86660110'],
  ['2 幢', '西梯', '周二 13:30', '周二 16:00', '李师傅', '0571-86660110'],
  ['3 幢', '东梯、西梯', '周三 09:00', '周三 12:00', '王师傅', '0571-86660110'],
]

/**
 * The layout depends on fixed point sizes: the table starts at a negative margin, and the
 * signature is pushed to the right by an indent of 280 points instead of an alignment. The list
 * number is plain text between conditional comments, so no `ol` or `li` marks it as a list.
 */
export const fromWord = `
  <p class="MsoNormal" align="center" style="text-align:center;line-height:32.0pt"><b><span style="font-size:18.0pt">关于电梯年检停梯的通知</span></b></p>
  <p class="MsoNormal" style="${word}"><span style="font-size:16.0pt;font-family:仿宋_GB2312">按照规定，下列电梯将进行年度检验。检验期间请走楼梯，行动不便的住户请提前联系值守人员。</span></p>
  <table class="MsoTableGrid" border="1" cellspacing="0" cellpadding="0" width="643" style="margin-left:-35.45pt;width:482.0pt;border-collapse:collapse;border:none;mso-border-alt:solid windowtext .5pt">
    ${wordRows.map(row => `<tr style="height:28.35pt">${row.map(wordCell).join('')}</tr>`).join('')}
  </table>
  <p class="MsoListParagraph" style="margin-left:18.0pt;text-indent:-18.0pt;mso-list:l0 level1 lfo1"><!--[if !supportLists]--><span style="font-size:10.5pt">1.&nbsp;&nbsp;</span><!--[endif]--><span style="font-size:10.5pt">检验结束后，合格标志会贴在轿厢里。</span></p>
  <p class="MsoNormal" style="text-indent:280.0pt"><span style="font-size:16.0pt">物业服务中心</span></p>`

/**
 * The picture and the video frame have their addresses in `data-src` and have no `src`, so a
 * browser loads neither until some code copies the address over. The picture also forces a width
 * of 677 pixels with `!important`, and the warning box has a fixed height of 60 pixels, which
 * longer text overflows. `data-ratio` fits the requested picture size: 360 / 640 is 0.5625.
 */
export const fromArticle = `
  <section data-role="outer" style="width: 677px;margin: 0px 16px;padding: 0px 10px;max-width: 100%;box-sizing: content-box !important;letter-spacing: 0.544px;visibility: visible;">
    <section style="margin: 10px auto;height: 36px;text-align: center;"><section style="display: inline-block;height: 36px;line-height: 36px;padding: 0px 20px;border-radius: 18px;background: #1e7fd0;color: #fff;"><strong>取暖器要单独用一个插座，人走就断电</strong></section></section>
    <p style="font-size: 15px;line-height: 1.75em;white-space: normal;">天冷了，用电用气的地方多。出门前花一分钟，照着下面几条看一遍。</p>
    <section style="height: 60px;padding: 10px;border: 1px solid #f5a623;"><p style="font-size: 14px;line-height: 20px;">闻到燃气味：先关阀门，再开窗。不要开灯，也不要在屋里打电话，到室外再拨打燃气公司的抢修电话。</p></section>
    <p style="text-align: center;"><img class="rich_pages wxw-img" data-ratio="0.5625" data-src="/cdn/photo/fire-extinguisher.jpg?size=640x360&seed=1" data-w="1080" style="width: 677px !important;height: auto !important;visibility: visible !important;"></p>
    <iframe class="video_iframe rich_pages" data-src="partner:/outside/classes" frameborder="0" allowfullscreen="" width="677" height="380"></iframe>
    <p style="margin-top: -20px;font-size: 12px;color: #888;">来源：社区消防站</p>
  </section>`

/**
 * Mixes old `font` tags with inline styles. The file link and the video use `sandbox:` addresses,
 * the picture sits in an `a` without `href`, and the video's address is on an inner `source`
 * element, so code that reads only the `src` of `video` finds nothing.
 */
export const fromWebEditor = `
  <p><font size="2">周六下午两点，邻里中心二楼。</font><span style="font-size: medium;">带上身份证，现场可以练习心肺复苏。</span></p>
  <p style="line-height: 16px;"><a style="font-size:12px; color:#0066cc;" href="sandbox:/cdn/papers/first-aid-1.pdf" title="急救要点.pdf">急救要点.pdf</a></p>
  <p><a><img src="/cdn/photo/first-aid.jpg?size=640x360&seed=2" width="800" height="450"></a></p>
  <div data-w-e-type="video" data-w-e-is-void><video poster="" width="auto" height="auto"><source src="sandbox:/cdn/video/safety.mp4" type="video/mp4"/></video></div>`

/*
 * Draws a visitor invitation with its QR code on a canvas and returns the picture as a data URL.
 * `drawInvitation` first breaks all texts into lines, because the height of the picture depends on
 * their number. Only then does it size the canvas and paint from top to bottom: card, heading,
 * code, notice, tear line and facts. Positions are in layout units, which `scale` turns into
 * canvas pixels. `describeInvitation` puts the main facts into one sentence of text.
 */
import encodeQR from 'qr'
import type { VisitInvitation } from '@/features/visitors/api/visitorInvitation'
import dayjs from '@/platform/dayjs'
import { formatDateTime } from '@/utils/dateTime'
import { gateCode } from '@/utils/gateCode'
import { ifGiven } from '@/utils/shapes'

const scale = 2
const width = 750
const margin = 24
const padding = 48
/**
 * The text runs from 72 to 678, so a full line is 606 wide.
 */
const [left, right] = [margin + padding, width - margin - padding]
const codeSide = 420
const background = '#f5f6fa'

type TextPart = [text: string, weight?: number]
interface Word { text: string, weight: number, x: number }

const fontOf = (size: number, weight = 400) => `${weight} ${size}px system-ui, "PingFang SC", "Noto Sans CJK SC", sans-serif`

/**
 * Splits the parts into lines and gives each piece its `x` from the start of the line. The font is
 * set before measuring, because bold text is wider, and the caller must draw with the same size
 * and weight.
 */
function breakLines(pen: CanvasRenderingContext2D, parts: TextPart[], size: number, maxWidth: number) {
  const lines: Word[][] = [[]]
  let x = 0
  for (const [part, weight = 400] of parts) {
    pen.font = fontOf(size, weight)
    // Keeps numbers, short words and dates together: "2030年01月02日 23:59" gives "2030年", "01月",
    // "02日", a space and "23:59". Other characters stand alone, so a line can break between them.
    for (const text of part.match(/[\w:]{1,12}[年月日]?|[^]/gu) ?? []) {
      const advance = pen.measureText(text).width
      // A piece that is too wide for a whole line stays at the start of its line, so no empty line
      // comes before it.
      if (x && x + advance > maxWidth) {
        lines.push([])
        x = 0
      }
      lines.at(-1)!.push({ text, weight, x })
      x += advance
    }
  }
  return lines
}

const textOf = (line: Word[]) => line.map(({ text }) => text).join('')

function drawCard(pen: CanvasRenderingContext2D, height: number) {
  // The outline is 56 wide and reaches 28 beyond the rectangle, from 52 out to 24, which is
  // `margin`. Its round joins make the corners of the card.
  const [start, round] = [margin + 28, 56]
  pen.fillStyle = pen.strokeStyle = '#fff'
  pen.lineWidth = round
  pen.lineJoin = 'round'
  for (const draw of ['strokeRect', 'fillRect'] as const) pen[draw](start, start, width - 2 * start, height - 2 * start)
}

function drawCode(pen: CanvasRenderingContext2D, text: string, top: number, color: string) {
  const squares = encodeQR(text, 'raw', { ecc: 'medium', border: 1 })
  // Rounds each square down to whole canvas pixels, so that no gaps show between squares. For 31
  // squares, 840 / 31 gives 27 pixels, or 13.5 units, and the code is 418.5 wide instead of 420.
  const side = Math.floor(codeSide * scale / squares.length) / scale
  const start = Math.round((width - side * squares.length) / 2)
  pen.fillStyle = color
  squares.forEach((row, y) => row.forEach((dark, x) => dark && pen.fillRect(start + x * side, top + y * side, side, side)))
}

function drawTear(pen: CanvasRenderingContext2D, y: number) {
  pen.beginPath()
  pen.setLineDash([12, 10])
  pen.moveTo(left, y)
  pen.lineTo(right, y)
  pen.lineWidth = 2
  pen.strokeStyle = '#dcdfe6'
  pen.stroke()
  pen.fillStyle = background
  // Circles in the background colour, centred on both edges of the card, look like notches cut
  // into it.
  for (const x of [margin, width - margin]) {
    pen.beginPath()
    pen.arc(x, y, 20, 0, 2 * Math.PI)
    pen.fill()
  }
}

/**
 * Compares whole days, so an invitation for today is still open, in line with the 23:59 of
 * `endOf`.
 */
export const isInvitationOver = ({ visitorDate }: VisitInvitation) => dayjs(visitorDate).isBefore(dayjs(), 'day')

const endOf = ({ visitorDate }: VisitInvitation) => `${formatDateTime(visitorDate, 'YYYY年MM月DD日')} 23:59`

export function describeInvitation(invitation: VisitInvitation) {
  const { communityName, doorNumber, visitorName } = invitation
  const title = isInvitationOver(invitation) ? '已过期的访客邀请码' : '访客邀请码'
  return [title, visitorName, [communityName, doorNumber].join(''), `有效期至${endOf(invitation)}`].filter(Boolean).join('，')
}

const notices = {
  open: { color: '#21a366', code: '#000', texts: ['向门岗出示此二维码，扫码验证后即可进入社区。', '此二维码只可被验证5次，请谨慎保管。'] },
  over: { color: '#e5172b', code: '#e5e6eb', texts: ['此邀请已过期，不能再进入社区。', '请重新邀请访客。'] },
}

export function drawInvitation(invitation: VisitInvitation, inviter: string, textScale = 1) {
  const canvas = document.createElement('canvas')
  const pen = canvas.getContext('2d')!
  const { communityName, doorNumber, visitorCount, visitorReason, licensePlate } = invitation
  const end = endOf(invitation)
  const headingText: TextPart[] = [[inviter, 700], ['邀请我于'], [end, 700], ['前到访'], [[communityName, doorNumber].join(''), 700]]
  const heading = breakLines(pen, headingText, 40 * textScale, right - left)
  // Facts without a value are left out and take no height. Values get 70% of the width, which
  // leaves room for the label.
  const facts = [['来访人数', ifGiven`${visitorCount}人`], ['来访事由', visitorReason], ['有效期至', end], ['车牌号码', licensePlate]]
    .filter(([, value]) => value)
    .map(([label, value]) => ({ label, lines: breakLines(pen, [[value]], 28 * textScale, (right - left) * 0.7) }))
  const { color, code, texts } = notices[isInvitationOver(invitation) ? 'over' : 'open']
  const notice = texts.flatMap(text => breakLines(pen, [[text, 700]], 26 * textScale, right - left))

  // Two heading lines at `textScale` 1 put the code at 72 + 120 + 32 = 224 and the notice at 672.
  // The line heights here must match those used for drawing below.
  const codeTop = left + heading.length * 60 * textScale + 32
  const noticeTop = codeTop + codeSide + 28
  const tear = noticeTop + notice.length * 44 * textScale + 44
  // Each fact adds 40 per line and 24 below it, as the last loop does with `y`. Otherwise the
  // facts would run off the card or leave a gap.
  const height = facts.reduce((sum, { lines }) => sum + lines.length * 40 * textScale + 24, tear + 40) + 16 + margin

  // Setting the size clears the canvas and resets the pen, so the scale, baseline and colours must
  // be set afterwards.
  canvas.width = width * scale
  canvas.height = height * scale
  pen.scale(scale, scale)
  pen.textBaseline = 'middle'
  pen.fillStyle = background
  pen.fillRect(0, 0, width, height)
  drawCard(pen, height)

  pen.fillStyle = '#1d2129'
  // The heading mixes weights, so each piece is drawn in its own font at its measured `x`. The
  // notice and the facts have one weight per line and are drawn as whole lines.
  heading.forEach((line, index) => line.forEach(({ text, weight, x }) => {
    pen.font = fontOf(40 * textScale, weight)
    pen.fillText(text, left + x, left + (index * 60 + 30) * textScale)
  }))
  drawCode(pen, gateCode('invitation', invitation.id), codeTop, code)

  pen.font = fontOf(26 * textScale, 700)
  pen.fillStyle = color
  pen.textAlign = 'center'
  notice.forEach((line, index) => pen.fillText(textOf(line), width / 2, noticeTop + (index * 44 + 22) * textScale))
  drawTear(pen, tear)

  pen.font = fontOf(28 * textScale)
  // The baseline is in the middle of the text, so the first row starts half a line height, 20,
  // further down.
  let y = tear + 40 + 20 * textScale
  for (const { label, lines } of facts) {
    pen.textAlign = 'left'
    pen.fillStyle = '#86909c'
    pen.fillText(label, left, y)
    pen.textAlign = 'right'
    pen.fillStyle = '#1d2129'
    lines.forEach((line, index) => pen.fillText(textOf(line), right, y + index * 40 * textScale))
    y += lines.length * 40 * textScale + 24
  }
  return canvas.toDataURL()
}

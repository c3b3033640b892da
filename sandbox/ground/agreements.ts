import { readdirSync, readFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { FullAnswer, Refusal, type Sandbox } from '../http.ts'

/** Empty lines must separate headings, paragraphs, lists and tables. */
function toHtml(text: string) {
  const row = (line: string) => `<tr>${line.split('|').slice(1, -1).map(cell => `<td>${cell.trim()}</td>`).join('')}</tr>`
  return text.trim().split('\n\n').map((block) => {
    if (block.startsWith('# ')) return `<h1 class="ql-size-large">${block.slice(2)}</h1>`
    if (block.startsWith('## ')) return `<h2>${block.slice(3)}</h2>`
    if (block.startsWith('- ')) return `<ul>${block.replace(/^- (.*)$/gm, '<li>$1</li>')}</ul>`
    if (block.startsWith('|')) return `<table>${block.split('\n').map(row).join('')}</table>`
    return `<p>${block}</p>`
  }).join('\n')
}

export function agreements({ get }: Sandbox) {
  const folder = join(dirname(fileURLToPath(import.meta.url)), 'agreements')
  const texts = new Map(readdirSync(folder).map(file => [file, readFileSync(join(folder, file), 'utf8')]))

  get('/app/agreement/getContextByKey/:key', ({ params }) => {
    const text = texts.get(`${params.key}.md`)
    if (!text) throw new Refusal('协议不存在')
    return new FullAnswer({ msg: toHtml(text) })
  })
}

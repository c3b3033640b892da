/** Templates use the shared components without an import, so TypeScript needs `components.d.ts`. */
import { existsSync, readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { basename } from 'node:path'
import { camelize, capitalize } from 'vue'

const components = {}
for (const file of readdirSync('src/components', { recursive: true }).filter(file => file.endsWith('.vue')).sort()) {
  const name = capitalize(camelize(basename(file, '.vue')))
  if (components[name]) throw new Error(`Two shared components are called ${name}: one would be lost without a word.`)
  components[name] = `    ${name}: typeof import('./src/components/${file.replaceAll('\\', '/')}')['default']`
}
const types = `import 'vue'

declare module 'vue' {
  interface GlobalComponents {
${Object.values(components).join('\n')}
  }
}
`
// An unchanged file isn't written, because a type check might be reading it.
if (!existsSync('components.d.ts') || readFileSync('components.d.ts', 'utf8') !== types) writeFileSync('components.d.ts', types)

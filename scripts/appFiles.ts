/*
 * Controls how the build divides the app into files and how the page loads them. `appFiles`
 * assigns modules to files, largely by which screens lead to them. Once the files exist,
 * `linkStartFiles` stops the build if files import each other in a circle or if the home page
 * pulls in code of a feature, and then writes links for the start files into the page.
 * `compileAtOnce` marks those same start files and the index for early compilation.
 */
import { readFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { normalizePath, type Plugin, type Rolldown } from 'vite'

/**
 * Normalized because Vite writes module ids with forward slashes on Windows too, and the ids are
 * compared as text.
 */
const tableOfScreens = normalizePath(fileURLToPath(new URL('../src/screenTable.ts', import.meta.url)))

/**
 * Climbs from a module through its static importers and collects the points where it is loaded
 * dynamically: a feature's name for a screen in the table, the module's own id for others. `seen`
 * is shared by the whole climb, so circular imports end.
 */
function usersOf(id: string, find: (id: string) => Rolldown.ModuleInfo | null, seen = new Set<string>()): string[] {
  if (seen.has(id)) return []
  seen.add(id)
  const { importers = [], dynamicImporters = [] } = find(id) ?? {}
  const isScreen = dynamicImporters.includes(tableOfScreens)
  // A screen must lie below `src/features/`, or the match is null and this throws.
  // "/src/features/orders/List.vue" gives "orders".
  const own = isScreen ? [/src\/features\/(\w+)/.exec(id)![1]] : dynamicImporters.length ? [id] : []
  return [...own, ...importers.flatMap(importer => usersOf(importer, find, seen))]
}

/** Each feature gets one file, and code that several features use goes into common files. */
function fileOf(id: string, context: { getModuleInfo: (id: string) => Rolldown.ModuleInfo | null }) {
  const users = new Set(usersOf(id, id => context.getModuleInfo(id)))
  // Ids of modules contain slashes and names of features don't, which tells the two apart.
  const features = [...users].filter(user => !user.includes('/'))
  // If the single user is a module id, `features` is empty and the result is undefined, which
  // leaves the module out of this group.
  if (users.size === 1) return features[0]
  if (!features.length) return
  if (id.includes('node_modules')) return id.includes('/vant/') ? 'vant' : undefined
  // These modules belong to one feature, but other pages show them, for example the home page.
  if (id.includes('/src/features/')) return 'feature-parts'
  return 'shared'
}

/**
 * A module that fits several groups goes to the one with the highest priority, so start code is
 * taken before `fileOf` is asked. The table of screens is kept out of `first` because it gets its
 * own file below.
 */
export const appFiles = [
  { name: 'first', tags: ['$initial' as const], test: (id: string) => id !== tableOfScreens, priority: 3 },
  { name: 'app', test: /src\/start\.ts/, priority: 2 },
  { name: 'application', test: /src\/application\.ts/ },
  { name: 'home-screen', test: /pages\/HomePage\.vue/, priority: 1 },
  { name: fileOf, debugName: 'features', includeDependenciesRecursively: false },
]

const allImports = ({ imports, dynamicImports }: Rolldown.OutputChunk) => [...imports, ...dynamicImports]

/**
 * Returns the file itself and all chunks reachable from it. `found` is both the result and the
 * guard against circles; names that aren't chunks of the bundle are skipped.
 */
function filesBehind(file: string, bundle: Rolldown.OutputBundle, importsOf = allImports, found = new Set<string>()) {
  const chunk = bundle[file]
  if (found.has(file) || chunk?.type !== 'chunk') return found
  found.add(file)
  for (const next of importsOf(chunk)) filesBehind(next, bundle, importsOf, found)
  return found
}

/**
 * Names of chunks, not of files. They must agree with the names in `appFiles`, because both
 * plugins look chunks up by them.
 */
const startFiles = ['rolldown-runtime', 'app', 'home-screen']

/** With this line, some browsers compile the whole file while it downloads, so the home page shows earlier. */
const compileWhole = '//# allFunctionsCalledOnLoad\n'

export const compileAtOnce: Plugin = {
  name: 'whole-start',
  apply: 'build',
  generateBundle: {
    order: 'post',
    handler(_options, bundle) {
      for (const chunk of Object.values(bundle)) {
        if (chunk.type === 'chunk' && ['index', ...startFiles].includes(chunk.name)) chunk.code = compileWhole + chunk.code
      }
    },
  },
}

/**
 * Set when the configuration is ready and read later, when the tags for the page are written.
 */
let base = '/'
export const linkStartFiles: Plugin = {
  name: 'named-files',
  apply: 'build',
  configResolved: config => void (base = config.base),
  // The table of all screens gets its own file. Otherwise, a change to one screen would give other files new names.
  buildStart() {
    this.emitFile({ type: 'chunk', id: tableOfScreens, name: 'table', preserveSignature: 'strict' })
  },
  generateBundle(_options, bundle) {
    // Follows static imports only, since those have to run before the file itself. If A imports B
    // and B imports A, both are reported.
    const importsItself = ({ fileName, imports }: Rolldown.OutputChunk) =>
      imports.some(file => filesBehind(file, bundle, chunk => chunk.imports).has(fileName))
    const circle = Object.values(bundle).filter(file => file.type === 'chunk' && importsItself(file)).map(({ name }) => name)
    if (circle.length) this.error(`These files import each other, so constants could be undefined when a page loads: ${circle.join(', ')}`)
    const home = Object.values(bundle).find(({ name }) => name === 'home-screen')!.fileName
    // Dynamic imports count here too, so a feature that the home page loads later is also found.
    // The home file itself may contain feature code, and so may other files if it comes from a
    // path starting with `routes`.
    for (const file of filesBehind(home, bundle)) {
      const feature = file !== home && (bundle[file] as Rolldown.OutputChunk).moduleIds.find(id => /src\/features\/\w+\/(?!routes)/.test(id))
      if (!feature) continue
      this.error(`With each change of ${feature}, phones would load the app and its home anew: let the table of screens name it.`)
    }
  },
  transformIndexHtml: {
    order: 'post',
    handler(page, { bundle = {} }) {
      // Brings along the style sheets that Vite recorded for each chunk. The result follows the
      // order of the bundle, not that of `names`.
      const filesOf = (...names: string[]) => Object.values(bundle).flatMap(file =>
        file.type === 'chunk' && names.includes(file.name) ? [file.fileName, ...file.viteMetadata!.importedCss] : [])
      const link = (rel: string, file: string) =>
        ({ tag: 'link', attrs: { rel, crossorigin: true, href: base + file }, injectTo: 'head' as const })
      const meta = (name: string, files: string[]) =>
        ({ tag: 'meta', attrs: { name, content: files.map(file => base + file).join(' ') }, injectTo: 'head' as const })
      const icon = encodeURIComponent(readFileSync('public/icon.svg', 'utf8'))
      // With the icon inside the page, it needs no request of its own. The encoding also turns
      // quotes and "$" into percent codes, so neither the attribute nor `replace` misreads them.
      const html = page.replace(/src="[^"]*icon\.svg"/, `src="data:image/svg+xml,${icon}"`)
      // The browser fetches the linked start files at once. The two `meta` tags load nothing; they
      // only list addresses, separated by spaces, for a script to read.
      const tags = [
        ...filesOf(...startFiles).map(file => link(file.endsWith('.css') ? 'stylesheet' : 'modulepreload', file)),
        meta('later', filesOf('vant', 'shared')),
        meta('screens', filesOf('table')),
      ]
      return { html, tags }
    },
  },
}

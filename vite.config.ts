import { VantResolver } from '@vant/auto-import-resolver'
import vue from '@vitejs/plugin-vue'
import IconsResolver from 'unplugin-icons/resolver'
import Icons from 'unplugin-icons/vite'
import Components from 'unplugin-vue-components/vite'
import { createHash } from 'node:crypto'
import { existsSync, mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { availableParallelism } from 'node:os'
import { fileURLToPath } from 'node:url'
import { parseEnv } from 'node:util'
import { loadEnv, type Plugin } from 'vite'
import { defineConfig } from 'vitest/config'
import { browsers } from './browsers.js'
import { sandboxPlugin } from './sandbox/index.ts'
import { appFiles, linkStartFiles, compileAtOnce } from './scripts/appFiles.ts'
import './scripts/componentTypes.mjs'
import { findWrongSettings } from './scripts/settings.ts'

/** The screen is 750rpx wide, and the root's font size is 100rpx. */
const rpx = {
  postcssPlugin: 'rpx',
  Declaration(declaration: { value: string }) {
    if (declaration.value.includes('rpx')) {
      declaration.value = declaration.value.replace(/([\d.]+)rpx/g, (_, size) => `${Number(size) / 100}rem`)
    }
  },
}

/** With its own file, the icon font loads only when an icon shows. */
const iconFont = {
  postcssPlugin: 'icon-font',
  Declaration(declaration: { prop: string, value: string }) {
    const [, base64] = /font\/woff2[^,]*base64,([^)]+)/.exec(declaration.prop === 'src' ? declaration.value : '') ?? []
    if (!base64) return
    mkdirSync('node_modules/.cache', { recursive: true })
    writeFileSync('node_modules/.cache/vant-icon.woff2', base64, 'base64')
    declaration.value = `url(/node_modules/.cache/vant-icon.woff2) format('woff2')`
  },
}

/** Only `vite build --mode sandbox` keeps the simulated parts of a phone. */
const withoutSimulations: Plugin = {
  name: 'without-simulations',
  enforce: 'pre',
  apply: (_config, { command, mode }) => command === 'build' && mode !== 'sandbox',
  resolveId: source => source.includes('/simulated/') ? '\0nothing' : undefined,
  load: id => id === '\0nothing' ? 'export default undefined' : undefined,
}

let httpAddresses: string[]
const ownPolicy: Plugin = {
  name: 'own-policy',
  configResolved({ env, mode }) {
    // The sites of the sandbox have several host names and can use any port.
    httpAddresses = mode === 'sandbox' ? ['http:'] : JSON.stringify(env).match(/http:\/\/[\w.:-]+/g) ?? []
  },
  transformIndexHtml: {
    order: 'post',
    handler(page) {
      const [, script] = /<script>([^]*?)<\/script>/.exec(page)!
      return page
        .replace(/script-src 'self'/, `$& 'sha256-${createHash('sha256').update(script).digest('base64')}'`)
        .replace(/(?<=Policy" content="[^"]*) https:/g, ['$&', ...new Set(httpAddresses)].join(' '))
    },
  },
}

/** Without these styles at the start, Vite reloads the page when a new component is used. */
const vantStyles = readdirSync('node_modules/vant/es')
  .map(name => `vant/es/${name}/style/index`)
  .filter(module => existsSync(`node_modules/${module}.mjs`))

/** A setting is required if it is in `.env.sandbox` but not in `.env`. */
const withAllSettings: Plugin = {
  name: 'with-all-settings',
  apply: 'build',
  configResolved({ env, mode }) {
    if (mode === 'sandbox') return
    const read = (file: string) => Object.keys(parseEnv(readFileSync(file, 'utf8'))).filter(name => name.startsWith('VITE_'))
    const missing = read('.env.sandbox').filter(name => !env[name] && !read('.env').includes(name))
    const wrong = findWrongSettings(env)
    if (!missing.length && !wrong.length) return
    // An error would show a stack trace, although the code is right.
    if (missing.length) console.error(['These settings are missing (see .env.sandbox):', ...missing].join('\n'))
    if (wrong.length) console.error(['These settings are wrong. They should look like this:', ...wrong].join('\n'))
    process.exit(1)
  },
}

export default defineConfig(({ command }) => ({
  mode: command === 'serve' ? 'sandbox' : undefined,
  plugins: [
    withAllSettings,
    withoutSimulations,
    linkStartFiles,
    compileAtOnce,
    ownPolicy,
    vue(),
    // Templates can use these without an import: the components of src/components, Vant's components (van-…) and icons (i-ph-…).
    Components({ dirs: ['src/components'], resolvers: [VantResolver(), IconsResolver()], dts: false }),
    Icons({ compiler: 'vue3' }),
    sandboxPlugin(),
  ],
  resolve: {
    alias: {
      '@': fileURLToPath(new URL('src', import.meta.url)),
      // Only tests may use this one.
      '~': import.meta.dirname,
    },
  },
  optimizeDeps: {
    // The last two run in workers. Vite finds the packages that they import only if they are listed here.
    entries: ['index.html', 'src/**/*.vue', 'src/features/workflow/interpreter.ts', 'src/platform/heicReader.ts'],
    include: ['vant/es', ...vantStyles],
  },
  // The app and its packages don't use Vue's options API.
  define: { __VUE_OPTIONS_API__: 'false', __BUILT__: String(command === 'build') },
  build: {
    target: browsers,
    license: { fileName: 'licences/packages.md' },
    rolldownOptions: {
      output: {
        codeSplitting: {
          groups: appFiles,
        },
      },
    },
  },
  css: { postcss: { plugins: [rpx, iconFont] } },
  // The sandbox sends the CORS headers itself.
  server: { port: Number(process.env.PORT) || 5173, cors: false },
  preview: { port: Number(process.env.PORT) || 5173, cors: false },
  test: {
    environment: 'jsdom',
    env: loadEnv('sandbox', '.'),
    silent: 'passed-only',
    include: ['*.test.ts', 'src/**/*.test.ts', 'sandbox/**/*.test.ts'],
    setupFiles: ['test/setup.ts'],
    // So that each test also works alone. The order is always the same, so that a failure can be repeated. `--sequence.seed` gives another.
    sequence: { shuffle: { tests: true }, seed: 7 },
    clearMocks: true,
    restoreMocks: true,
    pool: 'vmForks',
    // A worker keeps what earlier files have loaded, up to 1.8 GB. With this limit, a new worker takes its place.
    vmMemoryLimit: '450MB',
    // With a single process, Vitest would run all files in the same page.
    maxWorkers: Math.max(availableParallelism() - 1, 2),
    // On a busy machine, the start of the app can take a minute.
    testTimeout: 120_000,
    hookTimeout: 120_000,
    // Vant's modules import CSS, which only Vite can load.
    server: { deps: { inline: ['vant'] } },
    // When a test ends, the app may still be loading parts that the test doesn't need, and its running calls are cancelled.
    onUnhandledError: ({ name, message }) =>
      name !== 'EnvironmentTeardownError' && !message.includes('_origin') && message !== '请求已取消',
  },
}))

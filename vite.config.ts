import { VantResolver } from '@vant/auto-import-resolver'
import vue from '@vitejs/plugin-vue'
import IconsResolver from 'unplugin-icons/resolver'
import Icons from 'unplugin-icons/vite'
import Components from 'unplugin-vue-components/vite'
import { createHash } from 'node:crypto'
import { existsSync, mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { dirname } from 'node:path'
import { fileURLToPath } from 'node:url'
import { parseEnv } from 'node:util'
import { loadEnv, type Plugin } from 'vite'
import { defineConfig } from 'vitest/config'
import { browsers } from './browsers.js'
import { sandboxPlugin } from './sandbox/index.ts'
import { appFiles, namedFiles, wholeStart } from './scripts/appFiles.ts'
import './scripts/componentTypes.mjs'
import { findWrongSettings } from './scripts/settings.ts'

/** 750rpx span the screen's width; the root's font size is 100rpx. */
const rpx = {
  postcssPlugin: 'rpx',
  Declaration(declaration: { value: string }) {
    if (declaration.value.includes('rpx')) {
      declaration.value = declaration.value.replace(/([\d.]+)rpx/g, (_, size) => `${Number(size) / 100}rem`)
    }
  },
}

/** Vant writes its icon font into the style sheet; as a file it is loaded with the first icon that shows. */
const iconFont = {
  postcssPlugin: 'icon-font',
  Declaration(declaration: { prop: string, value: string }) {
    const [, base64] = /font\/woff2[^,]*base64,([^)]+)/.exec(declaration.prop === 'src' ? declaration.value : '') ?? []
    if (!base64) return
    const file = fileURLToPath(new URL('node_modules/.cache/vant-icon.woff2', import.meta.url))
    mkdirSync(dirname(file), { recursive: true })
    writeFileSync(file, base64, 'base64')
    declaration.value = `url(${file}) format('woff2')`
  },
}

/** What is built for people holds nothing that only stands for a phone's services; `vite build --mode sandbox` keeps it. */
const withoutSimulations: Plugin = {
  name: 'without-simulations',
  enforce: 'pre',
  apply: (_config, { command, mode }) => command === 'build' && mode !== 'sandbox',
  resolveId: source => source.includes('/simulated/') ? '\0nothing' : undefined,
  load: id => id === '\0nothing' ? 'export default undefined' : undefined,
}

/** What the start page may load, it says itself: here come its own script and the addresses that only this build knows. */
let plainAddresses: string[]
const ownPolicy: Plugin = {
  name: 'own-policy',
  configResolved({ env, mode }) {
    // The sandbox's sites have several names and any port.
    plainAddresses = mode === 'sandbox' ? ['http:'] : JSON.stringify(env).match(/http:\/\/[\w.:-]+/g) ?? []
  },
  transformIndexHtml: {
    order: 'post',
    handler(page) {
      const [, script] = /<script>([^]*?)<\/script>/.exec(page)!
      return page
        .replace(/script-src 'self'/, `$& 'sha256-${createHash('sha256').update(script).digest('base64')}'`)
        .replace(/(?<=Policy" content="[^"]*) https:/g, ['$&', ...new Set(plainAddresses)].join(' '))
    },
  },
}

/** Templates name Vant's parts without an import. Found one by one, each would interrupt whoever tries the app. */
const vantStyles = readdirSync('node_modules/vant/es')
  .map(name => `vant/es/${name}/style/index`)
  .filter(module => existsSync(`node_modules/${module}.mjs`))

/** What only `.env.sandbox` tells, a deployment has to tell itself. */
const withAllSettings: Plugin = {
  name: 'with-all-settings',
  apply: 'build',
  configResolved({ env, mode }) {
    if (mode === 'sandbox') return
    const read = (file: string) => Object.keys(parseEnv(readFileSync(file, 'utf8'))).filter(name => name.startsWith('VITE_'))
    const missing = read('.env.sandbox').filter(name => !env[name] && !read('.env').includes(name))
    if (missing.length) throw new Error(`These settings are missing (see .env.sandbox): ${missing.join(', ')}`)
    const wrong = findWrongSettings(env)
    if (wrong.length) throw new Error(`These settings are wrong. They look so:\n${wrong.join('\n')}`)
  },
}

export default defineConfig(({ command }) => ({
  // Whoever develops does it against the sandbox.
  mode: command === 'serve' ? 'sandbox' : undefined,
  plugins: [
    withAllSettings,
    withoutSimulations,
    namedFiles,
    wholeStart,
    ownPolicy,
    vue(),
    // Components of src/components, Vant's (van-…) and icons (i-ph-…) need no import in a template.
    Components({ dirs: ['src/components'], resolvers: [VantResolver(), IconsResolver()], dts: false }),
    Icons({ compiler: 'vue3' }),
    sandboxPlugin(),
  ],
  resolve: { alias: { '@': fileURLToPath(new URL('src', import.meta.url)) } },
  // A worker's modules are found only where it is named itself.
  optimizeDeps: { entries: ['index.html', 'src/**/*.vue', 'src/features/workflow/interpreter.ts'], include: ['vant/es', ...vantStyles] },
  // The app and its parts are written with setup functions.
  define: { __VUE_OPTIONS_API__: 'false', __BUILT__: String(command === 'build') },
  build: {
    target: browsers,
    // Parts of workers, icons and what the encoder for voice asks for aren't in it: theirs stand in public/licences.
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
  // The sandbox says itself that an app of another origin may ask it.
  server: { port: Number(process.env.PORT) || 5173, cors: false },
  preview: { port: Number(process.env.PORT) || 5173, cors: false },
  test: {
    environment: 'jsdom',
    env: loadEnv('sandbox', '.'),
    silent: 'passed-only',
    include: ['*.test.ts', 'src/**/*.test.ts', 'sandbox/**/*.test.ts'],
    setupFiles: ['test/setup.ts'],
    // A page of its own for each file, without a process of its own.
    pool: 'vmForks',
    // The first test of a file waits for the app's modules too, which a busy machine takes a minute for. Each wait has a limit of its own.
    testTimeout: 120_000,
    hookTimeout: 120_000,
    // Its style modules are CSS, which only Vite can load.
    server: { deps: { inline: ['vant'] } },
    // A test may end while its app still loads parts that it doesn't need.
    onUnhandledError: ({ name, message }) => name !== 'EnvironmentTeardownError' && !message.includes('_origin'),
  },
}))

// ESLint stays at 10.9 in package.json, since later versions need Node 22.
import stylistic from '@stylistic/eslint-plugin'
import baseline from 'eslint-plugin-baseline-js'
import vue from 'eslint-plugin-vue'
import { dirname, posix, relative } from 'node:path'
import tseslint from 'typescript-eslint'
import { baselineYear } from './browsers.js'

/**
 * Makes a rule that forbids a selector in scripts and templates. `no-restricted-syntax` can't do this twice, since a second
 * setting replaces the first.
 */
const forbid = (selector, message) => ({
  create(context) {
    const found = { [selector]: node => context.report({ node, message }) }
    return context.sourceCode.parserServices.defineTemplateBodyVisitor?.(found, found) ?? found
  },
})

/** The folders of src/ from the ground up. Each uses only those before it, and reaches the others by events. */
const rooms = ['platform', 'utils', 'api', 'store', 'services', 'composables', 'components', 'features']

/** These features show parts of all others. No other feature uses them. */
const halls = ['home', 'orders']

/** The few features that may use others. For example, the assistant books a hall and shows the order. */
const doors = {
  assistant: ['serviceOrders', 'venues'],
}

/** These features take money, points or prepaid visits, and build on the parts of `useSend`. All others use it whole. */
const takeMoney = ['points', 'serviceOrders', 'servicePoint', 'venues', 'washCar']
const sendingParts = ['sendOnce', 'sendChange', 'awaitArrival']

/** Returns the reason if a file mustn't import another one. It compares their folders, however the import is written. */
function wallBetween(own, other, isType) {
  const [, room, feature] = own.split(/[/.]/)
  const [place, otherRoom, otherFeature] = other.split(/[/.]/)
  if (['sandbox', 'test', 'e2e'].includes(place)) return 'The app is built without this.'
  if (room === 'features' && !isType && otherRoom === 'services' && sendingParts.includes(otherFeature) && !takeMoney.includes(feature)) {
    return 'Use useSend, useSubmit or removal: they look for a lost answer too.'
  }
  if (room === 'features') {
    const isOpen = halls.includes(feature) ? !halls.includes(otherFeature) : [feature, ...doors[feature] ?? []].includes(otherFeature)
    return otherRoom !== 'features' || otherFeature === feature || isOpen ? undefined
      : 'Features don\'t know each other: move what both need down, to services/, components/ or api/. '
        + 'If one must show the other, name the door in eslint.config.js.'
  }
  const isBelow = place !== 'src' || otherRoom === 'envConfig'
    || (rooms.includes(otherRoom) && rooms.indexOf(otherRoom) <= rooms.indexOf(room))
  return isType || isBelow ? undefined
    : `${room}/ lies below: say it as an event (appEvents), or move what both need down.`
}

const walls = {
  create(context) {
    const own = relative(import.meta.dirname, context.filename).replaceAll('\\', '/')
    /** The number of "../" that an import may have. */
    const near = /^src\/features\/[^/]+\/./.test(own) ? Math.min(own.split('/').length - 4, 1) : Infinity
    function check(node, source, isType) {
      const name = source?.value
      if (!/^(@\/|\.)/.test(name)) return
      const message = wallBetween(own, name.startsWith('@/') ? `src/${name.slice(2)}` : posix.join(dirname(own), name), isType)
      if (message) context.report({ node, message })
      // Imports with ".ts" are for files that the sandbox uses too. It doesn't know "@/", so they may have more dots.
      else if (name.split('../').length - 1 > near && !name.endsWith('.ts')) {
        context.report({ node, message: 'Further away than the next folder of the feature: write it with @/.' })
      }
    }
    const isType = ({ importKind, specifiers }) =>
      importKind === 'type' || (specifiers.length > 0 && specifiers.every(specifier => specifier.importKind === 'type'))
    return {
      'ImportDeclaration': node => check(node, node.source, isType(node)),
      'ExportNamedDeclaration, ExportAllDeclaration': node => check(node, node.source, node.exportKind === 'type'),
      'ImportExpression': node => check(node, node.source, false),
      'TSImportType': node => check(node, node.source, true),
    }
  },
}

/** Forbids features that a user's browser may lack. Servers and scripts run in Node, so this isn't for them. */
const knownToBrowsers = {
  files: ['src/**'],
  ignores: ['**/*.test.ts'],
  plugins: { 'baseline-js': baseline },
  rules: {
    'baseline-js/use-baseline': ['error', {
      available: baselineYear,
      includeWebApis: { preset: 'auto' },
      includeJsBuiltins: { preset: 'auto' },
      // The app checks for these before it uses them. "window" is only missing a detail in some browsers.
      ignoreFeatures: ['share', 'user-activation', 'vibration', 'window'],
    }],
    // The rule above doesn't see methods of lists, as it doesn't know types.
    'no-restricted-properties': ['error', ...['toSorted', 'toReversed', 'toSpliced'].map(property => ({
      property, message: 'Too new for some browsers: copy the list first.',
    }))],
  },
}

/** A phone's clock and time zone may be wrong. `now` gives the service's time, and the platform's dayjs uses the communities' time zone. */
const oneClock = {
  files: ['src/**'],
  ignores: ['**/*.test.ts', 'src/platform/{now,dayjs}.ts', 'src/components/form/calendar.ts'],
  rules: {
    'no-restricted-imports': ['error', { name: 'dayjs', message: 'Import it from @/platform/dayjs.' }],
    'welmo/one-clock': 'error',
  },
}

const ways = ['push', 'redirect', 'relaunch', 'switchTab', 'back', 'openRecord', 'openMyVenues']
const isPayment = ({ property, object }) => property?.name === 'pay' && /Payment$/.test(object.name)

/** These functions wait for the user, who is still on the page then, or they open a page themselves. */
const byUser = ['modal', 'actionSheet', 'agreesToPrice', 'agreesTo', 'hasCommunity', 'scanMachine', ...ways]
const guards = ['isOnTop', 'isInView']

/** Finds functions that run after an answer, such as `load().then(() => push(…))`. */
const isAnswered = ({ callee }) =>
  ['then', 'catch', 'finally'].includes(callee?.property?.name) && !byUser.includes(callee.object.callee?.name)

/** If the user has left the page while a call was running, its answer mustn't open another page. */
const leadsOnFromTop = {
  create(context) {
    const hasWaited = []
    const message = 'The user may have left meanwhile: use useSubmit or useLeave, or ask isOnTop() first.'
    const report = node => context.report({ node, message })
    return {
      ':function': ({ parent }) => void hasWaited.push(isAnswered(parent)),
      ':function:exit': () => void hasWaited.pop(),
      'AwaitExpression:exit': ({ argument }) => {
        if (![...byUser, ...guards].includes(argument.callee?.name)) hasWaited[hasWaited.length - 1] = true
      },
      'CallExpression:exit': (node) => {
        const { callee } = node
        if (isAnswered(node) && node.arguments.some(({ name }) => ways.includes(name))) report(node)
        if (guards.includes(callee.name)) hasWaited[hasWaited.length - 1] = false
        else if (hasWaited.at(-1) && (ways.includes(callee.name) || isPayment(callee))) report(node)
      },
    }
  },
}

/** Whoever uses a loader has to load once at the start. Otherwise the page would wait for ever. */
const loadsFirst = {
  create: context => ({
    'VariableDeclarator[init.callee.name=useLoader] > ObjectPattern > Property[key.name=load]': ({ value, parent }) => {
      const { references } = context.sourceCode.getDeclaredVariables(parent.parent).find(({ name }) => name === value.name)
      if (references.every(({ init, vueUsedInTemplate }) => init || vueUsedInTemplate)) {
        const message = `Nobody calls ${value.name}() first: do it here, or take useRecord for a record, which loads by itself.`
        context.report({ node: value, message })
      }
    },
  }),
}

/** Listeners of these functions run again and again, while an earlier call may still be running. */
const repeaters = ['watch', 'onPageShow', 'onOutdated', 'onPullDownRefresh', 'onAppEvent']
/** A constant value, which may be set at any time. */
const isFixed = ({ type, elements }) => type === 'Literal' || elements?.length === 0

/** A late answer mustn't replace a newer one. */
const takesLatest = {
  create(context) {
    /** Finds the listener's function, written in place or by its name. */
    function findListener(node) {
      const { references } = context.sourceCode.getScope(node)
      const [definition] = references.find(({ identifier }) => identifier === node)?.resolved?.defs ?? []
      return { Variable: definition?.node.init, FunctionName: definition?.node }[definition?.type] ?? node
    }
    const listeners = new Set()
    const open = []
    const found = []
    return {
      'CallExpression'({ callee, arguments: given }) {
        if (repeaters.includes(callee.name)) given.forEach(node => listeners.add(findListener(node)))
      },
      ':function': node => void open.push({ node, hasWaited: isAnswered(node.parent) }),
      ':function:exit': () => void open.pop(),
      'AwaitExpression:exit': () => open.length && (open.at(-1).hasWaited = true),
      // After this check, the answer is known to be the latest one.
      'IfStatement[consequent.type=ReturnStatement]:exit': () => open.length && (open.at(-1).hasWaited = false),
      'AssignmentExpression:exit'(node) {
        const setsValue = node.left.property?.name === 'value' && !isFixed(node.right)
        if (setsValue && open.at(-1)?.hasWaited) found.push([node, ...open.map(({ node }) => node)])
      },
      'Program:exit'() {
        for (const [node, ...within] of found) {
          if (!within.some(own => listeners.has(own))) continue
          context.report({ node, message: 'A newer answer may be here already: take useLoader, or takeLatest.' })
        }
      },
    }
  },
}

/** The style of the code. The author decides where lines break, and if names have quotes. */
const style = stylistic.configs.customize({ semi: false, quotes: 'single', braceStyle: '1tbs' })
const leftToWriters = [
  'list-style', 'multiline-ternary', 'no-mixed-operators', 'max-statements-per-line', 'quote-props', 'operator-linebreak',
]

/** This app's own rules. */
const welmo = {
  rules: {
    walls,
    'lead-on-from-top': leadsOnFromTop,
    'load-first': loadsFirst,
    'take-latest': takesLatest,
    'one-clock': forbid(
      ':matches(NewExpression, CallExpression)[callee.name=Date], MemberExpression[object.name=Date]',
      'The phone\'s own: use now(), dayjs or useToday, and performance.now() for a span within one run.',
    ),
    // Vant's own `required` accepts blanks.
    'required': forbid(
      'ObjectExpression:has(> Property[key.name="required"]):has(> Property[key.name="message"])',
      'Use required(…) of utils/rules.',
    ),
    // Keys and screen readers can't press such an element.
    'press-area': forbid(
      'VElement[name=/^(article|header|img|li|section|span)$/] > VStartTag > '
      + 'VAttribute[directive=true][key.name.name=on][key.argument.name=click][value.type=VExpressionContainer]',
      'Use press-area.',
    ),
  },
}

export default tseslint.config(
  { ignores: ['dist', 'components.d.ts', 'test-results'] },
  ...tseslint.configs.recommended,
  style,
  { rules: Object.fromEntries(leftToWriters.map(rule => [`@stylistic/${rule}`, 'off'])) },
  ...vue.configs['flat/essential'],
  {
    files: ['**/*.vue'],
    languageOptions: { parserOptions: { parser: tseslint.parser } },
    rules: {
      // Names of one word are allowed.
      'vue/multi-word-component-names': 'off',
      'vue/component-name-in-template-casing': ['error', 'kebab-case', { registeredComponentsOnly: false }],
      'vue/block-order': ['error', { order: ['script', 'template', 'style'] }],
      'vue/block-lang': ['error', { script: { lang: 'ts' } }],
      'vue/no-v-html': 'error',
      'vue/no-unused-emit-declarations': 'error',
      'vue/prefer-true-attribute-shorthand': 'error',
      'vue/v-on-event-hyphenation': ['error', 'always'],
      // These types of Vant's field drop unknown signs, and turn "12。5" into 125.
      'vue/no-restricted-static-attribute': ['error', ...['number', 'digit'].map(value => ({
        key: 'type', value, element: 'van-field', message: 'Use number-field, or phone-field.',
      }))],
    },
  },
  { plugins: { welmo }, rules: { 'no-dupe-keys': 'error' } },
  { files: ['src/**'], rules: { 'welmo/press-area': 'error', 'welmo/load-first': 'error' } },
  { files: ['src/**'], ignores: ['src/utils/rules.ts'], rules: { 'welmo/required': 'error' } },
  { files: ['src/*/**'], ignores: ['**/*.test.ts'], rules: { 'welmo/walls': 'error' } },
  { files: ['src/**'], ignores: ['**/*.test.ts'], rules: { 'vue/max-len': ['error', { code: 140 }] } },
  {
    files: ['src/{features,components,composables}/**'],
    ignores: ['**/*.test.ts'],
    rules: { 'welmo/lead-on-from-top': 'error', 'welmo/take-latest': 'error' },
  },
  knownToBrowsers,
  oneClock,
  { rules: {
    '@typescript-eslint/no-unused-expressions': 'off',
    // Other files add to these interfaces.
    '@typescript-eslint/no-empty-object-type': ['error', { allowWithName: '^App' }],
    '@typescript-eslint/no-unused-vars': ['error', { argsIgnorePattern: '^_' }],
  } },
)

// ESLint stays at 10.9 in package.json: later ones bring parts that need Node 22.
import stylistic from '@stylistic/eslint-plugin'
import baseline from 'eslint-plugin-baseline-js'
import vue from 'eslint-plugin-vue'
import { dirname, posix, relative } from 'node:path'
import tseslint from 'typescript-eslint'
import { baselineYear } from './browsers.js'

/**
 * A rule of its own for what isn't written here, in scripts and in templates: of two settings of one rule, such as
 * `no-restricted-syntax`, only the later one would hold.
 */
const forbid = (selector, message) => ({
  create(context) {
    const found = { [selector]: node => context.report({ node, message }) }
    return context.sourceCode.parserServices.defineTemplateBodyVisitor?.(found, found) ?? found
  },
})

/** From the ground up: a room uses only those before it, and tells the others something as an event. */
const rooms = ['platform', 'utils', 'api', 'store', 'services', 'composables', 'components', 'features']

/** They show something of every feature, and none shows something of them. */
const halls = ['home', 'orders']

/** A feature that shows something of others: the assistant books a hall, and shows an order that it has made. */
const doors = {
  assistant: ['serviceOrders', 'venues'],
}

/** Why a file mustn't use another one, if so: it is the places that count, not how the import is written. */
function wallBetween(own, other, isType) {
  const [, room, feature] = own.split(/[/.]/)
  const [place, otherRoom, otherFeature] = other.split(/[/.]/)
  if (['sandbox', 'test', 'e2e'].includes(place)) return 'The app is built without this.'
  if (room === 'features') {
    const isOpen = halls.includes(feature) ? !halls.includes(otherFeature) : [feature, ...doors[feature] ?? []].includes(otherFeature)
    return otherRoom !== 'features' || otherFeature === feature || isOpen ? undefined
      : 'Features don\'t know each other: move what both need down, to services/, components/ or api/. If one must show the other, name the door in eslint.config.js.'
  }
  const isBelow = place !== 'src' || otherRoom === 'envConfig' || (rooms.includes(otherRoom) && rooms.indexOf(otherRoom) <= rooms.indexOf(room))
  return isType || isBelow ? undefined
    : `${room}/ lies below: say it as an event (appEvents), or move what both need down.`
}

const walls = {
  create(context) {
    const own = relative(import.meta.dirname, context.filename).replaceAll('\\', '/')
    /** From a file of a feature, as many folders up as may be written with dots. */
    const near = /^src\/features\/[^/]+\/./.test(own) ? Math.min(own.split('/').length - 4, 1) : Infinity
    function check(node, source, isType) {
      const name = source?.value
      if (!/^(@\/|\.)/.test(name)) return
      const message = wallBetween(own, name.startsWith('@/') ? `src/${name.slice(2)}` : posix.join(dirname(own), name), isType)
      if (message) context.report({ node, message })
      // The sandbox, which doesn't know the short names, reads those with an ending too.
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

/** What a user's browser may lack; the servers and scripts run in Node. */
const knownToBrowsers = {
  files: ['src/**'],
  ignores: ['**/*.test.ts'],
  plugins: { 'baseline-js': baseline },
  rules: {
    'baseline-js/use-baseline': ['error', {
      available: baselineYear,
      includeWebApis: { preset: 'auto' },
      includeJsBuiltins: { preset: 'auto' },
      // Asked for before they are used, or in all browsers but for a detail ("window").
      ignoreFeatures: ['share', 'user-activation', 'vibration', 'window'],
    }],
    // A list's methods are seen only where its type is.
    'no-restricted-properties': ['error', ...['toSorted', 'toReversed', 'toSpliced'].map(property => ({
      property, message: 'Too new for some browsers: copy the list first.',
    }))],
  },
}

/** Phones are wrong, and travel: `now` is the service's time, and dayjs from the platform has dates as the communities do. */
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

/** These wait for the user, who can't have left then, or lead on by themselves. */
const byUser = ['modal', 'actionSheet', 'agreesToPrice', 'agreesTo', 'hasCommunity', 'scanMachine', ...ways]
const guards = ['isOnTop', 'isInView']

/** What runs with an answer: `ask().then(() => push(…))`. */
const isAnswered = ({ callee }) => ['then', 'catch', 'finally'].includes(callee?.property?.name) && !byUser.includes(callee.object.callee?.name)

/** Who has left a page while a server answered isn't pulled back by it. */
const leadsOnFromTop = {
  create(context) {
    const hasWaited = []
    const report = node => context.report({ node, message: 'The user may have left meanwhile: use useSubmit or useLeave, or ask isOnTop() first.' })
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

/** A page would wait for ever for what nobody loads: a button to try again is no beginning. */
const loadsFirst = {
  create: context => ({
    'VariableDeclarator[init.callee.name=useLoader] > ObjectPattern > Property[key.name=load]': ({ value, parent }) => {
      const { references } = context.sourceCode.getDeclaredVariables(parent.parent).find(({ name }) => name === value.name)
      if (references.every(({ init, vueUsedInTemplate }) => init || vueUsedInTemplate)) {
        context.report({ node: value, message: `Nobody calls ${value.name}() first: do it here, or take useRecord for a record, which loads by itself.` })
      }
    },
  }),
}

/** Their listeners run again and again, while what they have asked for before may still be on its way. */
const repeaters = ['watch', 'onPageShow', 'onOutdated', 'onPullDownRefresh', 'onAppEvent']
/** What is the same whenever it comes. */
const isFixed = ({ type, elements }) => type === 'Literal' || elements?.length === 0

/** A late answer would take the place of a newer one. */
const takesLatest = {
  create(context) {
    /** A listener is written there, or has a name. */
    function find(node) {
      const { references } = context.sourceCode.getScope(node)
      const [definition] = references.find(({ identifier }) => identifier === node)?.resolved?.defs ?? []
      return { Variable: definition?.node.init, FunctionName: definition?.node }[definition?.type] ?? node
    }
    const listeners = new Set()
    const open = []
    const found = []
    return {
      'CallExpression': ({ callee, arguments: given }) => repeaters.includes(callee.name) && given.forEach(node => listeners.add(find(node))),
      ':function': node => void open.push({ node, hasWaited: isAnswered(node.parent) }),
      ':function:exit': () => void open.pop(),
      'AwaitExpression:exit': () => open.length && (open.at(-1).hasWaited = true),
      // By then it has been asked whether the answer is still wanted.
      'IfStatement[consequent.type=ReturnStatement]:exit': () => open.length && (open.at(-1).hasWaited = false),
      'AssignmentExpression:exit'(node) {
        if (node.left.property?.name === 'value' && !isFixed(node.right) && open.at(-1)?.hasWaited) found.push([node, ...open.map(({ node }) => node)])
      },
      'Program:exit'() {
        for (const [node, ...within] of found) {
          if (within.some(own => listeners.has(own))) context.report({ node, message: 'A newer answer may be here already: take useLoader, or takeLatest.' })
        }
      },
    }
  },
}

/** How code is written. Where a line breaks, and whether a name needs quotes, its reader decides. */
const style = stylistic.configs.customize({ semi: false, quotes: 'single', braceStyle: '1tbs' })
const leftToWriters = ['list-style', 'multiline-ternary', 'no-mixed-operators', 'max-statements-per-line', 'quote-props', 'operator-linebreak']

/** The rules that only this app has. */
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
    // Blanks would pass as an answer.
    'required': forbid(
      'ObjectExpression:has(> Property[key.name="required"]):has(> Property[key.name="message"])',
      'Use required(…) of utils/rules.',
    ),
    // Who uses keys or listens gets nowhere by these.
    'press-area': forbid(
      'VElement[name=/^(article|header|img|li|section|span)$/] > VStartTag > VAttribute[directive=true][key.name.name=on][key.argument.name=click][value.type=VExpressionContainer]',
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
      // A screen has the name of its route.
      'vue/multi-word-component-names': 'off',
      'vue/component-name-in-template-casing': ['error', 'kebab-case', { registeredComponentsOnly: false }],
      'vue/block-order': ['error', { order: ['script', 'template', 'style'] }],
      'vue/block-lang': ['error', { script: { lang: 'ts' } }],
      'vue/no-v-html': 'error',
      'vue/no-unused-emit-declarations': 'error',
      'vue/prefer-true-attribute-shorthand': 'error',
      'vue/v-on-event-hyphenation': ['error', 'always'],
      // These drop what they don't know, and make 125 of "12。5".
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
  { files: ['src/{features,components,composables}/**'], ignores: ['**/*.test.ts'], rules: { 'welmo/lead-on-from-top': 'error', 'welmo/take-latest': 'error' } },
  knownToBrowsers,
  oneClock,
  { rules: {
    '@typescript-eslint/no-unused-expressions': 'off',
    // Others add to these.
    '@typescript-eslint/no-empty-object-type': ['error', { allowWithName: '^App' }],
    '@typescript-eslint/no-unused-vars': ['error', { argsIgnorePattern: '^_' }],
  } },
)

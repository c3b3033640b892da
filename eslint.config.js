// We use ESLint 10.9, since later versions need Node 22. Don't update it in package.json.
import stylistic from '@stylistic/eslint-plugin'
import baseline from 'eslint-plugin-baseline-js'
import vue from 'eslint-plugin-vue'
import { dirname, posix, relative } from 'node:path'
import tseslint from 'typescript-eslint'
import { baselineYear } from './browsers.js'

/** A file can have only one setting of `no-restricted-syntax`, so each check is a rule of its own. */
const forbid = (selector, message) => ({
  create(context) {
    const found = { [selector]: node => context.report({ node, message }) }
    return context.sourceCode.parserServices.defineTemplateBodyVisitor?.(found, found) ?? found
  },
})

/** The folders of src/, from the lowest to the highest. From a higher folder, code may import only types. */
const layers = ['platform', 'utils', 'api', 'store', 'services', 'composables', 'components', 'features']

/** These features show parts of all other features. No other feature may import them. */
const hubs = ['home', 'orders']

const mayImport = {
  assistant: ['serviceOrders', 'venues'],
}

const takeMoney = ['points', 'serviceOrders', 'servicePoint', 'venues', 'washCar']
const sendingParts = ['sendOnce', 'lostRecord', 'sendChange', 'awaitArrival']

/** `isType` means that only types are imported. */
function findImportError(importer, imported, isType) {
  const [, layer, feature] = importer.split(/[/.]/)
  const [place, otherLayer, otherFeature] = imported.split(/[/.]/)
  if (['sandbox', 'test', 'e2e'].includes(place)) return 'The app is built without this.'
  if (layer === 'features' && !isType && otherLayer === 'services' && sendingParts.includes(otherFeature) && !takeMoney.includes(feature)) {
    return 'Use useSend, useSubmit or useRemoval: they look for a lost answer too.'
  }
  if (layer === 'features') {
    const isOpen = hubs.includes(feature) ? !hubs.includes(otherFeature) : [feature, ...mayImport[feature] ?? []].includes(otherFeature)
    return otherLayer !== 'features' || otherFeature === feature || isOpen ? undefined
      : 'Features don\'t know each other: move what both need down, to services/, components/ or api/. '
        + 'If one must show the other, add it to mayImport in eslint.config.js.'
  }
  const isBelow = place !== 'src' || otherLayer === 'envConfig'
    || (layers.includes(otherLayer) && layers.indexOf(otherLayer) <= layers.indexOf(layer))
  return isType || isBelow ? undefined
    : `${layer}/ lies below: say it as an event (appEvents), or move what both need down.`
}

const importLimits = {
  create(context) {
    const importer = relative(import.meta.dirname, context.filename).replaceAll('\\', '/')
    const maxDepth = /^src\/features\/[^/]+\/./.test(importer) ? Math.min(importer.split('/').length - 4, 1) : Infinity
    function check(node, source, isType) {
      const name = source?.value
      if (!/^([@~]\/|\.)/.test(name)) return
      const imported = name.startsWith('.') ? posix.join(dirname(importer), name) : name.replace('@/', 'src/').replace('~/', '')
      const message = findImportError(importer, imported, isType)
      if (message) context.report({ node, message })
      // Imports that end with ".ts" may have more "../", because the sandbox uses these files and doesn't know "@/".
      else if (name.split('../').length - 1 > maxDepth && !name.endsWith('.ts')) {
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

const knownToBrowsers = {
  files: ['src/**'],
  ignores: ['**/*.test.ts'],
  plugins: { 'baseline-js': baseline },
  rules: {
    'baseline-js/use-baseline': ['error', {
      available: baselineYear,
      includeWebApis: { preset: 'auto' },
      includeJsBuiltins: { preset: 'auto' },
      ignoreFeatures: ['share', 'user-activation', 'vibration', 'window'],
    }],
    // The rule above doesn't find methods of lists, since it doesn't know the type of a value.
    'no-restricted-properties': ['error', ...['toSorted', 'toReversed', 'toSpliced'].map(property => ({
      property, message: 'Too new for some browsers: copy the list first.',
    }))],
  },
}

/** The phone's own clock and time zone may be wrong, so the app uses `now` and the platform's dayjs. */
const oneClock = {
  files: ['src/**'],
  ignores: ['**/*.test.ts', 'src/platform/{now,dayjs}.ts', 'src/components/form/calendar.ts'],
  rules: {
    'no-restricted-imports': ['error', { name: 'dayjs', message: 'Import it from @/platform/dayjs.' }],
    'welmo/one-clock': 'error',
  },
}

const navigationCalls = ['push', 'redirect', 'relaunch', 'switchTab', 'back', 'openRecord', 'openMyVenues']

/** These open something above the page. */
const dialogCalls = ['choosePlace', 'copyText', 'dial', 'openFileInBrowser', 'openInBrowser', 'openLink', 'openPlace', 'previewImages', 'scanCode']

const staysOnPage = ['modal', 'actionSheet', 'confirmPriceChange', 'agreesTo', 'ensureCommunity', 'scanMachine', ...navigationCalls]
const pageChecks = ['isOnTop', 'isInView']

/** Returns whether the call is like `load().then(() => push(…))`, where the inner function runs after an answer. */
const isAnswered = ({ callee }) =>
  ['then', 'catch', 'finally'].includes(callee?.property?.name) && !staysOnPage.includes(callee.object.callee?.name)

/** Forbids opening a page or a dialog after waiting for a call, since the user may have left the page meanwhile. */
const noLateNavigation = {
  create(context) {
    /** For each function around the current code, from the outermost to the innermost: whether it has waited for a call. */
    const hasWaited = []
    const message = 'The user may have left meanwhile: use useSubmit or useLeave, or ask isOnTop() first.'
    const report = node => context.report({ node, message })
    return {
      ':function': ({ parent }) => void hasWaited.push(isAnswered(parent)),
      ':function:exit': () => void hasWaited.pop(),
      'AwaitExpression:exit': ({ argument }) => {
        if (![...staysOnPage, ...pageChecks].includes(argument.callee?.name)) hasWaited[hasWaited.length - 1] = true
      },
      'CallExpression:exit': (node) => {
        const { callee } = node
        if (isAnswered(node) && node.arguments.some(({ name }) => navigationCalls.includes(name))) report(node)
        if (pageChecks.includes(callee.name)) hasWaited[hasWaited.length - 1] = false
        else if (hasWaited.at(-1) && [...navigationCalls, ...dialogCalls].includes(callee.name)) report(node)
        else if (hasWaited.at(-1) && callee.name === 'pageDialogs' && !node.arguments.length) {
          context.report({ node, message: 'Another page may be on top by now: call this before the first await.' })
        }
      },
    }
  },
}

/** These functions may run their listener a second time while the first run is waiting for an answer. */
const repeaters = ['watch', 'onPageShow', 'onOutdated', 'onPullDownRefresh', 'onAppEvent']
const isFixed = ({ type, elements }) => type === 'Literal' || elements?.length === 0

/** Forbids setting a value from a call's answer, if a newer answer may have arrived already. */
const takesLatest = {
  create(context) {
    function findListener(node) {
      const { references } = context.sourceCode.getScope(node)
      const [definition] = references.find(({ identifier }) => identifier === node)?.resolved?.defs ?? []
      return { Variable: definition?.node.init, FunctionName: definition?.node }[definition?.type] ?? node
    }
    const listeners = new Set()
    const functions = []
    const found = []
    return {
      'CallExpression'({ callee, arguments: given }) {
        if (repeaters.includes(callee.name)) given.forEach(node => listeners.add(findListener(node)))
      },
      ':function': node => void functions.push({ node, hasWaited: isAnswered(node.parent) }),
      ':function:exit': () => void functions.pop(),
      'AwaitExpression:exit': () => functions.length && (functions.at(-1).hasWaited = true),
      // We assume that an `if` with only a `return` checks whether the answer is the latest one.
      'IfStatement[consequent.type=ReturnStatement]:exit': () => functions.length && (functions.at(-1).hasWaited = false),
      'AssignmentExpression:exit'(node) {
        const setsValue = node.left.property?.name === 'value' && !isFixed(node.right)
        if (setsValue && functions.at(-1)?.hasWaited) found.push([node, ...functions.map(({ node }) => node)])
      },
      'Program:exit'() {
        for (const [node, ...within] of found) {
          if (!within.some(around => listeners.has(around))) continue
          context.report({ node, message: 'A newer answer may be here already: take useLoader, or takeLatest.' })
        }
      },
    }
  },
}

const style = stylistic.configs.customize({ semi: false, quotes: 'single', braceStyle: '1tbs' })
const leftToWriters = [
  'list-style', 'multiline-ternary', 'no-mixed-operators', 'max-statements-per-line', 'quote-props', 'operator-linebreak',
]

const welmo = {
  rules: {
    'import-limits': importLimits,
    'no-late-navigation': noLateNavigation,
    'take-latest': takesLatest,
    'one-clock': forbid(
      ':matches(NewExpression, CallExpression)[callee.name=Date], MemberExpression[object.name=Date]',
      'The phone\'s own: use now(), dayjs or useToday, and performance.now() for a span within one run.',
    ),
    // `??=` and `||=` read the value before they wait for the answer.
    'late-default': forbid(
      'AssignmentExpression[operator=/^(\\?\\?|\\|\\|)=$/][left.property.name="value"]:has(AwaitExpression)',
      'The user may have chosen something meanwhile: wait first, then assign.',
    ),
    // Vant's own `required` accepts a text that consists only of spaces.
    'required': forbid(
      'ObjectExpression:has(> Property[key.name="required"]):has(> Property[key.name="message"])',
      'Use required(…) of utils/rules.',
    ),
    // Users of a keyboard or a screen reader can press a `press-area`, but not these elements.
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
      'vue/multi-word-component-names': 'off',
      'vue/component-name-in-template-casing': ['error', 'kebab-case', { registeredComponentsOnly: false }],
      'vue/block-order': ['error', { order: ['script', 'template', 'style'] }],
      'vue/block-lang': ['error', { script: { lang: 'ts' } }],
      'vue/no-v-html': 'error',
      'vue/no-unused-emit-declarations': 'error',
      'vue/prefer-true-attribute-shorthand': 'error',
      'vue/v-on-event-hyphenation': ['error', 'always'],
      // With these types, Vant's field removes unknown characters, and turns "12。5" into 125.
      'vue/no-restricted-static-attribute': ['error', ...['number', 'digit'].map(value => ({
        key: 'type', value, element: 'van-field', message: 'Use number-field, or phone-field.',
      }))],
    },
  },
  { plugins: { welmo }, rules: { 'no-dupe-keys': 'error' } },
  { files: ['src/**'], rules: { 'welmo/press-area': 'error' } },
  { files: ['src/**'], ignores: ['src/utils/rules.ts'], rules: { 'welmo/required': 'error' } },
  { files: ['src/*/**'], ignores: ['**/*.test.ts'], rules: { 'welmo/import-limits': 'error' } },
  { files: ['src/**'], ignores: ['**/*.test.ts'], rules: { 'vue/max-len': ['error', { code: 140 }] } },
  {
    files: ['src/{features,components,composables}/**'],
    ignores: ['**/*.test.ts'],
    rules: { 'welmo/no-late-navigation': 'error', 'welmo/take-latest': 'error', 'welmo/late-default': 'error' },
  },
  knownToBrowsers,
  oneClock,
  { rules: {
    '@typescript-eslint/no-unused-expressions': 'off',
    // Interfaces whose names begin with "App" may be empty, since other files add fields to them.
    '@typescript-eslint/no-empty-object-type': ['error', { allowWithName: '^App' }],
    '@typescript-eslint/no-unused-vars': ['error', { argsIgnorePattern: '^_' }],
  } },
)

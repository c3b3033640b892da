// ESLint stays at 10.9 in package.json: later ones bring parts that need Node 22.
import stylistic from '@stylistic/eslint-plugin'
import baseline from 'eslint-plugin-baseline-js'
import vue from 'eslint-plugin-vue'
import { readdirSync } from 'node:fs'
import tseslint from 'typescript-eslint'
import { baselineYear } from './browsers.js'

/** From the ground up: a room uses only those before it, and tells the others something as an event. */
const rooms = ['platform', 'utils', 'api', 'store', 'services', 'composables', 'components', 'features']
const arrowsPointDown = rooms.slice(0, -1).map((room, index) => ({
  files: [`src/${room}/**/*.{ts,vue}`],
  ignores: ['**/*.test.ts'],
  rules: {
    '@typescript-eslint/no-restricted-imports': ['error', {
      patterns: [{
        regex: `^(@/|(\\.\\./)+)(${rooms.slice(index + 1).join('|')})(/|$)`,
        allowTypeImports: true,
        message: `${room}/ lies below: say it as an event (appEvents), or move what both need down.`,
      }],
    }],
  },
}))

/** They show something of every feature, and none shows something of them. */
const halls = ['home', 'orders']

/** A feature that shows something of others: the assistant books a hall, and shows an order that it has made. */
const doors = {
  assistant: ['serviceOrders', 'venues'],
}
const apart = (files, feature, farAway) => ({
  files,
  ignores: ['**/*.test.ts'],
  rules: {
    '@typescript-eslint/no-restricted-imports': ['error', {
      patterns: [{
        regex: halls.includes(feature)
          ? `^@/features/(${halls.filter(hall => hall !== feature).join('|')})/`
          : `^@/features/(?!(${[feature, ...doors[feature] ?? []].join('|')})/)`,
        message: 'Features don\'t know each other: move what both need down, to services/, components/ or api/. If one must show the other, name the door in eslint.config.js.',
      }, {
        regex: farAway,
        message: 'Further away than the next folder of the feature: write it with @/.',
      }],
    }],
  },
})
const featuresApart = readdirSync('src/features').flatMap(feature => [
  // The sandbox, which doesn't know the short names, reads those with an ending too.
  apart([`src/features/${feature}/*/**/*.{ts,vue}`], feature, '^\\.\\./\\.\\./.*(?<!\\.ts)$'),
  apart([`src/features/${feature}/*.ts`], feature, '^\\.\\./.*(?<!\\.ts)$'),
])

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
const askNoPhone = 'The phone\'s own: use now(), dayjs or useToday, and performance.now() for a span within one run.'
const oneClock = {
  files: ['src/**'],
  ignores: ['**/*.test.ts', 'src/platform/{now,dayjs}.ts', 'src/components/form/calendar.ts'],
  rules: {
    'no-restricted-imports': ['error', { name: 'dayjs', message: 'Import it from @/platform/dayjs.' }],
    'no-restricted-syntax': ['error', { selector: ':matches(NewExpression, CallExpression)[callee.name=Date], MemberExpression[object.name=Date]', message: askNoPhone }],
    'vue/no-restricted-syntax': ['error', { selector: 'VElement NewExpression[callee.name=Date], VElement MemberExpression[object.name=Date]', message: askNoPhone }],
  },
}

const ways = ['push', 'redirect', 'relaunch', 'switchTab', 'back', 'openRecord', 'openMyVenues']
const isPayment = ({ property, object }) => property?.name === 'pay' && /Payment$/.test(object.name)

/** These wait for the user, who can't have left then, or lead on by themselves. */
const byUser = ['modal', 'actionSheet', 'agreesToPrice', 'agreesTo', 'hasCommunity', 'scanMachine', ...ways]
const guards = ['isOnTop', 'isInView']

/** Who has left a page while a server answered isn't pulled back by it. */
const leadsOnFromTop = {
  create(context) {
    const hasWaited = []
    return {
      ':function': () => void hasWaited.push(false),
      ':function:exit': () => void hasWaited.pop(),
      'AwaitExpression:exit': ({ argument }) => {
        if (![...byUser, ...guards].includes(argument.callee?.name)) hasWaited[hasWaited.length - 1] = true
      },
      'CallExpression:exit': (node) => {
        const { callee } = node
        if (guards.includes(callee.name)) hasWaited[hasWaited.length - 1] = false
        else if (hasWaited.at(-1) && (ways.includes(callee.name) || isPayment(callee))) {
          context.report({ node, message: 'The user may have left meanwhile: use useSubmit or useLeave, or ask isOnTop() first.' })
        }
      },
    }
  },
}
const leadingOn = {
  files: ['src/{features,components,composables}/**'],
  ignores: ['**/*.test.ts'],
  plugins: { pages: { rules: { 'lead-on-from-top': leadsOnFromTop } } },
  rules: { 'pages/lead-on-from-top': 'error' },
}

/** How code is written. Where a line breaks, and whether a name needs quotes, its reader decides. */
const style = stylistic.configs.customize({ semi: false, quotes: 'single', braceStyle: '1tbs' })
const leftToWriters = ['list-style', 'multiline-ternary', 'no-mixed-operators', 'max-statements-per-line', 'quote-props', 'operator-linebreak']

/** Blanks would pass as an answer. */
const asksForMore = ['error', {
  selector: 'ObjectExpression:has(> Property[key.name="required"]):has(> Property[key.name="message"])',
  message: 'Use required(…) of utils/rules.',
}]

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
      'vue/no-restricted-syntax': asksForMore,
      'vue/no-unused-emit-declarations': 'error',
      'vue/prefer-true-attribute-shorthand': 'error',
      'vue/v-on-event-hyphenation': ['error', 'always'],
      // Who uses keys or listens gets nowhere by these.
      'vue/no-restricted-syntax': ['error', {
        selector: 'VElement[name=/^(article|header|img|li|section|span)$/] > VStartTag > VAttribute[directive=true][key.name.name=on][key.argument.name=click][value.type=VExpressionContainer]',
        message: 'Use press-area.',
      }],
      // These drop what they don't know, and make 125 of "12。5".
      'vue/no-restricted-static-attribute': ['error', ...['number', 'digit'].map(value => ({
        key: 'type', value, element: 'van-field', message: 'Use number-field, or phone-field.',
      }))],
    },
  },
  { files: ['src/**'], ignores: ['src/utils/rules.ts'], rules: { 'no-restricted-syntax': asksForMore } },
  ...arrowsPointDown,
  ...featuresApart,
  knownToBrowsers,
  leadingOn,
  oneClock,
  { files: ['src/**'], ignores: ['**/*.test.ts'], rules: { 'vue/max-len': ['error', { code: 140 }] } },
  { rules: { '@typescript-eslint/no-unused-expressions': 'off', '@typescript-eslint/no-unused-vars': ['error', { argsIgnorePattern: '^_' }] } },
)

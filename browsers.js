import { getCompatibleVersions } from 'baseline-browser-mapping'

/** The app runs in all browsers since the end of this year: the build writes code for them, the linter knows their APIs. */
export const baselineYear = 2022

const names = { chrome: 'chrome', edge: 'edge', firefox: 'firefox', safari: 'safari', safari_ios: 'ios' }

export const browsers = getCompatibleVersions({ targetYear: baselineYear })
  .filter(({ browser }) => browser in names)
  .map(({ browser, version }) => names[browser] + version)

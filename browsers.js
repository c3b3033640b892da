import { getCompatibleVersions } from 'baseline-browser-mapping'

/** The year of the oldest browsers in which the app must run. */
export const baselineYear = 2022

const buildNames = { chrome: 'chrome', edge: 'edge', firefox: 'firefox', safari: 'safari', safari_ios: 'ios' }

export const browsers = getCompatibleVersions({ targetYear: baselineYear })
  .filter(({ browser }) => browser in buildNames)
  .map(({ browser, version }) => buildNames[browser] + version)

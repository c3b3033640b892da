import { build } from 'vite'

/** Builds the app for the browser tests. This build simulates the parts of a phone that a browser lacks. */
export default () => build({ mode: 'sandbox', logLevel: 'error' })

import { build } from 'vite'

/** Builds the app for the browser tests, with the simulated services of a phone. */
export default () => build({ mode: 'sandbox', logLevel: 'error' })

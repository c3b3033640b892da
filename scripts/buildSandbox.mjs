import { build } from 'vite'

/** Builds the app for the browser tests, with simulations of the parts of a phone that a browser lacks. */
export default () => build({ mode: 'sandbox', logLevel: 'error' })

import { build } from 'vite'

/** The browser tests walk through the built app, with the phone's services that the sandbox stands for. */
export default () => build({ mode: 'sandbox', logLevel: 'error' })

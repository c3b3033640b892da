import { build } from 'vite'

export default () => build({ mode: 'sandbox', logLevel: 'error' })

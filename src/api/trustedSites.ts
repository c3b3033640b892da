import { request } from './request'

/** The pages from outside that may use the phone through the app. */
interface TrustedOrigins {
  trustedOrigins?: string[]
  version: number
}

export const getBridgeConfig = () => request<TrustedOrigins | undefined>({
  url: '/app/webview-bridge/config', headers: { isToken: false }, quiet: true,
})

import { request } from './request'

/** The outside sites that may use functions of the phone through the app. */
interface TrustedOrigins {
  trustedOrigins?: string[]
  version: number
}

export const getBridgeConfig = () => request<TrustedOrigins | undefined>({
  url: '/app/webview-bridge/config', headers: { isToken: false }, quiet: true,
})

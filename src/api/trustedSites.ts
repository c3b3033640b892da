import { request } from './request'

/** The outside sites that may use functions of the phone, such as the camera, while the app shows them. */
interface TrustedOrigins {
  trustedOrigins?: string[]
  version: number
}

export const getBridgeConfig = () => request<TrustedOrigins | undefined>({
  url: '/app/webview-bridge/config', headers: { isToken: false }, quiet: true,
})

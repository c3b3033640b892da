/** From the balance by `payChannel` 2, online by a channel code. */
export interface PayWay {
  payChannel?: number
  channelCode?: string
}

/** WeChat's login code, of the mini-program, goes into the address. */
export const withLoginCode = (url: string, code?: string) => code ? `${url}?code=${encodeURIComponent(code)}` : url

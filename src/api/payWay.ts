/** `payChannel` 2 pays from the balance, a channel code pays online. */
export interface PayWay {
  payChannel?: number
  channelCode?: string
}

/** Adds the login code of WeChat's mini-program to the address. */
export const withLoginCode = (url: string, code?: string) => code ? `${url}?code=${encodeURIComponent(code)}` : url

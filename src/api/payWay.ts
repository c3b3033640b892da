/** The way to pay. With `payChannel` 2 the user pays from their balance, with a channel code online. */
export interface PayWay {
  payChannel?: number
  channelCode?: string
}

/** Adds the login code of WeChat's mini-program to the address. */
export const withLoginCode = (url: string, code?: string) => code ? `${url}?code=${encodeURIComponent(code)}` : url

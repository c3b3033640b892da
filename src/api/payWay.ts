/** `payChannel` 2 is the user's balance, and `channelCode` names a way to pay online. */
export interface PayWay {
  payChannel?: number
  channelCode?: string
}

/** The code tells the server which WeChat user pays. */
export const withLoginCode = (url: string, code?: string) => code ? `${url}?code=${encodeURIComponent(code)}` : url

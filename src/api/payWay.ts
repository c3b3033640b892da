/** The way to pay. `payChannel` 2 is the user's balance, and `channelCode` names a way to pay online. */
export interface PayWay {
  payChannel?: number
  channelCode?: string
}

/** Adds the code that tells the server which WeChat user pays. Only WeChat's mini-program has one. */
export const withLoginCode = (url: string, code?: string) => code ? `${url}?code=${encodeURIComponent(code)}` : url

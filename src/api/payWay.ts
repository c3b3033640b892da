export const payChannels = { online: 1, balance: 2, points: 3 } as const

export interface PayWay {
  /** One of `payChannels`. */
  payChannel?: number
  /** The name of the way to pay online. */
  channelCode?: string
}

/** The code tells the server which WeChat user pays. */
export const withLoginCode = (url: string, code?: string) => code ? `${url}?code=${encodeURIComponent(code)}` : url

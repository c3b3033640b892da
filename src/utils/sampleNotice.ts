/** What a page says whose records are invented, and what its buttons say in place of a success. */
export const sampleNotice = '以下为示例内容，仅供演示，不会产生真实支付'

/** What a page says whose records are invented, and what its buttons say in place of a success. */
export const sampleNotice = '以下为演示内容，不会真的扣款'

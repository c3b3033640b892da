/** What a page says whose records are invented. */
export const sampleNotice = '以下为演示内容'
/** The same where something would be paid; its buttons say so in place of a success. */
export const unpaidNotice = `${sampleNotice}，不会真的扣款`

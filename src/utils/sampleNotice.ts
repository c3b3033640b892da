/**
 * Holds the notice for demo content and a payment variant built from it.
 */
export const sampleNotice = '以下为演示内容'
export const unpaidNotice = `${sampleNotice}，不会真的扣款`

/** The note on pages that show invented records. */
export const sampleNotice = '以下为演示内容'
/** The note on pages that show invented records with amounts to pay. */
export const unpaidNotice = `${sampleNotice}，不会真的扣款`

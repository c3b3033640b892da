/** The note on pages that show invented records. */
export const sampleNotice = '以下为演示内容'
/** The note on such pages if they show amounts to pay. Some show it all the time, and some when the user taps the button to pay. */
export const unpaidNotice = `${sampleNotice}，不会真的扣款`

/** For a Vant control that only shows the state of its row. Screen readers and keys use the row, which has the control's role. */
export const shownState = { 'inert': true, 'aria-hidden': true }

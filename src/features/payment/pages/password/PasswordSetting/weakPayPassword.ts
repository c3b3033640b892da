/**
 * Gives the reason if a password is a run such as '345678' or '876543', or one digit repeated.
 */
export function checkWeakPayPassword(password: string) {
  if (['0123456789', '9876543210'].some(run => run.includes(password))) return '不可使用连续数字'
  if (new Set(password).size === 1) return '不可使用重复数字'
}

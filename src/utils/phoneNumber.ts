/** A mainland mobile number. */
export const mobilePattern = /^1[3-9]\d{9}$/
export const isMobilePhone = (text: string) => mobilePattern.test(text)

/** Hides the middle of the phone number that a text holds. */
export const maskPhone = (text?: string) => (text ?? '').replace(/(\d{3})\d{4}(\d{4})/, '$1****$2')

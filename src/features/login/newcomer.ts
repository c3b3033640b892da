import { ref } from 'vue'

/** The phone number and the consent to the agreements from the login page. The registration page starts with them. */
export const newcomer = { phone: ref(''), agreed: ref(false) }

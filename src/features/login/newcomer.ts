import { ref } from 'vue'

/** The registration page starts with the phone number and the consent from the login page. */
export const newcomer = { phone: ref(''), agreed: ref(false) }

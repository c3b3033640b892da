import { ref } from 'vue'

/** The phone number and the consent that the user has given on the login page. The registration page starts with them. */
export const newcomer = { phone: ref(''), agreed: ref(false) }

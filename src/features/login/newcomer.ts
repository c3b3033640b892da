import { ref } from 'vue'

/** The registration page starts with the phone number from the login page. */
export const newcomer = { phone: ref('') }

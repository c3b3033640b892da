import { ref } from 'vue'

/** The phone number and the consent from the login page. The registration page takes them over. */
export const newcomer = { phone: ref(''), agreed: ref(false) }

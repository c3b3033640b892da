import { ref } from 'vue'

/** What somebody has entered to sign in, for who turns out to be new: they register with the same. */
export const newcomer = { phone: ref(''), agreed: ref(false) }

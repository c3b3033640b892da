import { triggerRef, type Ref } from 'vue'
import { keepOverReload } from '@/composables/keepOverReload'
import { pageStack } from '@/platform/pages'
import { isSigningIn, wantedPages } from '@/services/session/wantedPage'
import { newcomer } from './newcomer'

/** While the user reads the code in another app, the phone may end our app. */
export function keepSignIn() {
  const firstPage = pageStack.find(page => isSigningIn(page))
  for (const [name, entry] of Object.entries<Ref<unknown>>({ loginPhone: newcomer.phone, wantedPages })) {
    keepOverReload(name, entry, firstPage)
    triggerRef(entry) // An earlier page may have set the value, so it has to be stored now.
  }
}

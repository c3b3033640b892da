import { createApp } from 'vue'
import App from './App.vue'
import { dismissTopDialog } from './platform/dialogs'
import { addBackHandler, openFirstPage } from './platform/pages'
import { pinia } from './store'
import { installNavigationGuard } from './utils/navigation'
import './styles/global.css'

addBackHandler(dismissTopDialog)
installNavigationGuard()
const app = createApp(App).use(pinia)
// A call to the service that failed has told the user itself, and so has a form.
app.config.errorHandler = (error) => {
  if (error instanceof Error) console.error(error)
}
app.mount('#app')
/** Settles when the first page is open and the rest of the start-up has begun. */
export const ready = openFirstPage().then(async () => (await import('./application')).launch())

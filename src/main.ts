import { createApp } from 'vue'
import App from './App.vue'
import { dismissTopDialog } from './platform/dialogs'
import { addBackHandler, openFirstPage } from './platform/pages'
import { pinia } from './store'
import './styles/global.css'

addBackHandler(dismissTopDialog)
createApp(App).use(pinia).mount('#app')
/** Settles when the first page is open. */
export const ready = openFirstPage()

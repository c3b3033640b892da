/// <reference types="vite/client" />
/// <reference types="unplugin-icons/types/vue" />

declare module '@vant/touch-emulator'

/** True in the built app, false on the development server. */
declare const __BUILT__: boolean

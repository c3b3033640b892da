/// <reference types="vite/client" />
/// <reference types="unplugin-icons/types/vue" />

declare module '@vant/touch-emulator'

/** Whether the app comes from its built files, not from those that somebody works on. */
declare const __BUILT__: boolean

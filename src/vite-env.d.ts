/// <reference types="vite/client" />
/// <reference types="unplugin-icons/types/vue" />

declare module '@vant/touch-emulator'

declare const __BUILT__: boolean

/**
 * The bundle has no types here of its own, so it borrows the plain module's.
 */
declare module 'libheif-js/libheif-wasm/libheif-bundle.mjs' {
  export { default } from 'libheif-js/libheif-wasm/libheif'
}

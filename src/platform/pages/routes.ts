/** The routes of the app. `start.ts` passes them in, since the platform doesn't import features. */
import type { Component } from 'vue'

/** How a page shows. */
interface PageSettings {
  title: string
  /** The props of its screen, where several pages share one. */
  props?: Record<string, string>
  /** The screen draws its own navigation bar; otherwise the page shows the title over it. */
  ownBar?: boolean
  pullDown?: boolean
  /** The distance from the end, in px, at which the bottom counts as reached. */
  reachBottom?: number
  /** The page itself doesn't scroll. */
  fixed?: boolean
  /** A black bar with a white title. */
  dark?: boolean
  transparent?: boolean
  /**
   * The page trusts values in its address, such as an amount. So it only opens from the app itself, from another app that sends the
   * user here, or from a trusted site, but never from a link.
   */
  toldBy?: 'app' | 'otherApp' | 'trustedSite'
}

/** The pages of a feature by their addresses, each with its screen's file below the feature's `pages/`. */
export type Pages = Record<string, PageSettings & { screen: string }>

export interface Route extends PageSettings {
  path: string
  tab?: boolean
  /** The screen's file. */
  file: string
}

export interface Tab {
  path: string
  text: string
  icon: 'home' | 'video' | 'order' | 'mine'
}

/** The types of all addresses. The app's `routes.ts` fills this in. */
export interface AppPages {}

export type PagePath = { [Feature in keyof AppPages]: `/${keyof AppPages[Feature] & string}` }[keyof AppPages]

type NoPage<Path extends string> = `There is no page at "${Path}": name it in its feature's routes.ts`
/** The compiler checks addresses that are written in the code. Others are checked when they open. */
export type PageAddress<Text extends string> = string extends Text ? Text
  : Text extends `${infer Path}?${string}` ? Path extends PageAddress<Path> ? Text : PageAddress<Path>
  : [Extract<PagePath, Text>] extends [never] ? NoPage<Text> : Text

interface PageTable {
  /** The routes by their paths, also by earlier ones. */
  routes: ReadonlyMap<string, Route>
  tabBar: readonly Tab[]
  /** Loads the code of a screen by its file. */
  importScreen: (file: string) => Promise<Component>
}
let table: PageTable

export const setPages = (pages: PageTable) => void (table = pages)
export const findRoute = (path: string) => table.routes.get(path)
export const tabs = () => table.tabBar
export const importScreen = (file: string) => table.importScreen(file)

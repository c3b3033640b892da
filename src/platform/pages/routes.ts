/** The pages that there are: `start.ts` hands them over, and nobody down here knows them. */
import type { Component } from 'vue'

/** How a page shows. */
interface PageSettings {
  title: string
  /** The props of its screen, where several pages share one. */
  props?: Record<string, string>
  /** The screen draws its own navigation bar; otherwise the page shows the title over it. */
  ownBar?: boolean
  pullDown?: boolean
  /** How near the end, in px, the bottom counts as reached. */
  reachBottom?: number
  /** The page itself doesn't scroll. */
  fixed?: boolean
  /** A black bar with a white title. */
  dark?: boolean
  transparent?: boolean
  /**
   * It needs what only the app itself can tell, such as a sum, or another app that hands somebody over, or a site that the service
   * trusts. So no link opens it: links only say what to show.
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

/** The pages of each feature, for the compiler: `routes.ts` of the app names them. */
export interface AppPages {}

export type PagePath = { [Feature in keyof AppPages]: `/${keyof AppPages[Feature] & string}` }[keyof AppPages]

type NoPage<Path extends string> = `There is no page at "${Path}": name it in its feature's routes.ts`
/** An address written in the code must name a page; one that comes from elsewhere is found out when it opens. */
export type PageAddress<Text extends string> = string extends Text ? Text
  : Text extends `${infer Path}?${string}` ? Path extends PageAddress<Path> ? Text : PageAddress<Path>
  : [Extract<PagePath, Text>] extends [never] ? NoPage<Text> : Text

interface PageTable {
  /** By their paths, former ones too. */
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

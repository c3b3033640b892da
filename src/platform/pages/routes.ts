/** `start.ts` sets the routes, because this folder must not import features. */
import type { Component } from 'vue'

interface PageSettings {
  title: string
  props?: Record<string, string>
  customNavBar?: boolean
  pullDown?: boolean
  /** The page counts as scrolled to its end when this many px are left. */
  bottomDistance?: number
  noScroll?: boolean
  darkNavBar?: boolean
  transparent?: boolean
  /** Only this sender may open the page, because the page trusts values in its address, such as an amount. */
  onlyFrom?: 'app' | 'otherApp' | 'trustedSite'
  /** Links may set this field here, because it only selects a tab. On other pages, a link can't set it. */
  tabField?: string
  /** The server counts each opening of this page, so the app opens it only right after the user's tap. */
  countsVisit?: boolean
}

/** `screen` is a file in the feature's folder `pages/`. */
export type FeatureRoutes = Record<string, PageSettings & { screen: string }>

export interface Route extends PageSettings {
  path: string
  tab?: boolean
  file: string
}

export interface Tab {
  path: string
  text: string
  icon: 'home' | 'video' | 'order' | 'mine'
}

/** The app's `routes.ts` fills in the types of all addresses. */
export interface AppPages {}

export type PagePath = { [Feature in keyof AppPages]: `/${keyof AppPages[Feature] & string}` }[keyof AppPages]

type NoPage<Path extends string> = `There is no page at "${Path}": name it in its feature's routes.ts`
export type PageAddress<Text extends string> = string extends Text ? Text
  : Text extends `${infer Path}?${string}` ? Path extends PageAddress<Path> ? Text : PageAddress<Path>
  : [Extract<PagePath, Text>] extends [never] ? NoPage<Text> : Text

interface PageTable {
  routes: ReadonlyMap<string, Route>
  tabBar: readonly Tab[]
  importScreen: (file: string) => Promise<Component>
}
let table: PageTable

export const setRoutes = (pages: PageTable) => void (table = pages)
export const findRoute = (path: string) => table.routes.get(path)
export const tabs = () => table.tabBar
export const importScreen = (file: string) => table.importScreen(file)

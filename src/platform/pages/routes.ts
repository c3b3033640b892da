/** Holds the routes of the app. `start.ts` sets them, since this folder doesn't import features. */
import type { Component } from 'vue'

/** How a page shows. */
interface PageSettings {
  title: string
  /** The props of the screen. They are needed if several pages share one screen. */
  props?: Record<string, string>
  /** The screen has its own navigation bar. Without this, the page shows a bar with the title. */
  customNavBar?: boolean
  pullDown?: boolean
  /** The page counts as scrolled to its end when this many px are left. */
  bottomDistance?: number
  /** The page itself doesn't scroll. */
  noScroll?: boolean
  /** A black bar with a white title. */
  darkNavBar?: boolean
  transparent?: boolean
  /** Only this sender may open the page, because the page trusts values in its address, such as an amount. Links can't open such a page. */
  onlyFrom?: 'app' | 'otherApp' | 'trustedSite'
}

/** The pages of a feature by their addresses. `screen` is a file in the feature's folder `pages/`. */
export type FeatureRoutes = Record<string, PageSettings & { screen: string }>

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
  /** The routes by their paths. Some routes also have an older path. */
  routes: ReadonlyMap<string, Route>
  tabBar: readonly Tab[]
  /** Loads the code of a screen by its file. */
  importScreen: (file: string) => Promise<Component>
}
let table: PageTable

export const setRoutes = (pages: PageTable) => void (table = pages)
export const findRoute = (path: string) => table.routes.get(path)
export const tabs = () => table.tabBar
export const importScreen = (file: string) => table.importScreen(file)

/**
 * Everything that the hosts around the app have to provide: the native shell on Android and iOS, and the mini-program. The app itself uses
 * the types in this file too.
 *
 * THE SHELL is built with Capacitor and contains the built app.
 * - Settings: `VITE_SERVER` and `VITE_SITE_URL` are required, because the shell's own address leads to no server.
 * - Origins: all servers have to allow `https://localhost` (Android) and `capacitor://localhost` (iOS), with credentials and with
 *   `Date` exposed, as in `deploy/nginx.conf`. The app sends its calls itself, so `CapacitorHttp` stays off.
 * - Links that begin with `wlmapp://` open the app. Alipay uses such a link after a payment: the shell comes to the front, and the open
 *   pages stay.
 * - A link to a page names it behind "#": `wlmapp://#/pagesSub/…?…`, or the same with `VITE_SITE_URL`. If the app is running, the
 *   shell sets `location.hash` to that. Otherwise it loads the start page with it.
 * - A tapped notification starts the app or brings it to the front (`newIntent`). `Push` tells which notification it was.
 * - The plug-in `App` passes the back key on to the app. Without it, that key skips pages that the user hasn't opened by a touch in the
 *   app, such as the page of a notification.
 * - File fields offer the album and the camera, with `capture` only the camera. On Android that needs `CAMERA` in the manifest.
 * - The web view asks the system when the app uses the camera, the microphone (`getUserMedia`) or the position. On Android this needs
 *   `CAMERA`, `RECORD_AUDIO`, `MODIFY_AUDIO_SETTINGS` and `ACCESS_FINE_LOCATION` in the manifest, on iOS the usage descriptions.
 * - While another app or screen covers the app, its document is hidden (`visibilitychange`).
 *
 * All methods return a promise. It rejects with a `message`, and also with a `code` if this file names one. If a plug-in is missing, the
 * app does what a web view can do without it.
 */

interface Listening { remove: () => unknown }
type Listen<Events> = <Name extends keyof Events>(name: Name, listener: (event: Events[Name]) => void) => Listening | Promise<Listening>

export interface ShellPlugins {
  /** Official: `@capacitor/app`. While the app listens to the back key, the system ignores it. `minimizeApp` leaves the app on Android. */
  App: { addListener: Listen<{ backButton: unknown }>, minimizeApp: () => Promise<void> }
  /** Official: `@capacitor/app-launcher`. Settles once the system has taken the link. */
  AppLauncher: { openUrl: (options: { url: string }) => Promise<{ completed: boolean }> }
  /** Official: `@capacitor/screen-orientation`. */
  ScreenOrientation: { lock: (options: { orientation: 'portrait' }) => Promise<void>, unlock: () => Promise<void> }
  /** `@capacitor-community/media`, to save pictures in the album. The code "accessDenied" means that the user has refused. */
  Media: AlbumPlugin
  // `@capacitor-community/bluetooth-le` comes with types of its own.

  // All other plug-ins are written for this shell.
  OutsidePages: WebViewPlugin
  Wechat: WechatPlugin
  /** The payment provider's plug-in. */
  AllinpayCloudPayPlugin: CloudPayPlugin
  /** The same on Android. */
  'AllinpayCloudPayPlugin-AllinpayCloudPayModule': CloudPayPlugin
  Push: PushPlugin
  Position: PositionPlugin
  Permissions: PermissionPlugin
  /** Needed only for app stores that demand it: explains a permission while the system asks for it. */
  PermissionNotice: { start: () => Promise<void>, stop: () => Promise<void> }
  CarrierLogin: CarrierPlugin
  /** iOS only. The app calls `signOut` before `signIn`, so that the phone asks the user again. */
  AppleAccount: { signOut: () => Promise<void>, signIn: () => Promise<{ openId: string }> }
  /**
   * Looks for a newer version in the phone's app store. Code 0 means that there is none. With any other code, the shell shows its own page
   * for the update.
   */
  AppUpdate: { check: () => Promise<{ code: number, message: string }> }
  Shell: {
    addListener: Listen<{
      /** The running app was called up again, by a tapped notification for example. Android only. */
      newIntent: unknown
      /** The user has tapped the middle button of the shell's own tab bar. Most shells have no such bar. */
      tabBarMidButton: unknown
    }>
  }
}

interface AlbumPlugin {
  getAlbums: () => Promise<{ albums: { identifier: string, name: string }[] }>
  createAlbum: (options: { name: string }) => Promise<void>
  /** Settles once the picture is in the album. The path may be a data or a web address; only Android asks for an album. */
  savePhoto: (options: { path: string, albumIdentifier?: string, fileName?: string }) => Promise<unknown>
}

export interface Box { x: number, y: number, width: number, height: number }

/**
 * Web views that show outside pages. Each one lies below the app's own web view, which is transparent at that place. So the app's dialogs,
 * keypads and pages can cover it. Positions are in the app's CSS pixels. A command for a closed web view does nothing.
 * - It loads only web addresses. For any other address, such as `alipays:`, `weixin:` or `tel:`, it sends the event `link`, and the app
 *   opens the address. Payment pages need this. If a site opens a new window, that page loads in the same web view.
 * - Only a `trusted` site may open dialogs (`alert`, `confirm`, `prompt`) and fill the screen. A site gets the microphone only if
 *   `microphone` is true. It never gets the camera or the position: it has to ask the app for them.
 */
export interface WebViewPlugin {
  /** Settles once the web view is open. `script` runs at the start of every document, before the document's own scripts. */
  open: (options: { id: string, url: string, script: string, box: Box, trusted: boolean, microphone: boolean }) => Promise<unknown>
  place: (options: { id: string, box: Box }) => Promise<unknown>
  evaluate: (options: { id: string, script: string }) => Promise<unknown>
  /** Goes back or forward in the web view's own history. */
  step: (options: { id: string, by: number }) => Promise<unknown>
  reload: (options: { id: string }) => Promise<unknown>
  /** Settles once the web view is closed. */
  close: (options: { id: string }) => Promise<unknown>
  /** Closes all web views. The app calls this when it starts, since web views from before a restart may still be open. */
  closeAll: () => Promise<unknown>
  /** Answers the event `touch`. If `isTaken` is true, the web view gets the touch, otherwise the app does. */
  takeTouch: (options: { id: string, isTaken: boolean }) => Promise<unknown>
  addListener: Listen<WebViewEvents>
}

interface WebViewEvents {
  /** The web view now shows another document. */
  arrived: { id: string, url: string }
  /** The number of steps in the site's history before and after the present one. Many sites make steps without loading another document. */
  stepped: { id: string, before: number, behind: number }
  loaded: { id: string }
  title: { id: string, title: string }
  /** The document has called `cvHost.postMessage`, always with a text. Messages from frames inside the document are ignored. */
  message: { id: string, message: string, origin: string }
  /** The document wants to open another app. The document itself stays open. */
  link: { id: string, url: string }
  /** The user has touched the web view at this point. The app answers with `takeTouch`. */
  touch: { id: string, x: number, y: number }
}

export interface WechatShare {
  provider: string
  /** The target in WeChat: "WXSceneSession" is a chat. */
  scene: string
  /** 0 a web page, 1 a text, 2 a picture. */
  type: number
  title: string
  summary: string
  href: string
  /** The address of a picture. For a picture that the app has drawn, this is a data address. */
  imageUrl: string
}

export interface MiniProgramLaunch {
  /** The mini-program's original id. */
  id?: string
  path?: string
  /** 0 is the released version. */
  type: number
}

/** The WeChat app. If the user cancels, the code is -2, or the message contains "cancel". */
export interface WechatPlugin {
  /** Answers at once. */
  isInstalled: () => Promise<{ installed: boolean }>
  /** Settles when the user has shared or gone back. If they stay in WeChat, it never settles. */
  share: (content: WechatShare) => Promise<unknown>
  /** Settles once the mini-program has opened. */
  launchMiniProgram: (target: MiniProgramLaunch) => Promise<unknown>
  /** Settles once the chat has opened. */
  openCustomerServiceChat: (chat: { corpid: string, url: string }) => Promise<unknown>
}

export interface CloudPayAnswer {
  success?: boolean
  retErrmsg?: string
  [field: string]: unknown
}

/** UnionPay's cloud pay. When the user has finished there, it calls `answer` or settles the promise that it has returned. */
export interface CloudPayPlugin {
  pay: (params: Record<string, unknown>, answer: (answer?: CloudPayAnswer | null, refusal?: unknown) => void) => unknown
}

export interface PushPlugin {
  /** Starts the push service. `options` holds the notification channel on Android, and the app's key on iOS. */
  start: (options: object) => Promise<void>
  /** The id is missing until the phone is registered. */
  getRegistrationId: () => Promise<{ id?: string }>
  setBadge: (options: { count: number }) => Promise<void>
  /** Android only: the tapped notification that started the app or called it up, from its intent (`JMessageExtra`). It is sent once. */
  takeLaunchMessage: () => Promise<{ message?: string }>
  /** Reports to the push service that the user has opened this notification. */
  reportOpened: (options: { messageId: string }) => Promise<void>
  /** Runs any other command of the push service. `services/push/pushCommands.ts` lists them. */
  run: (options: { command: string, options?: object }) => Promise<{ answer?: unknown }>
  addListener: Listen<Record<keyof PushEvents, { data: string }>>
}

/**
 * Events of the push service, with the texts as the server sent them. Events that come before the app listens are sent as soon as it does.
 */
export interface PushEvents {
  registered: (id: string) => void
  /** The user has tapped a notification. On iOS this event also comes for the notification that has started the app. */
  tapped: (message: string) => void
  /** A notification has arrived. */
  notified: (message: string) => void
  /** A message has arrived that the phone doesn't show as a notification. */
  message: (message: string) => void
}

export interface Position {
  longitude: number
  latitude: number
  /** In metres. */
  accuracy?: number
  /** Only some phones return an address. */
  address?: string
}

export interface LocateOptions {
  /** In ms. */
  timeout?: number
  highAccuracy?: boolean
  withAddress?: boolean
}

/** Finds the position on phones whose web view can't find it exactly, such as the many phones in China without Google services. */
export interface PositionPlugin {
  /** Whether the phone's location service is on; returns at once. */
  isOn: () => Promise<{ on: boolean }>
  /** Opens the phone's settings for the location service. */
  openSettings: () => Promise<void>
  /** Settles with the position. Rejects after `timeout` ms. */
  locate: (options: LocateOptions & { type: 'gcj02' }) => Promise<Position>
}

/** If the app asks for several permissions, this is the worst answer of them. "never" means that the system won't ask again. */
export type PermissionAnswer = 'granted' | 'denied' | 'never'

export interface PermissionPlugin {
  /** Asks for permissions by Android's names, such as "android.permission.CAMERA". Settles when the user has answered. Android only. */
  ask: (options: { names: string[] }) => Promise<{ answer: PermissionAnswer }>
  /** The app's own page in the phone's settings. */
  openSettings: () => Promise<void>
}

export interface AuthorisationPage {
  fullScreen: boolean
  checkbox: { ticked: boolean, size: number }
  agreements: { title: string, url: string }[]
}

/**
 * One-click login. It rejects with the carriers' codes. 30002 means that the user wants to sign in another way, 30003 that they have closed
 * the page.
 */
export interface CarrierPlugin {
  /** Settles when the phone is ready to log in. */
  preLogin: () => Promise<unknown>
  /** Shows the page and returns the authorisation, which only the server can read. */
  login: (page: AuthorisationPage) => Promise<object>
  close: () => Promise<unknown>
}

/**
 * THE MINI-PROGRAM has two pages. The first one shows the app in a web view. When the app needs something from WeChat, it opens the second
 * one, `bridgePage`, with a `BridgeQuery`. That page asks WeChat, writes the answer into the query behind the "#" of `returnUrl`, and
 * closes. Then the first page loads this address. The app reads the answer from it and stays on its page.
 */
export const bridgePage = '/pagesSub/pay/mpPayBridge'

/** The query of `bridgePage`. Each value is URL-encoded once. */
export interface BridgeQuery {
  /** Asks WeChat for a login code, or for a payment with `payPayload`. */
  action: 'requestCode' | 'requestPayment'
  returnUrl: string
  /** Comes back as `mp_request_id`. */
  requestId: string
  /** The server's parameters for `wx.requestPayment`, as JSON. */
  payPayload?: string
}

/** The answer in the query of `returnUrl`. Empty values are left out. `_mp_ts` is the time, so that no two addresses are the same. */
export interface BridgeAnswer {
  mp_request_id?: string
  /** The login code. */
  mp_code?: string
  mp_pay_status?: 'success' | 'cancel' | 'fail'
  /** The reason why the payment or the login code failed. */
  mp_pay_msg?: string
  _mp_ts: string
}

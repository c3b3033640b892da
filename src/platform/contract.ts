/**
 * Everything that the hosts around the app have to provide: the native shell on Android and iOS, and the mini-program.
 *
 * THE SHELL is built with Capacitor and contains the built app.
 * - Settings: `VITE_SERVER` and `VITE_SITE_URL` are required, because the shell's own address leads to no server.
 * - Origins: all servers have to allow `https://localhost` (Android) and `capacitor://localhost` (iOS), with credentials and with `Date`
 *   exposed, as in `deploy/nginx.conf`. `CapacitorHttp` stays off, because the app sends its calls itself.
 * - The services of other companies, such as `Push`, start only when the app calls their plug-ins, because the user has to agree first.
 * - Links that begin with `wlmapp://` open the app. After a payment, Alipay brings the app to the front with such a link, and the open
 *   pages stay.
 * - A link to a page has the page's address after "#": `wlmapp://#/pagesSub/…?…`, or the same with `VITE_SITE_URL`. If the app is running,
 *   the shell sets `location.hash` to the part after "#". Otherwise the shell loads the start page with this part.
 * - A tapped notification starts the app or brings it to the front (`newIntent`). `Push` tells the app which notification was tapped.
 * - The plug-in `App` passes the back key on to the app, because a web view's own back key skips pages that opened without a touch, such as
 *   the page of a notification. While an outside site fills the screen, the shell keeps the key, which then only ends the full screen.
 * - On iOS, the web view's swipe back is on (`allowsBackForwardNavigationGestures`).
 * - The text of the status bar is dark, also in the phone's dark mode, because the app's pages are light.
 * - File fields offer the album and the camera, or only the camera if they have `capture`. On Android the camera needs `CAMERA` in the
 *   manifest.
 * - When the app uses the camera, the microphone (`getUserMedia`) or the position, the web view asks the system for permission. On Android
 *   this needs `CAMERA`, `RECORD_AUDIO`, `MODIFY_AUDIO_SETTINGS`, `ACCESS_FINE_LOCATION` and `ACCESS_COARSE_LOCATION` in the manifest, on
 *   iOS the usage descriptions.
 * - Videos can fill the screen. On Android, Capacitor's `WebChromeClient` ends this at once, so the shell replaces `onShowCustomView` and
 *   `onHideCustomView`.
 * - While another app or screen covers the app, the app's document is hidden (`visibilitychange`).
 *
 * All methods return a promise that rejects with a `message`, and with a `code` where this file names one. The promise also settles if the
 * user closes a screen or a service doesn't answer, since the app's button does nothing until then. If a method opens the phone's settings,
 * it settles as soon as they are open. If a plug-in is missing, the app uses what the web view offers.
 */

interface Listening { remove: () => unknown }
type Listen<Events> = <Name extends keyof Events>(name: Name, listener: (event: Events[Name]) => void) => Listening | Promise<Listening>

export interface ShellPlugins {
  /** Official: `@capacitor/app`. The system does nothing on the back key while the app listens to that key. */
  App: { addListener: Listen<{ backButton: unknown }>, minimizeApp: () => Promise<void> }
  /** Official: `@capacitor/app-launcher`. Settles once the system has taken the link. */
  AppLauncher: { openUrl: (options: { url: string }) => Promise<{ completed: boolean }> }
  /** Official: `@capacitor/screen-orientation`. */
  ScreenOrientation: { lock: (options: { orientation: 'portrait' }) => Promise<void>, unlock: () => Promise<void> }
  /** `@capacitor-community/media`. The code "accessDenied" means that the user doesn't allow access to the album. */
  Media: AlbumPlugin
  // `@capacitor-community/bluetooth-le` comes with types of its own.

  // All other plug-ins are written for this shell.
  OutsidePages: WebViewPlugin
  Wechat: WechatPlugin
  AllinpayCloudPayPlugin: CloudPayPlugin
  /** The same plug-in has this name on Android. */
  'AllinpayCloudPayPlugin-AllinpayCloudPayModule': CloudPayPlugin
  Push: PushPlugin
  Position: PositionPlugin
  Permissions: PermissionPlugin
  /** Explains a permission while the system asks for it. Only some app stores demand this. */
  PermissionNotice: { start: () => Promise<void>, stop: () => Promise<void> }
  CarrierLogin: CarrierPlugin
  /** iOS only. The app calls `signOut` before `signIn`, so that the phone asks the user again. */
  AppleAccount: { signOut: () => Promise<void>, signIn: () => Promise<{ openId: string }> }
  /**
   * Looks for a newer version in the phone's app store, and opens the shell's own page for the update. Settles once the page is open.
   * Code 0 means that the app is up to date.
   */
  AppUpdate: { check: () => Promise<{ code: number, message: string }> }
  Shell: {
    addListener: Listen<{
      /** The app was already running and has been opened again, for example by a tapped notification. Android only. */
      newIntent: unknown
      /** The user has tapped the middle button of the shell's own tab bar. Most shells have no such bar. */
      tabBarMidButton: unknown
    }>
  }
}

interface AlbumPlugin {
  getAlbums: () => Promise<{ albums: { identifier: string, name: string }[] }>
  createAlbum: (options: { name: string }) => Promise<void>
  /** Settles when the picture is in the album. `path` is a data URL or a web address, and only Android needs `albumIdentifier`. */
  savePhoto: (options: { path: string, albumIdentifier?: string, fileName?: string }) => Promise<unknown>
}

export interface Box { x: number, y: number, width: number, height: number }

/**
 * Web views that show outside pages. Each lies below the app's web view, which is transparent there, so that the app's dialogs can cover
 * the outside page. Positions are in the app's CSS pixels. A command for a closed web view does nothing.
 * - The web view loads only web addresses. For any other address, such as `alipays:`, `weixin:` or `tel:`, the web view sends the event
 *   `link`, and the app opens the address.
 * - If a site opens a new window, that page loads in the same web view.
 * - Only a `trusted` site may open dialogs (`alert`, `confirm`, `prompt`) and fill the screen.
 * - A site can use the microphone only if `microphone` is true. A site can't use the camera or the position itself.
 * - What the user types goes to a web view only after they have touched it. A site's script can't change this, because the app's own text
 *   fields may lie over the site.
 */
export interface WebViewPlugin {
  /** Settles when the web view is open. `script` runs in every document before the document's own scripts. */
  open: (options: { id: string, url: string, script: string, box: Box, trusted: boolean, microphone: boolean }) => Promise<unknown>
  place: (options: { id: string, box: Box }) => Promise<unknown>
  evaluate: (options: { id: string, script: string }) => Promise<unknown>
  /** Goes back or forward in the web view's own history. */
  step: (options: { id: string, by: number }) => Promise<unknown>
  reload: (options: { id: string }) => Promise<unknown>
  close: (options: { id: string }) => Promise<unknown>
  /** Closes web views that have stayed open while the app restarted. */
  closeAll: () => Promise<unknown>
  /** Answers the event `touch`: the touch goes to the web view if `isTaken` is true, otherwise to the app. */
  takeTouch: (options: { id: string, isTaken: boolean }) => Promise<unknown>
  addListener: Listen<WebViewEvents>
}

interface WebViewEvents {
  /** The web view now shows another document. */
  arrived: { id: string, url: string }
  /**
   * How many history entries the site has before the current one (`before`) and after it (`behind`). Sites can add entries without loading
   * a document.
   */
  stepped: { id: string, before: number, behind: number }
  /** The document has loaded, or couldn't load. */
  loaded: { id: string }
  title: { id: string, title: string }
  /** The document has sent a text with `cvHost.postMessage`. The shell ignores messages from frames inside the document. */
  message: { id: string, message: string, origin: string }
  /** The document wants to open another app. The document itself stays open. */
  link: { id: string, url: string }
  /** The user has touched the web view's area. The app answers with `takeTouch`. */
  touch: { id: string, x: number, y: number }
}

export const shareTypes = { page: 0, text: 1, picture: 2 }

export interface WechatShare {
  provider: string
  /** The target in WeChat: "WXSceneSession" is a chat. */
  scene: string
  /** One of `shareTypes`. */
  type: number
  title: string
  summary: string
  href: string
  imageUrl: string
}

export const releasedVersion = 0

export interface MiniProgramLaunch {
  /** WeChat's "original id" of the mini-program, which begins with "gh_". */
  id?: string
  path?: string
  /** The version to open: `releasedVersion`. */
  type: number
}

/** The WeChat app. If the user cancels, a method rejects with the code -2, or with a message that contains "cancel". */
export interface WechatPlugin {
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

/** UnionPay's cloud pay. When the user has finished, the plug-in either calls `answer` or settles the promise returned by `pay`. */
export interface CloudPayPlugin {
  pay: (params: Record<string, unknown>, answer: (answer?: CloudPayAnswer | null, refusal?: unknown) => void) => unknown
}

export interface PushPlugin {
  /** Starts the push service. On Android `options` holds the notification channel, on iOS the app's key. */
  start: (options: object) => Promise<void>
  /** The id is missing until the phone is registered. */
  getRegistrationId: () => Promise<{ id?: string }>
  setBadge: (options: { count: number }) => Promise<void>
  /**
   * Android only: returns the tapped notification that opened the app, from the intent's `JMessageExtra`. Phones with Huawei's push have it
   * in the intent's data address instead, URL-encoded. The app decodes it. Each notification is returned one time.
   */
  takeLaunchMessage: () => Promise<{ message?: string }>
  reportOpened: (options: { messageId: string }) => Promise<void>
  /**
   * `services/push/pushCommands.ts` lists the commands. The app needs three of them on Android and iOS:
   * - `checkPermission` returns true if the phone shows the app's notifications.
   * - `requestPermission` lets the system ask the user, and returns a `PermissionAnswer`. It is "never" if the system doesn't ask, because
   *   the user has refused before.
   * - `openNotificationSettings` opens the phone's settings for the app's notifications.
   *
   * Android 13 and newer show notifications only if `POST_NOTIFICATIONS` is in the manifest.
   */
  run: (options: { command: string, options?: object }) => Promise<{ answer?: unknown }>
  addListener: Listen<Record<keyof PushEvents, { data: string }>>
}

/** Events of the push service, with the server's texts unchanged. The shell keeps early events until the app listens. */
export interface PushEvents {
  registered: (id: string) => void
  /** The user has tapped a notification. On iOS, this may have started the app. */
  tapped: (message: string) => void
  notified: (message: string) => void
  /** A message has arrived that the phone doesn't show as a notification. */
  message: (message: string) => void
}

export interface Position {
  longitude: number
  latitude: number
  /** In metres. Without it, the app takes the position for exact. */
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

/**
 * Finds the position. All phones need this plug-in: an iPhone's web view has no position at `capacitor://`, and on phones without Google
 * services, the web view finds it only roughly.
 */
export interface PositionPlugin {
  /**
   * Whether the phone's location service is on. On iOS and HarmonyOS, this is also false if the user has refused the app their position,
   * because the system won't ask them again. The app then says where to allow it.
   */
  isOn: () => Promise<{ on: boolean }>
  /** Opens the phone's settings for the location service. */
  openSettings: () => Promise<void>
  /** Rejects after `timeout` ms. If the position is too rough, the app may ask again at once, with `highAccuracy`. */
  locate: (options: LocateOptions & { type: 'gcj02' }) => Promise<Position>
}

/**
 * If the app asks for several permissions, the worst answer is returned. "never" means that the system won't ask the user any more.
 *
 * Since Android 12, users can allow only an approximate position. Then `ACCESS_COARSE_LOCATION` is granted, and this counts for
 * `ACCESS_FINE_LOCATION` too.
 */
export type PermissionAnswer = 'granted' | 'denied' | 'never'

export interface PermissionPlugin {
  /** Android only: asks the user for permissions by their names, such as "android.permission.CAMERA". */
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
 * One-click login. The methods reject with the carriers' codes: 30002 if the user wants to sign in another way, 30003 if the user has
 * closed the page.
 */
export interface CarrierPlugin {
  /** Settles when the phone is ready to log in. Rejects if the carrier doesn't answer within ten seconds. */
  preLogin: () => Promise<unknown>
  /** Returns the authorisation, which only the server can read. */
  login: (page: AuthorisationPage) => Promise<object>
  close: () => Promise<unknown>
}

/**
 * THE MINI-PROGRAM has two pages. The first page shows the app in a web view. When the app needs something from WeChat, the app opens the
 * second page, `bridgePage`, with a `BridgeQuery`. `bridgePage` asks WeChat, writes the answer into the query behind the "#" of
 * `returnUrl`, and closes. Then the first page loads `returnUrl`, and the app reads the answer from this address.
 */
export const bridgePage = '/pagesSub/pay/mpPayBridge'

/** Each value is URL-encoded. */
export interface BridgeQuery {
  action: 'requestCode' | 'requestPayment'
  returnUrl: string
  /** The answer contains this id as `mp_request_id`. */
  requestId: string
  /** The server's parameters for `wx.requestPayment`, as JSON. */
  payPayload?: string
}

/** The answer in the query of `returnUrl`, without empty values. `_mp_ts` is the time, which makes each address different. */
export interface BridgeAnswer {
  mp_request_id?: string
  /** The login code. */
  mp_code?: string
  mp_pay_status?: 'success' | 'cancel' | 'fail'
  mp_pay_msg?: string
  _mp_ts: string
}

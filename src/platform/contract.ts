/**
 * Everything that the hosts around the app have to provide: the native shell on Android and iOS, and the mini-program. The app takes
 * its own types from this file.
 *
 * THE SHELL is built with Capacitor and contains the built app.
 * - Settings: it needs `VITE_SERVER` and `VITE_SITE_URL`, which a website doesn't. The shell's own address leads to no server.
 * - Origins: all services have to allow `https://localhost` (Android) and `capacitor://localhost` (iOS), with credentials and with
 *   `Date` exposed, as in `deploy/nginx.conf`. The app sends its calls itself, so `CapacitorHttp` stays off.
 * - `wlmapp://` is the app's own scheme. Alipay returns by it: the shell comes to the front, and the open pages stay.
 * - A link to a page names it behind "#": `wlmapp://#/pagesSub/…?…`, or the same with `VITE_SITE_URL`. If the app is running, the
 *   shell sets `location.hash` to that. Otherwise it loads the start page with it.
 * - A tapped notification starts the app or brings it to the front (`newIntent`). `Push` tells which notification it was.
 * - The app handles the back key, by the plug-in `App`. Without that, Android skips pages that opened without a touch, such as that of
 *   a notification, and leaves the app.
 * - File fields offer the album and the camera, with `capture` only the camera. On Android that needs `CAMERA` in the manifest.
 * - The web view asks the system when the app uses the camera, the microphone (`getUserMedia`) or the position. On Android this needs
 *   `CAMERA`, `RECORD_AUDIO`, `MODIFY_AUDIO_SETTINGS` and `ACCESS_FINE_LOCATION` in the manifest, on iOS the usage descriptions.
 * - While another app or screen covers the app, its document is hidden (`visibilitychange`).
 *
 * Methods answer by a promise. It rejects with a `message`, and with a `code` where one is named. If a plug-in is missing, the app does
 * what a web view can do without it.
 */

/** The bridge answers at once; a plug-in with a part in JavaScript by a promise. */
interface Listening { remove: () => unknown }
type Listen<Events> = <Name extends keyof Events>(name: Name, listener: (event: Events[Name]) => void) => Listening | Promise<Listening>

export interface ShellPlugins {
  /**
   * Official: `@capacitor/app`. While the app listens to the back key, the system does nothing on it. `minimizeApp` leaves the app on
   * Android.
   */
  App: { addListener: Listen<{ backButton: unknown }>, minimizeApp: () => Promise<void> }
  /** Official: `@capacitor/app-launcher`. Settles once the system has taken the link. */
  AppLauncher: { openUrl: (options: { url: string }) => Promise<{ completed: boolean }> }
  /** Official: `@capacitor/screen-orientation`. */
  ScreenOrientation: { lock: (options: { orientation: 'portrait' }) => Promise<void>, unlock: () => Promise<void> }
  /** `@capacitor-community/media`, to save pictures in the album. The code "accessDenied" means that the user has refused. */
  Media: AlbumPlugin
  // `@capacitor-community/bluetooth-le` comes with types of its own.

  // All others are the shell's own.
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
  /** iOS only. Signing out comes first, so that the user is asked afresh. */
  AppleAccount: { signOut: () => Promise<void>, signIn: () => Promise<{ openId: string }> }
  /** Looks for a newer version in the phone's store. Code 0 says there is none; with any other the shell shows its own page. */
  AppUpdate: { check: () => Promise<{ code: number, message: string }> }
  Shell: {
    addListener: Listen<{
      /** The running app was called up again, by a tapped notification for example. Android only. */
      newIntent: unknown
      /** Only a shell with a tab bar of its own has this button. */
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
 * Web views for pages of others. Each lies below the app's own, which is see-through there: so dialogs, keypads and other pages of
 * the app lie over it. Boxes and touches are in the app's CSS pixels. Commands for one that is closed do nothing.
 * - It loads web addresses alone. Any other, such as `alipays:`, `weixin:` or `tel:`, is a `link`: the app opens it, or nobody could
 *   pay in a provider's cashier. What a site opens in a window of its own goes on in the same web view.
 * - A site may hold up the app by `alert`, `confirm` and `prompt`, and hide it by filling the screen, only if it is `trusted`. It
 *   gets the microphone only if that is said, and neither camera nor position: for these it asks the app.
 */
export interface WebViewPlugin {
  /** Settles once the web view is there. `script` runs at the start of every document, before its own. */
  open: (options: { id: string, url: string, script: string, box: Box, trusted: boolean, microphone: boolean }) => Promise<unknown>
  place: (options: { id: string, box: Box }) => Promise<unknown>
  evaluate: (options: { id: string, script: string }) => Promise<unknown>
  /** Through the web view's own history. */
  step: (options: { id: string, by: number }) => Promise<unknown>
  reload: (options: { id: string }) => Promise<unknown>
  /** Settles once it has gone. */
  close: (options: { id: string }) => Promise<unknown>
  /** The app's first command. If the system has ended the app's document, web views from before may still be open. */
  closeAll: () => Promise<unknown>
  /** The answer to a `touch`: if true, the web view gets it, else the app. */
  takeTouch: (options: { id: string, isTaken: boolean }) => Promise<unknown>
  addListener: Listen<WebViewEvents>
}

interface WebViewEvents {
  /** Another document shows now. */
  arrived: { id: string, url: string }
  /** The number of steps in the site's history before and after the present one. Many sites make steps without loading another document. */
  stepped: { id: string, before: number, behind: number }
  loaded: { id: string }
  title: { id: string, title: string }
  /** The document has called `cvHost.postMessage`, always with a text. Frames in it are not heard. */
  message: { id: string, message: string, origin: string }
  /** The document leads to another app; it stays meanwhile. */
  link: { id: string, url: string }
  /** The user touches the screen here. The app answers by `takeTouch`. */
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
  /** A picture's address; one that the app has drawn is a data address. */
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

/** UnionPay's cloud pay. It returns when the user has finished there, by the callback or by a promise. */
export interface CloudPayPlugin {
  pay: (params: Record<string, unknown>, answer: (answer?: CloudPayAnswer | null, refusal?: unknown) => void) => unknown
}

export interface PushPlugin {
  /** With the notification channel on Android, the app's key on iOS. */
  start: (options: object) => Promise<void>
  /** Without an id until the phone is registered. */
  getRegistrationId: () => Promise<{ id?: string }>
  setBadge: (options: { count: number }) => Promise<void>
  /** Android only: the tapped notification that started the app or called it up, from its intent (`JMessageExtra`). It is sent once. */
  takeLaunchMessage: () => Promise<{ message?: string }>
  /** Counts the tap. */
  reportOpened: (options: { messageId: string }) => Promise<void>
  /** Everything that the push service does by itself; `services/push/pushCommands.ts` names it. */
  run: (options: { command: string, options?: object }) => Promise<{ answer?: unknown }>
  addListener: Listen<Record<keyof PushEvents, { data: string }>>
}

/** Events of the push service, with the texts as the server sent them. Events before the app listens are kept until it does. */
export interface PushEvents {
  registered: (id: string) => void
  /** A notification was tapped; on iOS also the one that started the app. */
  tapped: (message: string) => void
  /** A notification has arrived. */
  notified: (message: string) => void
  /** A message for the app alone has arrived. */
  message: (message: string) => void
}

export interface Position {
  longitude: number
  latitude: number
  /** In metres. */
  accuracy?: number
  /** Only some phones know it. */
  address?: string
}

export interface LocateOptions {
  /** In ms. */
  timeout?: number
  highAccuracy?: boolean
  withAddress?: boolean
}

/** For phones whose web view has no exact position. Many phones in China have no Google services. */
export interface PositionPlugin {
  /** Whether the phone's location service is on; returns at once. */
  isOn: () => Promise<{ on: boolean }>
  /** The phone's page for it. */
  openSettings: () => Promise<void>
  /** Settles with the position, or rejects after the time. */
  locate: (options: LocateOptions & { type: 'gcj02' }) => Promise<Position>
}

/** For several permissions, this is the worst of the answers. "never" means that the system won't ask again. */
export type PermissionAnswer = 'granted' | 'denied' | 'never'

export interface PermissionPlugin {
  /** Settles when the user has answered the system. Android only, by the system's names: "android.permission.CAMERA". */
  ask: (options: { names: string[] }) => Promise<{ answer: PermissionAnswer }>
  /** The app's own page in the phone's settings. */
  openSettings: () => Promise<void>
}

export interface AuthorisationPage {
  fullScreen: boolean
  checkbox: { ticked: boolean, size: number }
  agreements: { title: string, url: string }[]
}

/** One-click login. Its codes are the carriers': with 30002 the user has chosen another way, with 30003 they have closed the page. */
export interface CarrierPlugin {
  /** Settles when the phone is ready to log in. */
  preLogin: () => Promise<unknown>
  /** Shows the page and returns the authorisation, which only the server can read. */
  login: (page: AuthorisationPage) => Promise<object>
  close: () => Promise<unknown>
}

/**
 * THE MINI-PROGRAM has two pages. One shows the app in a web view. The app has the other, `bridgePage`, opened over it when WeChat
 * is to be asked, with a `BridgeQuery`. That page asks WeChat and writes the answer into the query of `returnUrl`, behind its "#".
 * It keeps that address and goes back; the web-view page loads it when it shows again. The app reads the answer there, and stays on
 * its page.
 */
export const bridgePage = '/pagesSub/pay/mpPayBridge'

/** Each value is encoded once. */
export interface BridgeQuery {
  /** A login code, or a payment with `payPayload`. */
  action: 'requestCode' | 'requestPayment'
  returnUrl: string
  /** Comes back as `mp_request_id`. */
  requestId: string
  /** JSON: what the service answers for `wx.requestPayment`. */
  payPayload?: string
}

/** Empty values are left out. `_mp_ts` is the time, so that each address differs from the last. */
export interface BridgeAnswer {
  mp_request_id?: string
  /** The login code. */
  mp_code?: string
  mp_pay_status?: 'success' | 'cancel' | 'fail'
  /** Why it came to nothing; also for a login code. */
  mp_pay_msg?: string
  _mp_ts: string
}

/*!
 * With this script, a page that the app shows can use functions of the app and the phone. Version 1.2.0
 *
 *   <script src="https://…/static/bridge/cv-bridge-sdk.js"></script>
 *
 * The script only talks to the app from whose address it was loaded. If you serve a copy of this file from your own site, add the app's
 * address to the script tag: data-app="https://…"
 *
 *   CvBridge.ready().then(() => CvBridge.invoke('media.scanCode')).then(({ result }) => …, ({ code, msg }) => …)
 */
(function (page) {
  'use strict'
  if (!page) return
  var version = '1.2.0'
  /** Messages in the page's title begin with this. */
  var titlePrefix = 'CV_BRIDGE::'
  /** In ms. A call without an answer fails after this time. */
  var timeouts = { usual: 30000, pay: 120000, reset: 300000 }

  var script = page.document.currentScript
  /** The origins of the app: on the web, on Android and on iOS. The script exchanges messages only with these. */
  var apps = [script && new URL(script.getAttribute('data-app') || script.src, page.location.href).origin, 'https://localhost', 'capacitor://localhost']
  /** The origins of the pages around this one, from the inside out. Some browsers don't tell them. */
  var outerOrigins = page.location.ancestorOrigins
  if (outerOrigins) apps = apps.filter(function (app) { return app === outerOrigins[0] })

  function postToApp(value) {
    apps.forEach(function (app) {
      try {
        page.parent.postMessage(value, app)
      } catch { /* some browsers don't accept the address of the iOS app */ }
    })
  }

  /** Sends messages to the app, if the app shows this page in a frame. */
  var appFrame = page.parent && page.parent !== page && apps.length ? { postMessage: postToApp } : undefined

  /** Returns the way to send messages: to the app around this frame, or to the native app, which accepts only texts. */
  function getTransportBridge() {
    var shell = page.cvHost
    return [appFrame, shell, shell && shell.webView].filter(function (bridge) { return bridge && bridge.postMessage })[0]
  }

  function readHostFlag(key) {
    var found = new RegExp('[?&#]' + key + '=([^&#]*)').exec(page.location.href)
    try {
      return found && found[1] ? decodeURIComponent(found[1]) : page.sessionStorage.getItem(key) || ''
    } catch {
      return found ? found[1] : ''
    }
  }

  /**
   * The address of the first page says that it is in the app, but those of later pages don't. Where browsers don't tell which page is around
   * this one, a frame proves nothing. If that page is from the same site, it isn't the app: the site may serve its own copy of this script.
   */
  var isFramedByApp = Boolean(appFrame && outerOrigins && outerOrigins[0] !== page.location.origin)

  function isInAppHost() {
    return Boolean(page.cvHost) || isFramedByApp || readHostFlag('cv_host_platform') === 'app'
  }

  /** If there is no other way, the message goes into the page's title for a moment. The native app reads it there. */
  function sendByTitle(envelope) {
    var title = page.document.title
    page.document.title = titlePrefix + JSON.stringify(envelope)
    setTimeout(function () { page.document.title = title || 'webview' }, 80)
  }

  function postToHost(envelope) {
    var bridge = getTransportBridge()
    if (!bridge) return sendByTitle(envelope)
    var steps = page.navigation || {}
    if (bridge === appFrame) appFrame.postMessage({ data: envelope, canBack: steps.canGoBack, canForward: steps.canGoForward })
    else bridge.postMessage(JSON.stringify(envelope))
  }

  function timeoutOf(method) {
    if (method === 'pay.resetPassword') return timeouts.reset
    return method.indexOf('pay.') === 0 ? timeouts.pay : timeouts.usual
  }

  function installCore() {
    /* Another copy of this script may have run before. Its calls and listeners go on. */
    var state = page.__cvBridgeState = page.__cvBridgeState || { pending: {}, handlers: {}, sequence: 0 }
    /* Pages can read these flags. The second one says that the native app has added this script. */
    page.__cvBridgeCoreInstalled = true
    if (page.cvHost) page.__cvBridgeInstalled = true

    page.__cvBridgeCallback = function (reply) {
      var call = state.pending[reply.id]
      if (!call) return
      delete state.pending[reply.id]
      clearTimeout(call.timer)
      if (reply.ok) call.resolve(reply.data)
      else call.reject(reply.error || { code: 'INTERNAL', msg: '未知错误' })
    }

    page.__cvBridgeEvent = function (event) {
      (state.handlers[event.event] || []).slice().forEach(function (handler) {
        try {
          handler(event.data || {})
        } catch (error) {
          console.error(error)
        }
      })
    }

    function invoke(method, params, options) {
      if (!isInAppHost() && !getTransportBridge()) return Promise.reject({ code: 'NOT_SUPPORTED', msg: '当前不在 APP webview 宿主内' })
      var id = 'cv_' + Date.now() + '_' + ++state.sequence
      return new Promise(function (resolve, reject) {
        /* Messages can't contain reactive objects, as some frameworks use them. So we send a plain copy. */
        var plain = JSON.parse(JSON.stringify(params || {}))
        var timer = setTimeout(function () {
          delete state.pending[id]
          reject({ code: 'TIMEOUT', msg: '调用超时: ' + method })
        }, (options && options.timeout) || timeoutOf(method))
        state.pending[id] = { resolve: resolve, reject: reject, timer: timer }
        postToHost({ v: 1, type: 'invoke', id: id, method: method, params: plain })
      })
    }

    page.cvBridge = {
      version: version,
      invoke: invoke,
      ready: function (callback) { callback() },
      isSupported: function () { return true },
      on: function (event, handler) {
        if (!event || typeof handler !== 'function') return function () {}
        var handlers = state.handlers[event] = state.handlers[event] || []
        var listener = function (data) { handler(data) }
        handlers.push(listener)
        return function () {
          var place = handlers.indexOf(listener)
          if (place >= 0) handlers.splice(place, 1)
        }
      },
      pay: function (params) { return invoke('pay.native', params) },
      allinpay: function (params) { return invoke('pay.allinpay', params) },
    }
    page.document.dispatchEvent(new Event('cvbridgeready'))
  }

  function ensureCvBridge() {
    if (!page.cvBridge || !page.cvBridge.invoke) installCore()
    return page.cvBridge
  }

  /** Passes an answer on in the three ways that older pages of the mall use. */
  function passOldReply(reply) {
    if (typeof page.mallReceiveAppMessage === 'function') page.mallReceiveAppMessage(reply)
    page.dispatchEvent(new CustomEvent('mall-native-scan-result', { detail: reply }))
    if (typeof page.__mallNativeScanCallback === 'function') page.__mallNativeScanCallback(reply)
  }

  /** Receives a message from the app. The native app calls this function directly. */
  page.__cvBridgeReceive = function (message) {
    if (message.type === 'callback') page.__cvBridgeCallback(message)
    else if (message.type === 'event') page.__cvBridgeEvent(message)
    else if (message.type === 'legacy') passOldReply(message.reply)
  }

  /** If a form led to this page, the browser would send the form again. After `replaceState`, it only loads the address. */
  function reload() {
    page.history.replaceState(page.history.state, '')
    page.location.reload()
  }

  /** The app has added entries to the browser's history. The browser doesn't let this page go back past them, so the app does it. */
  function letAppGoBack() {
    var history = page.history
    var go = page.History.prototype.go
    history.go = function (steps) {
      if (steps < 0) appFrame.postMessage({ type: 'back', steps: -steps })
      else go.call(history, steps)
    }
    history.back = function () { history.go(-1) }
  }

  /** Reports the page's title to the app, and when the page opens and closes. In a browser the app can't see this in a frame by itself. */
  function tellOfItself() {
    var sentTitle
    /* When the app gets this message, it ends everything that the page before has left running. */
    function greet() {
      sentTitle = page.document.title
      appFrame.postMessage({ type: 'hello', title: sentTitle })
    }
    greet()
    page.addEventListener('pagehide', function () { appFrame.postMessage({ type: 'bye' }) })
    page.addEventListener('pageshow', function (event) { if (event.persisted) greet() })
    new MutationObserver(function () {
      if (page.document.title === sentTitle) return
      sentTitle = page.document.title
      appFrame.postMessage({ type: 'title', title: sentTitle })
    }).observe(page.document.head || page.document, { childList: true, characterData: true, subtree: true })
  }

  /** While the app hides this page, the page takes no focus, because it would hear what the user types into the app. */
  function leaveFocusWhileHidden() {
    var focus = page.focus
    page.focus = function () {
      var isShown = page.document.documentElement.getClientRects().length > 0
      if (isShown) focus.call(page)
    }
  }

  if (appFrame && !page.__cvBridgeListening) {
    page.__cvBridgeListening = true
    leaveFocusWhileHidden()
    page.addEventListener('message', function (event) {
      var message = event.data
      if (event.source !== page.parent || apps.indexOf(event.origin) < 0 || !message) return
      if (message.type === 'reload') reload()
      else if (message.type === 'appGoesBack') letAppGoBack()
      else page.__cvBridgeReceive(message)
    })
    tellOfItself()
  }

  page.CvBridge = {
    version: version,
    ready: function () { return Promise.resolve(ensureCvBridge()) },
    invoke: function (method, params, options) { return ensureCvBridge().invoke(method, params, options) },
    getBridge: ensureCvBridge,
    isInAppHost: isInAppHost,
  }
  ensureCvBridge()
})(typeof window === 'undefined' ? undefined : window)

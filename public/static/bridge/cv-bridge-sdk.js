/*!
 * Lets a page that is shown inside the app use the phone through it. Version 1.2.0
 *
 *   <script src="https://…/static/bridge/cv-bridge-sdk.js"></script>
 *
 * It talks to the app at the address that this file comes from. A page with a copy of its own names the app: data-app="https://…"
 *   CvBridge.ready().then(() => CvBridge.invoke('media.scanCode')).then(({ result }) => …, ({ code, msg }) => …)
 */
(function (page) {
  'use strict'
  if (!page) return
  var version = '1.2.0'
  var mark = 'CV_BRIDGE::'
  var timeouts = { usual: 30000, pay: 120000, reset: 300000 }

  var script = page.document.currentScript
  /** Where the app is at home: on the web, and in its shells. Anybody else who frames this page hears nothing, and isn't believed. */
  var apps = [script && new URL(script.getAttribute('data-app') || script.src, page.location.href).origin, 'https://localhost', 'capacitor://localhost']
  var above = page.location.ancestorOrigins
  if (above) apps = apps.filter(function (app) { return app === above[0] })

  function postToApp(value) {
    apps.forEach(function (app) {
      try {
        page.parent.postMessage(value, app)
      } catch { /* some browsers don't know the address of a shell */ }
    })
  }

  /** Reaches the app around this page: the frame above it, or what a shell offers by itself, which takes only texts. */
  var own = page.parent && page.parent !== page && apps.length ? { postMessage: postToApp } : undefined

  function getTransportBridge() {
    var shell = page.cvHost
    return [own, shell, shell && shell.webView].filter(function (bridge) { return bridge && bridge.postMessage })[0]
  }

  function readHostFlag(key) {
    var found = new RegExp('[?&#]' + key + '=([^&#]*)').exec(page.location.href)
    try {
      return found && found[1] ? decodeURIComponent(found[1]) : page.sessionStorage.getItem(key) || ''
    } catch {
      return found ? found[1] : ''
    }
  }

  function isInAppHost() {
    return Boolean(page.cvHost) || readHostFlag('cv_host_platform') === 'app'
  }

  /** Without a messenger a shell still reads the title. */
  function sendByTitle(envelope) {
    var title = page.document.title
    page.document.title = mark + JSON.stringify(envelope)
    setTimeout(function () { page.document.title = title || 'webview' }, 80)
  }

  function postToHost(envelope) {
    var bridge = getTransportBridge()
    if (!bridge) return sendByTitle(envelope)
    var steps = page.navigation || {}
    if (bridge === own) own.postMessage({ data: envelope, canBack: steps.canGoBack, canForward: steps.canGoForward })
    else bridge.postMessage(JSON.stringify(envelope))
  }

  function timeoutOf(method) {
    if (method === 'pay.resetPassword') return timeouts.reset
    return method.indexOf('pay.') === 0 ? timeouts.pay : timeouts.usual
  }

  function installCore() {
    /* A core that comes later goes on with the calls and listeners of the one before. */
    var state = page.__cvBridgeState = page.__cvBridgeState || { pending: {}, handlers: {}, sequence: 0 }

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
        /* A form's reactive fields can't travel, what they hold can. */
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
        var hear = function (data) { handler(data) }
        handlers.push(hear)
        return function () {
          var place = handlers.indexOf(hear)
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

  function hearLegacy(reply) {
    if (typeof page.mallReceiveAppMessage === 'function') page.mallReceiveAppMessage(reply)
    page.dispatchEvent(new CustomEvent('mall-native-scan-result', { detail: reply }))
    if (typeof page.__mallNativeScanCallback === 'function') page.__mallNativeScanCallback(reply)
  }

  /** A shell calls it by itself. */
  page.__cvBridgeReceive = function (message) {
    if (message.type === 'callback') page.__cvBridgeCallback(message)
    else if (message.type === 'event') page.__cvBridgeEvent(message)
    else if (message.type === 'legacy') hearLegacy(message.reply)
  }

  /** A shell sees the page's title and documents; a browser tells the app nothing of what a frame shows. */
  function tellOfItself() {
    var told
    /* The app ends what the document before has left running. */
    function greet() {
      told = page.document.title
      own.postMessage({ type: 'hello', title: told })
    }
    greet()
    page.addEventListener('pagehide', function () { own.postMessage({ type: 'bye' }) })
    page.addEventListener('pageshow', function (event) { if (event.persisted) greet() })
    new MutationObserver(function () {
      if (page.document.title === told) return
      told = page.document.title
      own.postMessage({ type: 'title', title: told })
    }).observe(page.document.head || page.document, { childList: true, characterData: true, subtree: true })
  }

  if (own && !page.__cvBridgeListening) {
    page.__cvBridgeListening = true
    page.addEventListener('message', function (event) {
      var message = event.data
      if (event.source !== page.parent || apps.indexOf(event.origin) < 0 || !message) return
      if (message.type === 'reload') page.location.reload()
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

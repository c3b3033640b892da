import { chromium } from '@playwright/test'
import { spawnSync } from 'node:child_process'
import { existsSync } from 'node:fs'
import { delimiter, join } from 'node:path'
import { pathToFileURL } from 'node:url'

/**
 * Returns the path of Chromium's headless shell, or undefined if Playwright shall use its own one. A whole browser doesn't count, because it
 * asks its user before a site opens another app.
 */
export const findChromium = () => process.env.CHROMIUM_PATH
  || (process.env.PATH ?? '').split(delimiter).map(folder => join(folder, 'chromium-headless-shell')).find(existsSync)

/** Returns the reason why the browser doesn't start, or nothing if it does. */
const tryToStart = () => chromium.launch({ executablePath: findChromium() }).then(browser => browser.close(), error => error.message)

function install() {
  console.log('Chromium\'s headless shell doesn\'t start, installing it…')
  const run = (command, ...args) => spawnSync(command, args, { stdio: 'inherit', shell: process.platform === 'win32' }).status === 0
  const isRootWithApt = process.getuid?.() === 0 && run('apt-get', 'update')
  if (isRootWithApt && run('apt-get', 'install', '-y', '--no-install-recommends', 'chromium-headless-shell', 'fonts-noto-cjk')) return
  run('npx', 'playwright', 'install', '--only-shell', ...isRootWithApt ? ['--with-deps'] : [], 'chromium')
}

if (import.meta.url === pathToFileURL(process.argv[1]).href) {
  let reason = await tryToStart()
  if (reason && !process.env.CHROMIUM_PATH) {
    install()
    reason = await tryToStart()
  }
  if (reason) {
    console.error(`The browser tests need Chromium's headless shell. Install it, or say where it is in CHROMIUM_PATH.\n\n${reason}`)
    process.exit(1)
  }
}

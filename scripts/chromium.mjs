import { chromium } from '@playwright/test'
import { spawnSync } from 'node:child_process'
import { existsSync } from 'node:fs'
import { delimiter, join } from 'node:path'
import { pathToFileURL } from 'node:url'

/** The headless shell comes first, because it is twice as fast. */
const names = ['chromium-headless-shell', 'chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable', 'chrome', 'msedge']
const usualFiles = [
  '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome',
  'C:\\Program Files\\Google\\Chrome\\Application\\chrome.exe',
]

export function findChromium() {
  const onPath = (process.env.PATH ?? '').split(delimiter).flatMap(folder => names.map(name => join(folder, name)))
  return [process.env.CHROMIUM_PATH, chromium.executablePath(), ...onPath, ...usualFiles].find(path => path && existsSync(path))
}

function install() {
  console.log('No Chromium found, installing one…')
  const run = (command, ...args) => spawnSync(command, args, { stdio: 'inherit', shell: process.platform === 'win32' }).status === 0
  if (run('npx', 'playwright', 'install', 'chromium')) return
  if (process.getuid?.() !== 0 || !run('apt-get', 'update')) return
  run('apt-get', 'install', '-y', 'chromium-headless-shell', 'fonts-noto-cjk')
  || run('apt-get', 'install', '-y', 'chromium', 'fonts-noto-cjk')
}

if (import.meta.url === pathToFileURL(process.argv[1]).href) {
  if (!findChromium()) install()
  if (!findChromium()) {
    console.error('The browser tests need Chromium or Chrome: install one, or say where it is in CHROMIUM_PATH.')
    process.exit(1)
  }
}

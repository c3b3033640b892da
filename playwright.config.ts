import { defineConfig } from '@playwright/test'
import { findChromium } from './scripts/chromium.mjs'

export default defineConfig({
  testDir: 'e2e',
  globalSetup: './scripts/buildSandbox.mjs',
  fullyParallel: true,
  workers: 6,
  // A busy machine takes its time.
  timeout: 120_000,
  retries: process.env.CI ? 1 : 0,
  expect: { timeout: 20_000 },
  reporter: 'list',
  use: {
    viewport: { width: 390, height: 844 },
    hasTouch: true,
    isMobile: true,
    locale: 'zh-CN',
    timezoneId: 'Asia/Shanghai',
    permissions: ['geolocation'],
    geolocation: { longitude: 120.2058, latitude: 30.2108 },
    screenshot: 'only-on-failure',
    launchOptions: { executablePath: findChromium() },
  },
})

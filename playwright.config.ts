/*
 * Runs the tests in `e2e` on an emulated Chinese touch phone, after a setup script that runs once.
 */
import { defineConfig } from '@playwright/test'
import { findChromium } from './scripts/chromium.mjs'

/**
 * With `fullyParallel`, even tests in the same file run side by side, so none may rely on another.
 */
export default defineConfig({
  testDir: 'e2e',
  globalSetup: './scripts/buildSandbox.mjs',
  fullyParallel: true,
  workers: '75%',
  timeout: 300_000,
  expect: { timeout: 20_000 },
  reporter: 'list',
  use: {
    actionTimeout: 60_000,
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

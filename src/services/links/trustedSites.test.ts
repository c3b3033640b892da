/*
 * Checks which server lists the app accepts and keeps across restarts, and which addresses then
 * count as trusted.
 */
import { expect, test, vi } from 'vitest'
import { origin, sandbox } from '~/test/sandbox'
import { isTrustedPageUrl } from './trustedSites'

test('the app stores the server\'s list of trusted sites, and ignores a new list if one of its entries is invalid', async () => {
  let answer: unknown = {
    version: '3', trustedOrigins: [' HTTPS://Mall.Example.com:443/ ', 'example.com', 'EXAMPLE.com', 'pay.example.com:0443', '10.0.0.8'],
  }
  // The handler reads `answer` at each request, so assigning to it later changes what the server
  // says.
  sandbox.get('/app/webview-bridge/config', () => answer)
  const start = async () => {
    // A fresh copy of the module acts like a restart of the app: its state is new, but the storage
    // remains.
    vi.resetModules()
    return import('./trustedSites')
  }
  const first = await start()
  // Both calls overlap, so they must share one request and one result.
  const [config, shared] = await Promise.all([first.loadBridgeSecurityConfig(), first.refreshBridgeSecurityConfig(true)])
  expect(shared).toBe(config)
  // Normalising drops the default port of an https origin, turns port 0443 into 443 and merges the
  // two spellings of example.com.
  expect(config).toMatchObject({
    trustedOrigins: ['https://mall.example.com', 'example.com', 'pay.example.com:443', '10.0.0.8'], version: 3, source: 'remote',
  })

  const second = await start()
  for (const bad of ['*', '', null, 'https://user@example.com', 'https://example.com/path', 'https://example.com?a', 'a b.com',
    'example.com/', 'example..com', '-a.com', '300.1.1.1', 'example.com:0', 'example.com:70000', 'https://[::1]', 'ftp://a.com']) {
    answer = { version: 4, trustedOrigins: ['example.com', bad] }
    // The version stays at 3, which was read from storage, because one bad entry rejects all of
    // version 4.
    expect((await second.refreshBridgeSecurityConfig(true)).version, String(bad)).toBe(3)
  }
})

test('the pages of a trusted site are trusted, but not uploaded files, and not an address with a user name', () => {
  for (const path of ['', '/mall?from=/oss/a.html', '/ossification']) expect(isTrustedPageUrl(origin + path), path).toBe(true)
  // Dot segments, doubled slashes and escapes such as "%6F" for "o" must not disguise a folder of
  // uploads.
  for (const path of [
    '/oss/a.html', '/mall/../oss/a.html', '//oss/a.html', '/%6Fss/a.html', '/%3F/..%2foss/a.html', '/cdn/a.svg', '/app-api/wflow/res/1',
  ]) {
    expect(isTrustedPageUrl(origin + path), path).toBe(false)
  }
  expect(isTrustedPageUrl(origin.replace('//', '//name@'))).toBe(false)
})
